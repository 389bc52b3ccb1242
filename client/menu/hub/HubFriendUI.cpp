#include "client/menu/hub/HubFriendUI.h"

#include <random>

#include "client/GameCore.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "engine/skeleton/SkeletonGraphic.h"

namespace Ostrels {
namespace {

/// So that friends do not move in step.
float SecondsBetweenLooks() {
    static std::minstd_rand random(std::random_device{}());
    return std::uniform_real_distribution<float>(5, 14)(random);
}

}  // namespace

void HubFriendUI::MonoAwake() {
    _untilLookingAround = SecondsBetweenLooks();
    _button->OnClick().Add([this] { Play("cheer"); });
}

void HubFriendUI::Show(const UserMonsterPreset& preset) {
    Owner().SetActive(true);
    _model->LoadMonsterUIModel(preset);
}

void HubFriendUI::MonoUpdate(float deltaTime) {
    _untilLookingAround -= deltaTime;
    if (_untilLookingAround > 0) return;
    _untilLookingAround = SecondsBetweenLooks();
    Play("idle_break");
}

void HubFriendUI::Play(const char* movement) {
    auto* const skeleton = Owner().GetInChildren<Engine::SkeletonGraphic>();
    if (!skeleton || !skeleton->IsValid() || !skeleton->State().Set(0, movement, false)) return;
    skeleton->State().Add(0, "idle", true);
}

void HubFriendsUI::MonoAwake() {
    Teams& teams = GameCore::User()->Teams();
    _listeners.push_back(teams.OnTeamsInitialized.Subscribe([this](Teams&) { Refresh(); }));
    _listeners.push_back(teams.OnTeamUpdated.Subscribe([this](const TeamPtr&) { Refresh(); }));
    Refresh();
}

void HubFriendsUI::Refresh() {
    const std::vector<TeamPtr>& teams = GameCore::User()->Teams().List();
    const auto presets = teams.empty() ? std::vector<UserMonsterPresetPtr>() : teams.front()->Presets();
    for (size_t i = 0; i < _friends.size(); ++i) {
        if (i < presets.size()) {
            _friends[i]->Show(*presets[i]);
        } else {
            _friends[i]->Owner().SetActive(false);
        }
    }
}

}  // namespace Ostrels
