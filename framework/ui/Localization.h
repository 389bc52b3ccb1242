#pragma once
#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Where translations come from; the game has one registered implementation.
class ILocalizeSource {
public:
    virtual ~ILocalizeSource() = default;

    Engine::Event<> OnSourceReady;
    Engine::Event<> OnLanguageChange;

    /// Empty for an unknown term; `isKnown` tells it from an empty translation.
    virtual std::string GetTranslation(const std::string& term, bool& isKnown) = 0;
    virtual bool IsLoading() = 0;
    virtual void Unload() = 0;
    /// False when the language is not supported.
    virtual bool ChangeLanguage(const std::string& language) = 0;
    virtual std::vector<std::string> GetSupportedLanguages(bool includeDisabled) = 0;
    virtual std::string GetCurrentLanguage() = 0;
};

/// Translates every text that the player sees.
class Localization : public IModule {
public:
    static constexpr const char* NoLocalizeTerm = "None";

    /// Fills the placeholder {[Key]} of a translation.
    struct LocKeyValue {
        std::string Key;
        std::string Value;
    };

    Engine::Event<> OnLanguageChange;

    /// Without a translation: the term itself, or nothing.
    std::string GetTranslation(const std::string& term, std::same_as<bool> auto returnTermOnNotFound) const {
        return Translate(term, returnTermOnNotFound);
    }
    /// Fills the placeholders in order, each in the result of the one before. An unknown term stands for itself.
    std::string GetTranslation(const std::string& term, std::span<const LocKeyValue> values) const;
    std::string GetTranslation(const std::string& term, const LocKeyValue& value) const {
        return GetTranslation(term, std::span(&value, 1));
    }
    static std::string ReplaceKeyForValue(std::string text, const LocKeyValue& value);

    void ChangeLanguage(const std::string& language);
    /// Empty while there is no source, as is the current language.
    std::vector<std::string> GetSupportedLanguages(bool includeDisabled) const;
    std::string GetCurrentLanguage() const;

    void OnCreate() override {}
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return !_localizeSource || _localizeSource->IsLoading(); }

private:
    std::string Translate(const std::string& term, bool returnTermOnNotFound) const;

    std::unique_ptr<ILocalizeSource> _localizeSource;
};

/// The framework's own texts.
namespace LocalizationKeys {

inline constexpr const char* AppLocKey = "App/";

std::string GetAppTranslation(const std::string& appKey);
std::string GetAppTranslation(const std::string& appKey, const Localization::LocKeyValue& value);

}  // namespace LocalizationKeys

}  // namespace Ostrels
