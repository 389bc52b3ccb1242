#include "client/menu/hub/HubRewards.h"

#include "client/GameCore.h"
#include "client/api/services/ModifyItemsResponse.h"
#include "client/api/sources/SocketModule.h"
#include "client/state/user/User.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr const char* AddRewards = "add_rewards";

}  // namespace

void HubRewards::MonoAwake() {
    if (SocketModule* socket = GameCore::Socket()) {
        socket->RegisterEvent(AddRewards, [this](const SocketIOResponse& response) { OnAddRewards(response); });
    }
}

void HubRewards::MonoDestroy() {
    if (SocketModule* socket = GameCore::Socket()) socket->UnregisterEvent(AddRewards);
}

void HubRewards::OnAddRewards(const SocketIOResponse& response) const {
    if (response.Count() == 0 || !response.Arguments().Children()[0].IsObject())
        return Logger::LogError("Rewards came without an object: " + response.ToString());
    const auto change = response.GetValue<ModifyItemsResponse>();
    GameCore::User()->TakeIn(change);
    if (change.Rewards().empty()) return;
    UINavigationContextObjectUtils::GoToNextNavigationElement(this, _rewardsScreenTag, change);
}

}  // namespace Ostrels
