// The pick of creatures for a match.
#pragma once
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

// Declared ahead because each class names the other: the item keeps a reference to this
// controller, and the controller's list type is made of items.
class MatchmakingTeamSelectMembers;

/// One creature of either side.
class MatchmakingTeamSelectMembersItemUI : public MonoObject {
    ENGINE_CLASS(MatchmakingTeamSelectMembersItemUI, MonoObject) {
        FIELD(_selectButton, Engine::Required);
        FIELD(_selectedVisual, Engine::Required);
        FIELD(_nameText, Engine::Required);
        // This one and _portrait lack the Required mark that the other fields carry, so code that
        // uses them has to allow for a missing widget.
        FIELD(_levelText);
        FIELD(_hpText, Engine::Required);
        FIELD(_spText, Engine::Required);
        FIELD(_orderText, Engine::Required);
        FIELD(_portrait);
    }

public:
    // Only -1 means not picked, so the first pick, with index 0, counts as selected.
    bool IsSelected() const { return _selectedIndex != -1; }
    // Refers to the item's own copy, so the result is valid only as long as the item lives.
    const BattleSetup::SimMonster& Monster() const { return _monster; }
    /// The place among the picks; -1: not picked.
    int32_t SelectedIndex() const { return _selectedIndex; }
    int32_t TeamIndex() const { return _teamIndex; }

    void Initialize(const BattleSetup::SimMonster& userMonster, int32_t teamIndex, bool interactable,
                    MatchmakingTeamSelectMembers& controller);
    void SetIndex(int32_t index);
    // Changes the button alone. _selectedIndex stays as it is, so a picked creature remains picked
    // while its button is off.
    void SetInteractable(bool interactable) { _selectButton->SetInteractable(interactable); }
    /// Picks it, or takes the pick back.
    void Select();

private:
    Engine::Ref<UIButton> _selectButton;
    Engine::Ref<Engine::SceneObject> _selectedVisual;
    Engine::Ref<Engine::Text> _nameText, _levelText, _hpText, _spText, _orderText;
    Engine::Ref<Engine::Image> _portrait;
    Engine::Ref<MatchmakingTeamSelectMembers> _controller;
    BattleSetup::SimMonster _monster;
    // Starts at -1 rather than 0, because 0 is already the place of the first pick.
    int32_t _selectedIndex = -1;
    int32_t _teamIndex = 0;
};

class MatchmakingTeamSelectMembers : public UIContent, public IUpdate {
    ENGINE_CLASS(MatchmakingTeamSelectMembers, UIContent) {
        FIELD(_lockTeamButton, Engine::Required);
        FIELD(_remainingTime, Engine::Required);
        FIELD(_userTeamMembersContainer, Engine::Required);
        FIELD(_opponentTeamMembersContainer, Engine::Required);
        FIELD(_teamMemberItemTemplate, Engine::Required);
    }

public:
    using Items = std::vector<Engine::Ref<MatchmakingTeamSelectMembersItemUI>>;

    // Gives the live list, not a copy: a caller sees later changes, and its iterators do not
    // survive a refill.
    const Items& UserTeamMemberButtons() const { return _userTeamMemberButtons; }
    /// How many may be picked.
    int32_t NumberOfMonsters() const { return _numberOfMonster; }
    int32_t GetSelectedNumber() const;
    /// Places in the team, in the order of the picks.
    std::vector<int32_t> GetSelectedMonsters() const;

    void MonoAwake() override;
    void MonoUpdate(float deltaTime) override;

private:
    void InstantiateTeamMonsters();
    void UpdateTimer();
    void LockTeam();

    Engine::Ref<Engine::Button> _lockTeamButton;
    Engine::Ref<Engine::Text> _remainingTime;
    Engine::Ref<Engine::SceneObject> _userTeamMembersContainer, _opponentTeamMembersContainer;
    // One template can serve both sides, since both lists hold the same item type.
    Engine::Prototype<MatchmakingTeamSelectMembersItemUI> _teamMemberItemTemplate;
    Items _userTeamMemberButtons, _opponentTeamMemberButtons;
    // Until this is set, NumberOfMonsters() reports that nothing may be picked.
    int32_t _numberOfMonster = 0;
};

}  // namespace Ostrels
