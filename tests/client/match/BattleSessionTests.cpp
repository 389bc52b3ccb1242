#include "apps/matches/HeadlessPlayer.h"
#include "client/match/realtime/RealtimeModule.h"
#include "client/match/session/BattleAssetsUtils.h"
#include "client/match/session/BattleSimulation.h"
#include "client/match/session/IBattleSimulationController.h"
#include "client/state/user/UserInfo.h"
#include "framework/core/objects/MonoObjects.h"
#include "services/match/Descriptor.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/rules/turns/Commands.h"
#include "tests/client/state/PlayerApplication.h"

namespace Ostrels {
namespace {

/// Stands in for the screens: the scene is ready as soon as it is asked for.
class TestController : public IBattleSimulationController {
public:
    static inline std::string States;
    static inline std::shared_ptr<const SimulationSessionConfig> Config;

    void OnCreate(BattleSimulation&) override {}
    void OnDispose() override {}
    void SetForceReloadSceneOnStart(bool) override {}
    void OnBattleRequested() override { _isReady = true; }
    bool CanStart() override { return _isReady; }
    void Update(float) override {}
    std::vector<ModuleType> GetDependencies() override { return {}; }
    void OnDependenciesReady() override {}
    void OnStateChange(BattleSimulation::State state) override {
        States += std::to_string(static_cast<int>(state));
        if (state == BattleSimulation::State::LoadingBattleAssets) OnBattleRequested();
        if (state == BattleSimulation::State::Exit) _isReady = false;
    }
    std::shared_ptr<const SimulationSessionConfig> GetSessionConfig() override { return Config; }

private:
    bool _isReady = false;
};

struct View : IContextObject, ISimulationViewUpdate {
    View(std::string& calls, char name, int priority, std::string runner = BattleSimulation::RUNNER_ID)
        : Calls(calls), Name(name), Priority(priority), Runner(std::move(runner)) {
        Core::MonoObjects()->AddObject(*this);
    }
    ~View() override {
        if (Core::MonoObjects()) Core::MonoObjects()->RemoveObject(*this);
    }
    std::string SimulationRunnerId() override { return Runner; }
    void OnSimulationUpdateView(SimFrame& frame, float) override {
        Calls += Name;
        WasVerified = frame.IsVerified();
        if (OnCall) OnCall();
    }
    int32_t GetSimulationUpdatePriority() override { return Priority; }

