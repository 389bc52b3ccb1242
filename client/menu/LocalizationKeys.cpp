/*
 * Finds error and button texts by putting the group before the key, so the button key "ok" becomes
 * the term "Buttons/ok".
 */
#include "client/menu/LocalizationKeys.h"

#include "framework/core/modules/Core.h"

namespace Ostrels {
namespace {

std::string Translate(const std::string& term) {
    const Localization* localization = Core::Localization();
    // Without a localization the term itself is shown.
    return localization ? localization->GetTranslation(term, true) : term;
}

}  // namespace

std::string LocalizationKeys::GetErrorTranslation(const std::string& key) {
    return Translate("Errors/" + key);
}
std::string LocalizationKeys::GetButtonTranslation(const std::string& key) {
    return Translate("Buttons/" + key);
}

}  // namespace Ostrels
