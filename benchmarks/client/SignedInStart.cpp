// How long a player with many things waits from the start of the game to the menu, and what reading them costs.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "client/GameCore.h"
#include "client/api/services/AccountServices.h"
#include "client/boot/StartGame.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "services/DevServer.h"

namespace Ostrels {
namespace {

// Both the quantity asked of the server and the least number of items that must be found
// afterwards.
constexpr int32_t Entries = 5000;

/// The game on a device of its own, with the services beside it.
class Device {
public:
    Device() : _server(ServerOptions()) {
        // mkdtemp replaces the six X in place with characters that make the name unique, and
        // creates the folder; it therefore needs a string that can be written to.
        std::string name = (std::filesystem::temp_directory_path() / "device-XXXXXX").string();
        _folder = mkdtemp(name.data());
        Engine::Log::SetEcho(false);
        const Online::Tokens tokens = _server.Game()->SignIn("Collector");
        _tokens = {tokens.Access, tokens.Refresh};
    }
    ~Device() {
        // Members would be destroyed only after this body, so the game is ended by hand before its
        // folder goes.
        _world.reset();
        std::filesystem::remove_all(_folder);
    }

    /// From nothing to a player who can play.
    void Start() {
        // Ends the old game before the new one is built; with the assignment alone, both would
        // exist for a moment.
        _world.reset();
        _world = std::make_unique<Engine::World>();
        _world->Preferences.SetInt("TermsAccepted", 1);
        _world->ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, _tokens.AccessToken);
        _world->ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, _tokens.RefreshToken);
        Engine::InstallUserInterface(*_world);
        ReflectionHelpers::Clear();
        StartGame(*_world, {.Content = CONTENT_DIR, .Own = _folder, .Server = _server.Url()});
        RunUntil([] { return GameCore::OnlineSession()->IsUserLogged() && !GameCore::User()->IsModuleLoading(); });
        // Keeps the tokens as they are after this start, for the next one to put into its new
        // World.
        _tokens = LoginTokens::Read();
    }
    template <class Condition>
    void RunUntil(Condition&& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) throw std::runtime_error("The game does not start");
            _world->RunFrame(1 / 60.0f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

private:
    static Online::DevServerOptions ServerOptions() {
        Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        return options;
    }

    Online::DevServer _server;
    std::filesystem::path _folder;
    LoginTokens _tokens;
    std::unique_ptr<Engine::World> _world;
};

// One device for both benchmarks, filled on the first call. Whichever benchmark runs first pays
// for that, outside its timed loop.
Device& Collector() {
    static Device device;
    static const bool isFilled = [] {
        device.Start();
        const auto gift = TessikModule::Instance()->PostAsync<ResponseHandle>(
            "/dev/generate-item", MakeObject({{"key", "red_ribbon"}, {"qty", Entries}}), false, 0);
        // The request is answered while frames run, so they have to go on until its task is done.
        device.RunUntil([&] { return gift->Task.IsDone(); });
        return true;
    }();
    (void)isFilled;
    return device;
}

void SignedInStart(benchmark::State& state) {
    Device& device = Collector();
    for (auto _ : state) device.Start();
    const size_t count = GameCore::User()->Items().List().size();
    // Every start builds a new World, so the items counted here were loaded again by the last
    // start.
    if (count < Entries) state.SkipWithError("the player's things are missing");
    state.counters["entries"] = static_cast<double>(count);
}
BENCHMARK(SignedInStart)->Unit(benchmark::kMillisecond)->UseRealTime();

/// What of it holds up the frame in which the inventory arrives.
void ReadInventory(benchmark::State& state) {
    // The gift came after the device's first start, so another start is needed for the player's
    // list to contain it.
    Collector().Start();
    JsonNode answer;
    // A reference into the answer: what is appended here lands under "inventory", where
    // ReadAnswerList looks for it.
    JsonNode& list = answer.Add("inventory", JsonNode(JsonNode::Kind::Array));
    for (const UserItemPtr& item : GameCore::User()->Items().List()) list.Append(item->Serialize());
    for (auto _ : state) {
        std::vector<UserItemPtr> items = ReadAnswerList<UserItemPtr>(answer, "inventory");
        GameCore::User()->Items().SetItems(items);
    }
}
// Measured in processor time, as nothing in the loop sleeps; the start above sleeps between frames
// and needs real time.
BENCHMARK(ReadInventory)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Ostrels
