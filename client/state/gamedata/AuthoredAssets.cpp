/*
 * Turns the JSON files of the "battle" group in the world's catalogue into the asset database for
 * the simulation. ReadAuthoredAssets registers the files with ReadFile as their loader, then Add
 * looks each one up by name, lets the asset parse it and stores the result. What can't be read is
 * logged and left out, so the database may lack an asset, but the returned pointer is never null.
 */
#include "client/state/gamedata/AuthoredAssets.h"

#include "common/json/JsonFile.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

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
    // Stays the reason in the log when no file is found, since TryRead is then skipped.
    std::string problem = "there is no such file";
    if (file && asset->TryRead(file->Json, problem))
        assets.Add(asset);
    else
        Logger::LogError("battle/" + std::string(name) + " can't be used: " + problem);
}

}  // namespace

std::shared_ptr<const SimKit::AssetDatabase> ReadAuthoredAssets() {
    Engine::AssetCatalogue& catalogue = Core::World()->Assets();
    // A repeated call must not register the files a second time.
    if (catalogue.List(typeid(BattleFile)).empty())
        catalogue.AddFiles<BattleFile>("battle", "battle", {".json"}, ReadFile);
    const auto assets = std::make_shared<SimKit::AssetDatabase>();
    Add<TimelinesAsset>(*assets, "timelines");
    Add<AnimationsAsset>(*assets, "animations");
    return assets;
}

}  // namespace Ostrels
