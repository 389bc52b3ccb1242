#include "client/menu/hub/HubButtons.h"

#include "client/GameUINodes.h"
#include "client/Links.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void HubBattleButtonUI::MonoAwake() {
    _battleButton->OnClick().Add([] {
        std::shared_ptr<const GameUINodes> nodes;
        if (!Core::Configurations()->TryGetConfiguration(nodes)) return;
        UINavigation::Instance()->GoNextNode(Context::DefaultContextId, nodes->SelectGameModeNodeId);
    });
}

void HubStoreButtonUI::MonoStart() {
    _shopButton->OnClick().Add(&HubStoreButtonUI::OpenShopWebView);
}

void HubStoreButtonUI::OpenShopWebView() {
    const auto* const config = Core::RemoteConfig() ? Core::RemoteConfig()->Value() : nullptr;
    const Common::JsonNode* const marketplace = config ? config->Data.Find("Marketplace") : nullptr;
    const std::string url = marketplace ? marketplace->GetText("Url") : "";
    if (url.empty()) return Logger::LogError("Shop URL is empty or null.");
    LinkHelper::OpenLink(LinkHelper::WithAccessToken(url), LinkBehavior::OpenOnWebview);
}

}  // namespace Ostrels
