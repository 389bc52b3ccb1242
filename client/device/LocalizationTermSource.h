/*
 * Declares the adapter between the framework's interface for translations and Languages, which
 * does the lookup and the choice.
 */
#pragma once
#include <string>
#include <vector>

#include "client/device/Languages.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Tasks.h"
#include "framework/ui/Localization.h"

namespace Ostrels {

/// Gives the framework the game's translations from the text assets labelled "localization".
class LocalizationTermSource : public ILocalizeSource {
public:
    LocalizationTermSource();

    // An unknown term gives an empty text; `isKnown` tells it from a translation that is empty.
    std::string GetTranslation(const std::string& term, bool& isKnown) override;
    bool IsLoading() override { return !_loadComplete; }
    void Unload() override;
    bool ChangeLanguage(const std::string& language) override { return _languages.Choose(language); }
    std::vector<std::string> GetSupportedLanguages(bool includeDisabled) override {
        return _languages.Names(includeDisabled);
    }
    std::string GetCurrentLanguage() override { return _languages.Current(); }

private:
    Engine::Task<> Load();

    // Refers to the world's preferences, so the world must outlive this object.
    Languages _languages;
    Engine::AssetHandle _loadHandler;
    bool _loadComplete = false;
    Engine::Subscription _changeListener;
    // Declared last and so destroyed first, before the members that Load() uses.
    Engine::Task<> _load;
};

}  // namespace Ostrels
