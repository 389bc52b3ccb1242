/*
 * Reads the "Maintenance" object of the merged remote configuration and, when its "Enabled" flag
 * is set, puts up a pop-up that ends in quitting the application. The check starts from
 * OnDependenciesReady, because it needs both the merged configuration and the translations.
 * _isOnMaintenance starts as true and is also what IsModuleLoading() returns, so the module counts
 * as loading until the check has cleared the flag.
 */
#include "framework/services/MaintenanceModule.h"

#include <charconv>
#include <ctime>
#include <stdexcept>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

namespace {

// The whole text has to be a number: "12a" stops before the end and gives nothing, as do an empty
// text and a number too large for 64 bits.
std::optional<int64_t> ReadInteger(const std::string& text) {
    int64_t value = 0;
    const char* const end = text.data() + text.size();
    const auto [stopped, error] = std::from_chars(text.data(), end, value);
    return error == std::errc() && stopped == end ? std::optional(value) : std::nullopt;
}

std::string WriteTime(int64_t unixSeconds) {
    constexpr int64_t firstYear = -62135596800, endOfLastYear = 253402300800;  // 1 to 9999
    // These bounds keep the year between one and four digits, which the padding below relies on:
    // for the year 987, 4 - 3 puts one zero in front. A fifth digit would make the unsigned
    // difference wrap around.
    if (unixSeconds < firstYear || unixSeconds >= endOfLastYear) {
        throw std::out_of_range("The time lies outside the years 1 to 9999");
    }
    const std::time_t time = unixSeconds;
    std::tm parts{};
    gmtime_r(&time, &parts);
    char text[32];
    // The year alone is not padded by the library.
    std::strftime(text, sizeof text, "-%m-%d %H:%M:%S", &parts);
    const std::string year = std::to_string(parts.tm_year + 1900);
    return std::string(4 - year.size(), '0') + year + text;
}

}  // namespace

std::vector<ModuleType> MaintenanceModule::GetDependencies() {
    return {typeid(RemoteConfig), typeid(Localization)};
}

void MaintenanceModule::CheckMaintenanceStatus() {
    try {
        const Common::JsonNode* maintenance = Core::RemoteConfig()->Value()->Data.Find("Maintenance");
        _isOnMaintenance = maintenance && maintenance->GetBool("Enabled");
        if (!_isOnMaintenance) return;
        // A timestamp that is no integer leaves _maintenanceTime empty, and the pop-up then takes
        // the message without a date.
        if (const auto end = ReadInteger(maintenance->GetText("Timestamp"))) _maintenanceTime = WriteTime(*end);
        ShowMaintenanceModal();
    } catch (const std::exception& exception) {
        Logger::LogError(std::string("Error checking maintenance status: ") + exception.what());
        // Without this the module would go on counting as loading after a failure, perhaps with no
        // pop-up on the screen to leave by.
        _isOnMaintenance = false;
    }
}

void MaintenanceModule::ShowMaintenanceModal() {
    App::ErrorPopup popup;
    popup.Message = _maintenanceTime
                        ? LocalizationKeys::GetAppTranslation("maintenance_timestamp_msg", {"DATE", *_maintenanceTime})
                        : LocalizationKeys::GetAppTranslation("maintenance_message");
    popup.Title = "Maintenance";
    // Cancelling gets the same handler as confirming, so both ways out of the pop-up quit, even
    // though the cancel button is hidden.
    popup.ConfirmAction = popup.OnCancel = [this] { OnMaintenanceAccepted(); };
    popup.ConfirmText = "OK";
    popup.CancelText = "Exit";
    popup.HideCancel = true;
    Core::App()->ShowErrorPopup(popup);
}

void MaintenanceModule::OnMaintenanceAccepted() {
    Core::World()->Application.Quit(App::RefusedExitCode);
}

}  // namespace Ostrels
