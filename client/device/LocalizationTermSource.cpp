/*
 * Loads the text assets labelled "localization" in a task, feeds them to Languages and passes its
 * changes of language on to the framework. The constructor starts the load; IsLoading() holds
 * until it ends.
 */
#include "client/device/LocalizationTermSource.h"

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"

namespace Ostrels {

LocalizationTermSource::LocalizationTermSource() : _languages(Core::World()->Preferences) {
    _load = Load();
}

Engine::Task<> LocalizationTermSource::Load() {
    Engine::World& world = *Core::World();
    _loadHandler = world.Assets().LoadAll("localization", typeid(Engine::TextAsset));
    while (!_loadHandler.IsDone()) co_await world.Tasks().NextFrame();

    for (const Engine::AssetValue& asset : _loadHandler.Results()) {
        // AddSource() throws while no language is known, so the asset that lists the languages has
        // to come before those with terms alone.
        Guarded([&] { _languages.AddSource(asset.As<Engine::TextAsset>()->Text); });
    }
    if (!_languages.Names(true).empty()) {
        _languages.ChooseFirst(world.Application.Device.Language);
        _changeListener = _languages.OnChange.Subscribe([this] { OnLanguageChange.Raise(); });
        OnSourceReady.Raise();
        // Raised by hand, because ChooseFirst() raises nothing.
        OnLanguageChange.Raise();
    } else {
        Engine::Log::Error("Failed on load localization asset");
    }
    // Set after a failure too, so that waiting for IsLoading() ends.
    _loadComplete = true;
}

std::string LocalizationTermSource::GetTranslation(const std::string& term, bool& isKnown) {
    const std::string* text = _languages.Find(term);
    isKnown = text != nullptr;
    return text ? *text : "";
}

void LocalizationTermSource::Unload() {
    _load = {};
    _changeListener.Disconnect();
    _loadHandler.Release();
}

}  // namespace Ostrels
