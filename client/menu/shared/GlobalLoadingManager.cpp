#include "client/menu/shared/GlobalLoadingManager.h"

#include "client/GameCore.h"
#include "client/menu/training/EquipControllers.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"

namespace Ostrels {

void GlobalLoadingManager::MonoAwake() {
    if (Core::GetModule<GlobalLoadingManager>() != this) return Owner().Destroy();
    if (!_loadingScreen) return;
    _loadingScreen->Initialize();
    _loadingScreen->Owner().SetActive(false);
}

std::vector<ModuleType> GlobalLoadingManager::GetDependencies() {
    return {typeid(User)};
}

void GlobalLoadingManager::OnDependenciesReady() {
    Teams& teams = GameCore::User()->Teams();
    _listeners.push_back(teams.OnTeamRequestStarted.Subscribe([this] { ShowWithColliderDisabled(); }));
    _listeners.push_back(teams.OnTeamRequestCompleted.Subscribe([this] { HideWithColliderEnabled(); }));
    using Learning = TrainingCenterEquipSkillController;
    _listeners.push_back(Learning::OnLearnSkillStarted.Subscribe([this] { Show(); }));
    _listeners.push_back(Learning::OnLearnSkillCompleted.Subscribe([this] { Hide(); }));
}

void GlobalLoadingManager::Show() {
    if (_loadingScreen) _loadingScreen->Show();
}
void GlobalLoadingManager::Hide() {
    if (_loadingScreen) _loadingScreen->Hide();
}
void GlobalLoadingManager::ShowWithColliderDisabled() {
    Show();
    if (_collider) _collider->SetActive(false);
}
void GlobalLoadingManager::HideWithColliderEnabled() {
    Hide();
    if (_collider) _collider->SetActive(true);
}

}  // namespace Ostrels
