/*
 * Answers translation requests from a single source, which OnDependenciesReady creates and Dispose
 * unloads. While there is no source, lookups fall back to the term or to nothing, and the language
 * calls do nothing or answer empty. When the source raises its language event, this module raises
 * its own, so listeners need not know the source. The functions at the end put a prefix before a
 * key and look it up through the module.
 */
#include "framework/ui/Localization.h"

#include "engine/world/Log.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/TextTranslation.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {

std::string Localization::Translate(const std::string& term, bool returnTermOnNotFound) const {
    bool isKnown = false;
    std::string text = _localizeSource ? _localizeSource->GetTranslation(term, isKnown) : "";
    // Goes by emptiness and not by isKnown, so a term with an empty translation also comes back as
    // the term. The overload with values keeps the empty text instead.
    return text.empty() && returnTermOnNotFound ? term : text;
}

std::string Localization::GetTranslation(const std::string& term, std::span<const LocKeyValue> values) const {
    bool isKnown = false;
    std::string text = _localizeSource ? _localizeSource->GetTranslation(term, isKnown) : "";
    if (!isKnown) text = term;
    for (const LocKeyValue& value : values) text = ReplaceKeyForValue(std::move(text), value);
    return text;
}

std::string Localization::ReplaceKeyForValue(std::string text, const LocKeyValue& value) {
    const std::string placeholder = "{[" + value.Key + "]}";
    // The search resumes behind the inserted value, so a value that contains its own placeholder
    // is not expanded again and the loop ends. With Key "N" and Value "{[N]}!", "a {[N]}" becomes
    // "a {[N]}!" and the search goes on from 8, the end.
    for (size_t at = 0; (at = text.find(placeholder, at)) != std::string::npos; at += value.Value.size()) {
        text.replace(at, placeholder.size(), value.Value);
    }
    return text;
}

void Localization::ChangeLanguage(const std::string& language) {
    if (_localizeSource && !_localizeSource->ChangeLanguage(language)) {
        Engine::Log::Error("Language " + language + " is not supported");
    }
}

std::vector<std::string> Localization::GetSupportedLanguages(bool includeDisabled) const {
    return _localizeSource ? _localizeSource->GetSupportedLanguages(includeDisabled) : std::vector<std::string>();
}

std::string Localization::GetCurrentLanguage() const {
    return _localizeSource ? _localizeSource->GetCurrentLanguage() : "";
}

std::vector<ModuleType> Localization::GetDependencies() {
    return {typeid(AssetBundlesManager)};
}

void Localization::OnDependenciesReady() {
    // Until the callback has stored a source, IsModuleLoading stays true.
    ReflectionHelpers::InstantiateClassOfType<ILocalizeSource>(
        [this](std::unique_ptr<ILocalizeSource> source) { _localizeSource = std::move(source); });
    if (_localizeSource) _localizeSource->OnLanguageChange.Add([this] { OnLanguageChange.Raise(); });
}

void Localization::Dispose() {
    if (!_localizeSource) return;
    _localizeSource->Unload();
    _localizeSource.reset();
}

std::string LocalizationKeys::GetTextTranslation(const std::string& english) {
    const Localization* const localization = Core::Localization();
    // Asks for nothing instead of the term, so that a missing "Play" falls back to "Play" and not
    // to "Texts/Play".
    const std::string text = localization ? localization->GetTranslation("Texts/" + english, false) : "";
    return text.empty() ? english : text;
}

std::string LocalizationKeys::GetAppTranslation(const std::string& appKey) {
    return Core::Localization()->GetTranslation(AppLocKey + appKey, true);
}

std::string LocalizationKeys::GetAppTranslation(const std::string& appKey, const Localization::LocKeyValue& value) {
    return Core::Localization()->GetTranslation(AppLocKey + appKey, value);
}

}  // namespace Ostrels
