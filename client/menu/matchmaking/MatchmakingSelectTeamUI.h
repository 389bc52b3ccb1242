// The choice of a team for the match.
#pragma once
#include <string>
#include <vector>

#include "client/menu/cells/MonsterGridElements.h"
#include "client/menu/cells/TamerGridElements.h"
#include "client/menu/team/MyTeamUIModels.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/GridView.h"

namespace Ostrels {

/// A team with its tamer and creatures.
class MatchmakingSelectTeamCard : public GridViewCell {
    ENGINE_CLASS(MatchmakingSelectTeamCard, GridViewCell) {
        FIELD(_button, Engine::Required);
        FIELD(_teamName, Engine::Required);
        // This one, the warning icon, the tamer and the monsters may be left unset; the button,
        // the name and the border may not.
        FIELD(_teamCode);
        FIELD(_warningIcon);
        FIELD(_tamer);
        FIELD(_teamMonsters);
        FIELD(_selectedBorder, Engine::Required);
    }

public:
    // Empty until the card has been filled with a team.
    const std::string& TeamId() const { return _teamId; }

    void MonoAwake() override;

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;
    void OnCellSelected(bool selected) override { _selectedBorder->SetActive(selected); }

private:
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Text> _teamName, _teamCode;
    Engine::Ref<Engine::Image> _warningIcon;
    Engine::Ref<SelectableTamerGridElement> _tamer;
    // The length limits how many monsters a card can show; further presets are left out.
    std::vector<Engine::Ref<SelectableMonsterGridElement>> _teamMonsters;
    Engine::Ref<Engine::SceneObject> _selectedBorder;
    std::string _teamId;
};

// Lists the teams and follows the selection. Two paths lead out of it: SelectTeam asks the grid
// for the selected team and tells the room, while the custom data carry the id remembered from the
// last selection.
class MatchmakingSelectTeamController : public UIContent {
    ENGINE_CLASS(MatchmakingSelectTeamController, UIContent) {
        FIELD(_teamScrollView, Engine::Required);
        FIELD(_teamCardTemplate, Engine::Required);
        FIELD(_nextButton, Engine::Required);
        FIELD(_models);
        FIELD(_emptyState);
    }

public:
    /// With the selected team, or none.
    void SelectTeam();

    void MonoAwake() override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;
    // Stored as std::string, the type that MatchmakingPrivateUI casts to when it reads its custom
    // data. Another type would be taken there for no team.
    void OnUIUpdateCustomData(std::any& customData) override { customData = _lastTeam; }

private:
    Engine::Ref<GridView> _teamScrollView;
    // The grid gets this as the template for its cells.
    Engine::Prototype<MatchmakingSelectTeamCard> _teamCardTemplate;
    Engine::Ref<Engine::Button> _nextButton;
    Engine::Ref<MyTeamUIModels> _models;  // of the selected team
    Engine::Ref<Engine::SceneObject> _emptyState;
    // Written when a card is selected, and empty before that. SelectTeam does not use it.
    std::string _lastTeam;
};

}  // namespace Ostrels
