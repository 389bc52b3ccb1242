// Battles against bots on this device: rooms with a prepared team and an opponent who waits there.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/Links.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/ui/navigation/UIContent.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

/// One creature of a room's team.
class TeamSelectionMonsterItem : public MonoObject {
public:
    // Pairs an element with its background colour. SetMonster takes the first entry whose Id
    // matches.
    struct elementColors {
        ENGINE_RECORD(elementColors) {
            FIELD(Id);
            FIELD(Color);
        }
        std::string Id;
        Engine::Color Color;
    };

private:
    ENGINE_CLASS(TeamSelectionMonsterItem, MonoObject) {
        FIELD(_name, Engine::Required);
        FIELD(_portrait, Engine::Required);
        FIELD(_accessoryContainer, Engine::Required);
        FIELD(_accessoryParent, Engine::Required);
        FIELD(_bgColor, Engine::Required);
        // May be left empty; the backgrounds are then transparent.
        FIELD(_elementColors);
    }

public:
    void SetMonster(const BattleSetup::SimMonster& monsterData);
    void MonoDestroy() override;

private:
    void ShowAccessory(const std::vector<std::string>& accessories);
    void Show();

    Engine::Ref<Engine::Text> _name;
    Engine::Ref<Engine::Image> _portrait, _accessoryContainer;
    Engine::Ref<Engine::SceneObject> _accessoryParent;
    Engine::Ref<Engine::Image> _bgColor;
    std::vector<elementColors> _elementColors;
    // Kept so that Show and MonoDestroy can stop an animation that is still running.
    Engine::TweenRef _sequence;
    // False only until the first Show. It stays true even while SetTeam hides the item, so the
    // next creature starts with the shrinking step.
    bool _isActive = false;
};

// Deals the creatures of a team out to a fixed set of widgets. It creates none, so the length of
// _monsterItems is the most that can be shown.
class TeamSelectionTeamController : public MonoObject {
    ENGINE_CLASS(TeamSelectionTeamController, MonoObject) { FIELD(_monsterItems); }

public:
    void SetTeam(const BattleSetup::SimTeam& teamData);

private:
    std::vector<Engine::Ref<TeamSelectionMonsterItem>> _monsterItems;
};

// Keeps the index and setup of one room and hands both on when it is selected. A locked room shows
// what is missing in place of its number and cannot be pressed.
class TeamSelectionRoomButton : public MonoObject {
    ENGINE_CLASS(TeamSelectionRoomButton, MonoObject) {
        FIELD(_selectedOverlay, Engine::Required);
        FIELD(_button, Engine::Required);
        FIELD(_roomId, Engine::Required);
        FIELD(_lockedText, Engine::Required);
        FIELD(_lock);
    }

public:
    using SetupPtr = std::shared_ptr<const BattleSetup>;

    // Raised by a press and also when the controller selects the first room itself.
    Engine::Event<int32_t, const SetupPtr&> OnSelect;

    // May be called again for another room: the click handler is replaced, not added to.
    void SetRoom(int32_t index, SetupPtr roomData);
    /// A selected one tells so.
    void ChangeState(bool selected);

private:
    Engine::Ref<Engine::Image> _selectedOverlay;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Text> _roomId, _lockedText;
    Engine::Ref<Engine::SceneObject> _lock;
    int32_t _index = 0;
    SetupPtr _roomData;
};

// Holds the selection for the whole list and keeps the overlays in step with it: selecting one
// button switches the others off.
class TeamSelectionRoomsController : public MonoObject {
    ENGINE_CLASS(TeamSelectionRoomsController, MonoObject) { FIELD(_baseButton, Engine::Required); }

public:
    using SetupPtr = TeamSelectionRoomButton::SetupPtr;

    SetupPtr SelectedRoom;  // null without rooms
    // Also 0 when there are no rooms, so SelectedRoom is the one to check for a selection.
    int32_t SelectedRoomIndex = 0;

    /// Selects the first room, also when it is locked.
    void SetRooms(const std::vector<std::shared_ptr<BattleSetup>>& setups,
                  std::function<void(const BattleSetup&)> onSelectRoom);

private:
    // The setup must not be null, since it is dereferenced for the callback.
    void OnSelectRoom(int32_t index, const SetupPtr& setup);

    Engine::Prototype<TeamSelectionRoomButton> _baseButton;
    std::vector<Engine::Ref<TeamSelectionRoomButton>> _roomButtons;
    // Called without a check, and an empty std::function would throw, so SetRooms needs a real
    // callback.
    std::function<void(const BattleSetup&)> _onSelectRoom;
};

// Connects the room list with the team display: the list reports a selection, and this view passes
// the room's team on and starts the match.
class TeamSelectionView : public UIContent {
    ENGINE_CLASS(TeamSelectionView, UIContent) {
        FIELD(_teamController, Engine::Required);
        FIELD(_roomsController, Engine::Required);
        FIELD(_selectButton, Engine::Required);
        FIELD(_victories, Engine::Required);
    }

public:
    void MonoAwake() override;

private:
    // Runs as the callback of the rooms controller, after the selected index has been updated.
    void SelectRoom(const BattleSetup& room);
    void PlayLocalMatch();

    Engine::Ref<TeamSelectionTeamController> _teamController;
    Engine::Ref<TeamSelectionRoomsController> _roomsController;
    Engine::Ref<Engine::Button> _selectButton;
    Engine::Ref<Engine::Text> _victories;
};

/// Opens the game's web site, which knows the player by the session at the end of the address.
class RedeemButton : public LinkButton {
    ENGINE_CLASS(RedeemButton, LinkButton) { FIELD(_animatedTransform); }

public:
    void MonoAwake() override;
    void MonoDestroy() override;
    // Worked out at each call, so a session that began after the button appeared is still
    // included.
    std::string GetURL() const override;

private:
    Engine::Ref<Engine::SceneObject> _animatedTransform;
    Engine::TweenRef _sequence;
};

}  // namespace Ostrels
