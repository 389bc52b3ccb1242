/*
 * Logs a pop-up's message, then moves the pop-up into the member that OpenPopup reads.
 */
#include "framework/ui/LoadingScreenManager.h"

#include "framework/services/Logger.h"

namespace Ostrels {

void LoadingScreenManager::ShowPopup(Popup popup) {
    Logger::Log("Show Loading Popup: " + popup.Message);
    _popup = std::move(popup);
}

}  // namespace Ostrels
