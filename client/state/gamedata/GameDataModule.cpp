/*
 * Obtains the game-data document at start-up, from the local configuration or over HTTP, and
 * builds the GameData from it. Load drives the whole path: it reads the authored assets, gets the
 * document, starts the build and then waits for it frame by frame. The two functions that get the
 * document return null when they fail, after reporting the reason unless the core has gone
 * meanwhile, so Load only has to stop. The module then stays in its loading state.
 */
#include "client/state/gamedata/GameDataModule.h"

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/AuthoredAssets.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/backend/TessikModule.h"
#include "framework/services/http/HttpRequests.h"
#include "simulation/rules/setup/BattleAssets.h"

namespace Ostrels {

using Common::JsonNode;
namespace {

constexpr int VersionUnavailable = 521;

// Returns null so that a caller can report and give up in one statement. The player sees the first
// text, the log gets the second.
SharedJson Fail(const std::string& shown, const std::string& logged) {
    Core::App()->ShowErrorOnInitializationPopup(shown);
    Logger::LogError(logged);
    return nullptr;
}

}  // namespace

std::vector<ModuleType> GameDataModule::GetDependencies() {
    return {typeid(RemoteConfig), typeid(ConfigurationsManager), typeid(Localization)};
}

Engine::Task<> GameDataModule::Load() {
    // Has to come before the fetch, because CompareTimelines dereferences these assets while the
    // answer is being handled.
    _authoredAssets = ReadAuthoredAssets();
    SharedJson document;
    if (_mode == DataMode::Offline) {
        document = GetLocalGameData();
    } else {
        const Engine::Task<SharedJson> fetch = GetRemoteGameData();
        document = co_await fetch;
    }
    // A null document has been reported already. The core may have gone while the fetch was
    // waiting, so it is asked again before it is used below.
    if (!document || !Core::IsValid()) co_return;
    _data = std::make_unique<GameData>();
    _data->Version = _version;
    _dataTypeClasses.Initialize({&AddClientDataClasses});
    _building = _data->InitializeAsync(std::move(document));
    // A wait of zero seconds only polls, which keeps the frames running during the build. The
    // future must come from work that runs by itself: a deferred one would never report ready and
    // the loop would not end.
    while (_building.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        co_await Core::World()->Tasks().NextFrame();
    }
    // Taking the result leaves the future invalid, so that Dispose has nothing left to wait for.
    // When the build has failed, _isLoading stays true and IsLoaded false.
    if (_building.get()) {
        _isLoading = false;
    } else if (Core::IsValid()) {
        Fail(LocalizationKeys::GetGameDataInvalidData(), "The game data with version " + _version + " is broken");
    }
}

SharedJson GameDataModule::GetLocalGameData() const {
    std::shared_ptr<const Engine::TextAsset> asset;
    if (!Core::Configurations()->TryGetConfiguration("gameData", asset) || asset->Text.empty()) {
        return Fail(LocalizationKeys::GetGameDataInvalidData(), "There is no local game data");
    }
    auto document = std::make_shared<JsonNode>();
    Common::JsonError error;
    if (JsonNode::TryParse(asset->Text, *document, &error)) return document;
    return Fail(LocalizationKeys::GetGameDataInvalidData(), "Failed to parse game data: " + error.ToString());
}

Engine::Task<SharedJson> GameDataModule::GetRemoteGameData() {
    const JsonNode* settings = Core::RemoteConfig()->Value()->Data.Find("GameData");
    if (!settings) {
        co_return Fail(LocalizationKeys::GetGameDataRemoteConfigError(),
                       "Error getting game data, GameData field not found in remote config");
    }
    const std::string url = settings->GetText("Url");
    _version = settings->GetText("Version");
    if (url.empty() || _version.empty()) {
        co_return Fail(LocalizationKeys::GetGameDataMissingURL(),
                       "Error getting game data, Url or Version field not found in remote config");
    }
    Core::App()->SessionInfo().SetCustomField("GameDataVersion", _version);

    JsonNode headers;
    headers.Add("x-gamedata", _version);
    const auto request = Core::HttpRequests()->GetAsync(url, headers, true, 0);
    const ResponseHandle answer = co_await request->Task;
    if (!Core::IsValid()) co_return SharedJson();
    // Tested ahead of the general error so that this status gets its own message instead of the
    // one about invalid data.
    if (answer.StatusCode() == VersionUnavailable) {
        co_return Fail(LocalizationKeys::GetGameDataServerUnavailableError(),
                       "Game data server is unavailable (521) for version " + _version);
    }
    if (answer.HasError()) {
        co_return Fail(LocalizationKeys::GetGameDataInvalidData(), "Error getting game data with version " + _version);
    }
    const JsonNode* schema = answer.JsonMessage().Find("schema");
    if (!schema) {
        co_return Fail(LocalizationKeys::GetGameDataInvalidSchema(), "Error getting game data, schema field not found");
    }
    // Does not reject the document: other timelines only change the version that is reported.
    CompareTimelines(answer.JsonMessage().GetText("timelines"));
    // The answer holds the document; nothing is copied.
    co_return SharedJson(std::make_shared<ResponseHandle>(answer), schema);
}

/// With other timelines than the services the game can't keep in step, so it tells them that it has other data: they
/// let it into no match.
void GameDataModule::CompareTimelines(const std::string& fingerprint) const {
    const std::string own = BattleAssets::FingerprintOf(*_authoredAssets);
    // An answer without a fingerprint counts as agreement. Otherwise version "7" with the own
    // fingerprint "ab" is reported as "7-ab".
    if (fingerprint.empty() || fingerprint == own) return;
    Logger::LogWarning("The game's timelines are not those of the game data with version " + _version);
    TessikModule::Instance()->SetGameDataVersion(_version + "-" + own);
}

// Blocks while a build is running, since the data may only be disposed of after that. The future
// is invalid before a build has started and after Load has taken its result. The destructor calls
// this as well, so it can run a second time.
void GameDataModule::Dispose() {
    _load = {};
    // The worker reads both.
    if (_building.valid()) _building.wait();
    if (_data) _data->Dispose();
    _dataTypeClasses.Dispose();
}

}  // namespace Ostrels
