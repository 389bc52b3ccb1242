/*
 * Asks the player to accept the terms, remembers the acceptance in the preferences and quits the
 * application on refusal. OnDependenciesReady reads the stored answer and shows the pop-up only
 * when there is no acceptance yet; until _termsAccepted is true, the module counts as loading.
 */
#include "framework/services/TermsAndConditionsModule.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

namespace {
constexpr const char* PreferenceKey = "TermsAccepted";
}

// Maintenance goes first: one pop-up would take the place of the other.
std::vector<ModuleType> TermsAndConditionsModule::GetDependencies() {
    return {typeid(Localization), typeid(MaintenanceModule)};
}

void TermsAndConditionsModule::OnDependenciesReady() {
    _termsAccepted = Core::World()->Preferences.GetInt(PreferenceKey) == 1;
    if (!_termsAccepted) ShowTermsAndConditions();
}

void TermsAndConditionsModule::ShowTermsAndConditions() {
    App::ErrorPopup popup;
    popup.Message = LocalizationKeys::GetAppTranslation("terms_acceptance");
    popup.Title = "Terms and Conditions";
    popup.ConfirmAction = [this] { OnAcceptTerms(); };
    popup.ConfirmText = "Accept";
    popup.OnCancel = [this] { OnDeclineTerms(); };
    popup.CancelText = "Decline";
    Core::App()->ShowErrorPopup(popup);
}

void TermsAndConditionsModule::OnAcceptTerms() {
    Core::World()->Preferences.SetInt(PreferenceKey, 1);
    // Saved right away, so that a run that ends abruptly later on does not make the player accept
    // again.
    Core::World()->Preferences.Save();
    _termsAccepted = true;
}

void TermsAndConditionsModule::OnDeclineTerms() {
    // Nothing is stored on refusal, so the next start asks again.
    Core::World()->Application.Quit(App::RefusedExitCode);
}

}  // namespace Ostrels
