// The presets of the creature that is being put into a team.
#pragma once
#include <functional>
#include <vector>

#include "client/state/user/UserMonsterPreset.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

/// Takes a UserMonsterPresetPtr, or nothing.
class MyTeamEditPresetButton : public SelectableUIElement {
    ENGINE_CLASS(MyTeamEditPresetButton, SelectableUIElement) { FIELD(_name); }

public:
    UserMonsterPresetPtr Data;

    void Reset();
    void UpdateMonsterPortrait(const MonsterData& monsterData);

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Text> _name;  // of the preset
};

class MyTeamEditPresetsController : public MonoObject {
    ENGINE_CLASS(MyTeamEditPresetsController, MonoObject) {
        FIELD(_presetButtons);
        FIELD(_toggleGroup);
    }

public:
    using Listener = std::function<void(const UserMonsterPreset&)>;

    /// The listener hears when the team has got another preset of this creature.
    void Setup(const MonsterData& monster, Listener onSelectPreset);
    /// Marks it, and tells nobody.
    void SelectPreset(const UserMonsterPreset& preset);

private:
    void OnSelectPreset(const MyTeamEditPresetButton& button);

    std::vector<Engine::Ref<MyTeamEditPresetButton>> _presetButtons;
    Engine::Ref<Engine::ToggleGroup> _toggleGroup;
    Listener _onSelectPreset;
    bool _isMarking = false;
};

}  // namespace Ostrels
