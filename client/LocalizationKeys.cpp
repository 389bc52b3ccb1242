/*
 * Builds terms from keys, looks them up in the localization module and decides what stands in for
 * a missing text. The lookups end in Core::Localization(), which may be null; then the term itself
 * or an empty string is returned, so callers need no test of their own. The helpers further down
 * add plurals, amounts and suffixes on top of these lookups.
 */
#include "client/LocalizationKeys.h"

#include "framework/core/modules/Core.h"

namespace Ostrels {
namespace {

constexpr std::string_view FormatItem = "{0}";

}  // namespace

std::string LocalizationKeys::GetTranslation(const std::string& term) {
    const Localization* localization = Core::Localization();
    return localization ? localization->GetTranslation(term, true) : term;
}
std::string LocalizationKeys::GetTranslationOrNothing(const std::string& term) {
    const Localization* localization = Core::Localization();
    return localization ? localization->GetTranslation(term, false) : "";
}
std::string LocalizationKeys::GetTranslation(const std::string& key, const LocKeyValue& value) {
    return GetTranslation(key, LocKeyValues(&value, 1));
}
std::string LocalizationKeys::GetTranslation(const std::string& key, LocKeyValues values) {
    const Localization* localization = Core::Localization();
    return localization ? localization->GetTranslation(key, values) : key;
}
// Tells a miss by getting the term back, so a translation that reads exactly like its term counts
// as missing too.
bool LocalizationKeys::TryGetTranslation(const std::string& key, std::string& translation) {
    translation = GetTranslation(key);
    return translation != key;
}

std::string LocalizationKeys::FillNumber(std::string text, int32_t amount) {
    const std::string number = std::to_string(amount);
    // Goes on behind the inserted number, so each {0} is replaced once. With 10, "{0} of {0}"
    // becomes "10 of 10".
    for (size_t at = 0; (at = text.find(FormatItem, at)) != std::string::npos; at += number.size()) {
        text.replace(at, FormatItem.size(), number);
    }
    return text;
}
std::string LocalizationKeys::GetAmountOf(const Term& names, const std::string& key, int64_t amount) {
    // For 1 and -1 the plural is not looked up. Otherwise an empty answer means that the name has
    // no plural of its own, and the plain name serves for any amount.
    const std::string many = std::abs(amount) == 1 ? "" : names(key + "_many", false);
    return std::to_string(amount) + " " + (many.empty() ? names(key) : many);
}
std::string LocalizationKeys::GetLanguageName(const std::string& language) {
    const std::string name = GetTranslationOrNothing("Languages/" + language);
    return name.empty() ? language : name;
}
std::string LocalizationKeys::GetGachaDrawButton(int32_t amount) {
    return FillNumber(GetGachaTranslation("button_draw"), amount);
}

bool LocalizationKeys::TryGetItemPackageTranslation(const std::string& key, std::string& translation) {
    return TryGetTranslation(GetItemPackageTranslation.For(key), translation);
}
bool LocalizationKeys::TryGetItemPackageDescription(const std::string& key, std::string& translation) {
    // The suffix goes behind the whole term: the key "starter" gives
    // "ItemPackages/starter_description".
    return TryGetTranslation(GetItemPackageTranslation.For(key) + "_description", translation);
}

std::string LocalizationKeys::GetLongDescriptionName(const std::string& missionId) {
    return GetMissionsTranslation(missionId + "_longDescription", false);
}
std::string LocalizationKeys::GetShortDescriptionName(const std::string& missionId) {
    return GetMissionsTranslation(missionId + "_shortDescription", false);
}

}  // namespace Ostrels
