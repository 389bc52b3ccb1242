/*
 * Brings a fresh world to the point where the game's core can take over. Classes are registered,
 * the service addresses written and the asset folders added before the first scene loads, and the
 * core is initialized last.
 */
#include "client/boot/StartGame.h"

#include "client/GameClasses.h"
#include "common/json/JsonNode.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Files.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"
#include "framework/core/build/BundleIdProcessor.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {
namespace {

// For the server "host", RemoteConfigSettings.json gets the class RemoteConfigSettings and the Url
// "host/config".
void WriteAddress(const std::filesystem::path& folder, const char* configuration, const std::string& url) {
    Common::JsonNode text;
    text.Set("class", configuration);
    text.Set("Url", url);
    Engine::TryWriteFile(folder / "configurations" / (std::string(configuration) + ".json"), text.ToText());
}

}  // namespace

void StartGame(Engine::World& world, const GameContent& content) {
    RegisterGameConfigurations(world.Classes());
    RegisterGameComponents(world);
    BundleIdProcessor::SetBundleIdProcessor(world.Assets(), content.Content);
    // Both files are written before their folder is added to the assets, so they are there when it
    // is.
    WriteAddress(content.Own, "RemoteConfigSettings", content.Server + "/config");
    WriteAddress(content.Own, "MyIpSettings", content.Server + "/ip");
    world.Assets().AddFolder(content.Content);
    world.Assets().AddFolder(content.Own);
    RegisterGameClasses();

    // The boot scene holds nothing; the application notes it as the one it started in.
    const Engine::SceneLoad boot = world.Scenes().Load(0);
    while (!boot.IsDone()) world.RunFrame(0);
    Core::StaticInitialize(world);
}

}  // namespace Ostrels