    std::string& Calls;
    const char Name;
    const int Priority;
    const std::string Runner;
    bool WasVerified = false;
    std::function<void()> OnCall;
};

class BattleSessionTest : public PlayerTest {
protected:
    void RegisterMore() override {
        PlayerTest::RegisterMore();
        TestController::States.clear();
        TestController::Config = std::make_shared<SimulationSessionConfig>();
        ReflectionHelpers::Register<TestController, IBattleSimulationController>();
        ReflectionHelpers::Register<RealtimeModule, IModule>();
        ReflectionHelpers::Register<SimulationModule, IModule>();
        ReflectionHelpers::Register<BattleSimulation, IModule>();
    }
    std::shared_ptr<BattleSetup> MakeSetup(bool isPlaying) {
        auto setup = std::make_shared<BattleSetup>();
        setup->MatchType = "default";
        setup->PopulateWithRandomPlayers(*GameCore::GameData()->Data(),
                                         {{"me", "Me", !isPlaying}, {"bot", "Bot", true}});
        return setup;
    }
    BattleSimulation& Battle() { return *GameCore::BattleSimulation(); }
    int Tick() {
        SimFrame* frame = nullptr;
        return Battle().TryGetFrame(frame, true) ? frame->Number() : 0;
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) World->RunFrame(0.02f);
    }
};

TEST_F(BattleSessionTest, ALocalBattleRunsFromItsStartToTheWayBack) {
    Start();
    ASSERT_TRUE(RunUntilStarted());
    std::string told;
    Battle().OnGameStartEvent.Add([&] { told += "start;"; });
    Battle().OnGameEnd.Add([&](const EventOnGameEnd& end) {
        SimFrame* frame = nullptr;
        told += end.Surrender && Battle().TryGetFrame(frame, true) ? "end;" : "?;";
    });
    Battle().OnBattleExit.Add([&] { told += "exit;"; });
    Battle().Exit();
    Battle().StartBattle(BattleSimulation::BattleMode::Local, true, nullptr, "me");
    EXPECT_EQ(Log.Count("Can't start Battle, setup is null"), 1u);
    EXPECT_EQ(told, "");

    Battle().StartBattle(BattleSimulation::BattleMode::Local, true, MakeSetup(true), "me");
    EXPECT_EQ(TestController::States, "1") << "the start itself tells nothing";
    Frames(100);
    EXPECT_EQ(TestController::States, "123");
    EXPECT_EQ(told, "start;");
    SimKit::Runner* runner = nullptr;
    ASSERT_TRUE(Battle().TryGetRunner(runner));
    EXPECT_EQ(runner->Game->LocalPlayers(), std::vector<int>{0});

    // A second one takes the place of the first.
    Battle().StartBattle(BattleSimulation::BattleMode::Local, true, MakeSetup(true), "me");
    EXPECT_EQ(Tick(), 0);
    Frames(600);
    EXPECT_GT(Tick(), 500);
    told.clear();

    ASSERT_TRUE(Battle().TryGetRunner(runner));
    runner->Game->SendCommand(0, std::make_unique<SurrenderCommand>());
    const auto isOver = [&] { return Battle().CurrentState() == BattleSimulation::State::End; };
    ASSERT_TRUE(WaitUntil(isOver, [this] { World->RunFrame(0.02f); }));
    EXPECT_EQ(told, "end;");
    EXPECT_FALSE(Battle().TryGetRunner(runner)) << "it is gone when the frame is over";
    EXPECT_NE(Battle().Setup(), nullptr);
    Battle().Exit();
    Battle().Exit();
    EXPECT_EQ(told, "end;exit;");
    EXPECT_EQ(Battle().Setup(), nullptr);
    EXPECT_EQ(Battle().CurrentState(), BattleSimulation::State::Idle);
}

TEST_F(BattleSessionTest, AStartThatFailsSaysSoAndSoDoesAMatchWithoutItsRoom) {
    Start();
    ASSERT_TRUE(RunUntilStarted());
    std::vector<std::string> failures;
    // Whoever hears of it may leave the battle at once.
    Battle().OnFailStartGame.Add([&](const std::string& message) { failures.push_back(message); });
    Battle().StartBattle(BattleSimulation::BattleMode::Online, false, MakeSetup(true), "me");
    EXPECT_EQ(failures.size(), 1u);
    EXPECT_EQ(Battle().CurrentState(), BattleSimulation::State::OnInitializationError);
    TestController::Config = nullptr;
    Battle().StartBattle(BattleSimulation::BattleMode::Local, false, MakeSetup(true), "me");
    EXPECT_EQ(failures.size(), 2u);
    SimKit::Runner* runner = nullptr;
    EXPECT_FALSE(Battle().TryGetRunner(runner));
}

TEST_F(BattleSessionTest, ViewsFollowTheirMatchInTheOrderOfPriority) {
    Start();
    ASSERT_TRUE(RunUntilStarted());
    std::string calls;
    View low(calls, 'l', 0), high(calls, 'h', 1000), other(calls, 'o', 0, "Other");
    // One that is only watched begins, too.
    Battle().StartBattle(BattleSimulation::BattleMode::Local, true, MakeSetup(false), "me");
    Frames(3);
    calls.clear();
    World->RunFrame(0.02f);
    EXPECT_EQ(calls, "hl");
    EXPECT_TRUE(low.WasVerified);

    Core::MonoObjects()->DisableObject(low);
    World->RunFrame(0.02f);
    EXPECT_EQ(calls, "hlh");
    Core::MonoObjects()->EnableObject(low);
    SimKit::Runner* runner = nullptr;
    ASSERT_TRUE(Battle().TryGetRunner(runner));
    runner->Game->Paused = true;
    Frames(2);
    EXPECT_EQ(calls, "hlh");
    runner->Game->Paused = false;

    // A view may fail, let others go and end the match while it is called.
    auto gone = std::make_unique<View>(calls, 'g', 5);
    Frames(1);
    calls.clear();
    high.OnCall = [&] {
        gone.reset();
        throw std::runtime_error("a view failed");
    };
    World->RunFrame(0.02f);
    EXPECT_EQ(calls, "hl");
    EXPECT_EQ(Log.Count("a view failed"), 1u);
    high.OnCall = [&] { Battle().Exit(); };
    calls.clear();
    World->RunFrame(0.02f);
    World->RunFrame(0.02f);
    EXPECT_EQ(calls.front(), 'h');
    EXPECT_FALSE(Battle().TryGetRunner(runner));

    Battle().StartBattle(BattleSimulation::BattleMode::Local, true, MakeSetup(false), "me");
    high.OnCall = nullptr;
    const auto isFighting = [&] {
        SimFrame* frame = nullptr;
        const BattleState* state = Battle().TryGetFrame(frame, true) ? frame->GetSingleton<BattleState>() : nullptr;
        return state && state->Turn > 0;
    };
    EXPECT_TRUE(WaitUntil(isFighting, [this] { World->RunFrame(0.02f); })) << "bots play on their own";
}

TEST_F(BattleSessionTest, AnOnlineBattleIsPlayedInItsRoomAndSurvivesALostLine) {
    Start();
    ASSERT_TRUE(RunUntilStarted() && SignIn("Ada"));
    const std::string ada = GameCore::User()->Info().Id();
    const std::string token = SignUp("Ben").AccessToken;
    const std::string ben = Server.Matches().FindUser(token);
    auto setup = std::make_shared<BattleSetup>();
    setup->RoomId = "r1";
    setup->MatchType = "quickplay";
    setup->PopulateWithRandomPlayers(*GameCore::GameData()->Data(), {{ada, "Ada"}, {ben, "Ben"}});
    Server.Matches().Add({"r1", Online::DescribeMatch(*setup), {ada, ben}});
    setup->Stages.clear();  // only the server knows them

    RealtimeModule& realtime = *GameCore::Realtime();
    realtime.Connect(ada, "dev", "1");
    ASSERT_TRUE(RunUntil([&] { return realtime.IsConnected(); })) << realtime.ErrorMessage();
    realtime.JoinOrCreateRoom({.RoomName = "r1", .EmptyRoomTtl = 60'000});
    EXPECT_FALSE(realtime.IsConnected()) << "it is joining";
    ASSERT_TRUE(RunUntil([&] { return realtime.IsConnected(); }));
    ASSERT_TRUE(realtime.InRoom());

    BattleContent content;
    std::string problem;
    ASSERT_TRUE(content.TryLoad(CONTENT_DIR "/gamedata.json", problem)) << problem;
    RealtimeSettings settings;
    settings.Server = "127.0.0.1";
    settings.Port = Server.Rooms()->Port();
    settings.Certificate = Server.Rooms()->PublicCertificate();
    settings.UserId = ben;
    settings.Token = token;
    HeadlessPlayer opponent(content, settings, "r1");
    // In real time, as the server runs.
    const auto playUntil = [&](auto&& condition) {
        return WaitUntil(condition, [&] {
            World->RunFrame(1.0f / 60);
            opponent.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(15));
        });
    };

    Battle().StartBattle(BattleSimulation::BattleMode::Online, false, setup, ada);
    EXPECT_EQ(Tick(), 0) << "the server has not opened the match yet";
    const auto isOnBattle = [&] { return Battle().CurrentState() == BattleSimulation::State::OnBattle; };
    ASSERT_TRUE(playUntil([&] { return isOnBattle() && Tick() > 30; }));
    SimFrame* frame = nullptr;
    ASSERT_TRUE(Battle().TryGetFrame(frame, true));
    EXPECT_FALSE(frame->Config().BattleSetup->Stages.empty());

    const int before = Tick();
    Battle().OnDisconnect();
    EXPECT_EQ(Battle().CurrentState(), BattleSimulation::State::Paused);
    EXPECT_EQ(Tick(), 0);
    Battle().StartBattle(BattleSimulation::BattleMode::Online, false, setup, ada);
    ASSERT_TRUE(playUntil([&] { return isOnBattle() && Tick() > before; }));

    int winner = -1;
    Battle().OnGameEnd.Add([&](const EventOnGameEnd& end) { winner = end.WinnerTeam; });
    opponent.SurrenderSoon();
    ASSERT_TRUE(playUntil([&] { return Battle().CurrentState() == BattleSimulation::State::End; }));
    EXPECT_EQ(winner, 0);
    EXPECT_FALSE(Server.Matches().Find("r1")) << "the services know the result";
}

}  // namespace
}  // namespace Ostrels
