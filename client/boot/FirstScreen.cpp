/*
 * Chooses the node the user interface starts from and hands it to the navigation once that and the
 * configurations are ready. A node the navigation refuses is logged and shown in a popup.
 */
#include "client/boot/FirstScreen.h"

#include "client/GameUINodes.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/objects/Context.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

std::vector<ModuleType> FirstScreen::GetDependencies() {
    return {typeid(UINavigation), typeid(ConfigurationsManager)};
}

void FirstScreen::OnDependenciesReady() {
    std::shared_ptr<const GameUINodes> nodes;
    // Without a configured set of nodes the default values of GameUINodes apply, so nodes is not
    // null below.
    if (!Core::Configurations()->TryGetConfiguration(nodes)) nodes = std::make_shared<GameUINodes>();
    // Missing settings count as online, which leads to the login.
    const bool isOffline = Core::Settings() && Core::Settings()->OfflineMode();
    const int32_t first = isOffline ? nodes->MainMenuNodeId : nodes->LoginNodeId;
    if (UINavigation::Instance()->SetFirstNode(Context::DefaultContextId, first)) return;
    const std::string problem = "The first screen, node " + std::to_string(first) + ", is not in the graph";
    Logger::LogError(problem);
    Core::App()->ShowErrorOnInitializationPopup(problem);
}

}  // namespace Ostrels
