#include "client/match/session/BattleAssetsUtils.h"

#include "client/state/gamedata/GameDataModule.h"
#include "common/json/JsonFile.h"
#include "engine/world/World.h"
#include "simulation/rules/setup/BattleAssets.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels::BattleAssetsUtils {

namespace {

/// What the simulation needs of the authored timelines and animations: the files of the content's "battle" folder.
struct BattleFile {
    Common::JsonNode Json;
};

std::shared_ptr<const BattleFile> ReadFile(const std::filesystem::path& path) {
    auto file = std::make_shared<BattleFile>();
    std::string problem;
    if (Common::TryReadJsonFile(path.string(), file->Json, problem)) return file;
    Logger::LogError(path.string() + ": " + problem);
    return nullptr;
}

template <class T>
void Add(SimKit::AssetDatabase& assets, const char* name) {
    const auto file = Core::World()->Assets().Find<BattleFile>(name);
    const auto asset = std::make_shared<T>();
    std::string problem = "there is no such file";
    if (file && asset->TryRead(file->Json, problem))
        assets.Add(asset);
    else
        Logger::LogError("battle/" + std::string(name) + " can't be used: " + problem);
}

}  // namespace

BattleContext::Assets GetInitialAssets(SimulationParameters::GameMode) {
    const auto assets = std::make_shared<SimKit::AssetDatabase>();
    const auto* gameData = Core::GetModule<GameDataModule>();
    if (gameData && gameData->Data())
        BattleAssets::CreateDynamicAssets(*assets, *gameData->Data());
    else
        Logger::LogError("A battle needs the game data, which has not been loaded");
    return assets;
}

BattleContext::Assets GetAuthoredAssets() {
    Engine::AssetCatalogue& catalogue = Core::World()->Assets();
    if (catalogue.List(typeid(BattleFile)).empty())
        catalogue.AddFiles<BattleFile>("battle", "battle", {".json"}, ReadFile);
    const auto assets = std::make_shared<SimKit::AssetDatabase>();
    Add<TimelinesAsset>(*assets, "timelines");
    Add<AnimationsAsset>(*assets, "animations");
    return assets;
}

}  // namespace Ostrels::BattleAssetsUtils
