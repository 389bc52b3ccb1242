// The real game under hands that do anything at any time, with restarts in between: whatever happens, the player must
// have a way on, and the game must not log an error. PLAY_SEED plays a run that failed about the same way again (the
// services answer in their own time), PLAY_SECONDS makes it longer, PLAY_LOG=1 shows the log with it,
// PLAY_RESTARTS=20 restarts the game about every 20 actions instead of every 1000.
#include <array>
#include <map>
#include <random>
#include <set>
#include <sstream>

#include "client/NodeIds.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/shop/ShopModule.h"
#include "engine/ui/Selectable.h"
#include "framework/services/backend/TessikModule.h"
#include "tests/client/GameApplication.h"
#include "tests/client/state/Belongings.h"

namespace Ostrels {
namespace {

using Engine::Key;
using Engine::TouchPhase;

int ReadNumber(const char* variable, int fallback) {
    const char* const text = std::getenv(variable);
    return text ? std::atoi(text) : fallback;
}

class RandomPlayTest : public GameStartTest {
protected:
    struct Button {
        glm::vec2 Pixel;
        std::string Path;
    };

    int Pick(int below) { return static_cast<int>(_random() % static_cast<unsigned>(std::max(below, 1))); }
    void Run(int frames, float seconds = 1 / 60.0f) {
        for (; frames > 0 && !World->Application.IsQuitting(); --frames) {
            World->RunFrame(seconds);
            std::this_thread::sleep_for(std::chrono::microseconds(300));
        }
    }

    /// On another device each time; most players have played before.
    void OpenGame() {
        World.reset();
        World = std::make_unique<Engine::World>();
        _isDown = {};
        World->Preferences.SetInt("TermsAccepted", Pick(4) ? 1 : 0);
        World->Preferences.SetInt("introduction_tutorial", Pick(4) ? 1 : 0);
        if (Pick(4)) {
            const Online::Tokens player = Server.Game()->SignIn("Mira");
            World->ProtectedStore.SetString("user_access_token", player.Access);
            World->ProtectedStore.SetString("user_refresh_token", player.Refresh);
        }
        Start();
    }

    /// Where a tap would do something.
    std::vector<Button> Buttons() {
        std::vector<Button> found;
        const auto visit = [&](const auto& objects, const auto& self) -> void {
            for (Engine::SceneObject* object : objects) {
                if (!object->IsActive()) continue;
                const auto* const button = object->template Get<Engine::Selectable>();
                glm::vec2 pixel;
                const auto isReached = [&] {
                    const Engine::SceneObject* const hit = World->Picking.ObjectAt(pixel);
                    return hit && (hit == object || hit->IsChildOf(*object) || object->IsChildOf(*hit));
                };
                if (button && button->IsInteractable() &&
                    World->Picking.ToScreen(*object, object->PointToWorld({object->LocalRect().Center(), 0}), pixel) &&
                    isReached()) {
                    found.push_back({pixel, object->Path()});
                }
                self(object->Children(), self);
            }
        };
        visit(World->Roots(), visit);
        return found;
    }

    /// Mostly what was tapped least, which leads through the whole game instead of in circles.
    glm::vec2 PickButton(const std::vector<Button>& buttons) {
        const Button* picked = &buttons[static_cast<size_t>(Pick(static_cast<int>(buttons.size())))];
        for (int others = Pick(6); others > 0; --others) {
            const Button& other = buttons[static_cast<size_t>(Pick(static_cast<int>(buttons.size())))];
            if (_taps[other.Path] < _taps[picked->Path]) picked = &other;
        }
        _taps[picked->Path]++;
        Engine::Log::Info("Tap " + picked->Path);
        return picked->Pixel;
    }

    void Touch(int finger, TouchPhase phase, glm::vec2 pixel) {
        _isDown[static_cast<size_t>(finger)] = phase < TouchPhase::Ended;
        World->Input.FeedTouch(finger, phase, pixel);
    }
    void LiftAll() {
        for (int finger = 0; finger < 3; ++finger) {
            if (_isDown[static_cast<size_t>(finger)]) Touch(finger, TouchPhase::Ended, {0, 0});
        }
        World->Input.FeedReleaseAll();
    }
    void Press(Key key) {
        World->Input.FeedKey(key, true);
        Run(Pick(2));
        World->Input.FeedKey(key, false);
    }

    void Act() {
        const glm::vec2 size(World->Screen.Size);
        glm::vec2 place(Pick(static_cast<int>(size.x)), Pick(static_cast<int>(size.y)));
        const int finger = Pick(4) ? 0 : Pick(3);
        const bool isDown = _isDown[static_cast<size_t>(finger)];
        // A yes would end the game. What else happens meanwhile must not make the question stay for ever.
        if (const UINavigation* screens = UINavigation::Instance();
            screens && screens->IsOpen("default", NodeIds::ExitQuestion)) {
            return Pick(4) ? Run(Pick(60)) : Press(Key::Escape);
        }
        switch (Pick(16)) {
            default: {
                const std::vector<Button> buttons = Buttons();
                if (!buttons.empty() && Pick(8)) place = PickButton(buttons);
                if (isDown) Touch(finger, TouchPhase::Ended, place);
                Run(1);
                Touch(finger, TouchPhase::Began, place);
                Run(Pick(2));
                return Touch(finger, TouchPhase::Ended, place);
            }
            case 0:
                return Touch(finger, isDown ? TouchPhase::Cancelled : TouchPhase::Began, place);
            case 1:
            case 2:
                return isDown ? Touch(finger, TouchPhase::Moved, place) : Press(Key::Enter);
            case 3:
                return LiftAll();
            case 4:
                return Press(Key::Escape);
            case 5:
                return Press(static_cast<Key>(Pick(static_cast<int>(Key::Count))));
            case 6:
                return World->Screen.Resize(Pick(3) ? glm::ivec2(1280, 720)
                                                    : glm::ivec2(16 + Pick(2600), 16 + Pick(1600)));
            case 7:
                if (!Pick(_actionsToRestart / 16)) Core::Reset();
                return;
            case 8:
                World->Input.FeedScroll({Pick(5) - 2, Pick(5) - 2});
                return World->Input.FeedText("a<b>\xc3\xa4 7");
        }
    }

    /// Lets go of everything, answers what the loading screen asks, and waits. A pause from the testers' console lasts.
    bool ComesToRest() {
        LiftAll();
        if (PauseManager* const pause = Core::PauseManager()) pause->Resume();
        World->Screen.Resize({1280, 720});
        return RunUntil([this] {
            if (World->Application.IsQuitting()) return true;
            LoadingScreenManager* const loading = Core::LoadingScreen();
            if (const auto* const open = loading ? loading->OpenPopup() : nullptr) {
                const LoadingScreenManager::Popup popup = *open;
                loading->HidePopup();
                if (popup.ConfirmAction) popup.ConfirmAction();
            }
            const UINavigation* const screens = UINavigation::Instance();
            return Core::Initialized() && screens && !Core::LoadingScreen()->IsActive() &&
                   !Core::SceneManager()->IsLoadingScene() && screens->LastHistorySceneObject("default") &&
                   !Buttons().empty();
        });
    }
    std::string Describe() const {
        std::string text = "scene " + World->Scenes().Active()->Name + ", screens";
        const UINavigation* const screens = UINavigation::Instance();
        const auto* const history = screens ? screens->GetHistory("default") : nullptr;
        if (!history) text += " none";
        if (history)
            for (const auto& screen : *history) text += " " + screen->Node().Text + std::to_string(screen->Node().Id);
        if (Core::Modules()) {
            text += "\nloading";
            for (IModule* module : Core::Modules()->LoadingModules()) {
                text += " " + Engine::ReadableTypeName(typeid(*module)) + (module->IsModuleLoading() ? "" : " (done)");
            }
        }
        return text + "\n" + Engine::Inspector(*World).Tree().substr(0, 4000);
    }

    const int _seed = ReadNumber("PLAY_SEED", static_cast<int>(std::random_device()() % 100000));
    const int _actionsToRestart = ReadNumber("PLAY_RESTARTS", 1000);

private:
    std::mt19937 _random{static_cast<unsigned>(_seed)};
    std::array<bool, 3> _isDown{};
    std::map<std::string, int> _taps;
};

bool IsExpected(const std::string& error) {
    // The exchange offers what was there when it opened.
    constexpr const char* exchange =
        "inventory/exchange Code: BadRequest Message: {\"message\":\"You don't have enough";
    return error.find(exchange) != std::string::npos ||
           error.ends_with("not handled") ||                    // an item with which its owner can do nothing
           error.find("generate-item") != std::string::npos ||  // testers may wish for anything on their console
           error.find("Tessik Error") != std::string::npos;     // told to the player, after the refusal itself
}

TEST_F(RandomPlayTest, ThePlayerAlwaysHasAWayOn) {
    std::cout << "PLAY_SEED=" << _seed << std::endl;
    Engine::Log::SetEcho(ReadNumber("PLAY_LOG", 0) != 0);
    OpenGame();
    constexpr int actionsToRest = 200;
    std::set<std::string> seen;
    int done = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(ReadNumber("PLAY_SECONDS", 15));
    while (std::chrono::steady_clock::now() < end) {
        if (World->Application.IsQuitting()) OpenGame();
        Act();
        Run(Pick(Pick(5) ? 4 : 40));
        if (UINavigation* screens = UINavigation::Instance()) {
            std::shared_ptr<UINodeHandler> current;
            if (screens->TryGetCurrentHandler("default", current)) seen.insert(current->Node().Text);
        }
        if (++done % actionsToRest != 0) continue;
        ASSERT_TRUE(ComesToRest()) << "action " << done << ", " << Describe();
    }
    ASSERT_TRUE(ComesToRest()) << "at the end, " << Describe();
    std::cout << done << " actions, screens seen:";
    for (const std::string& screen : seen) std::cout << " " << screen;
    std::cout << std::endl;
    std::set<std::string> errors;
    for (const Engine::LogMessage& message : Log.Messages) {
        if (message.Level < Engine::LogLevel::Error || IsExpected(message.Text)) continue;
        errors.insert(message.Text + " (" + message.Context + ")");
    }
    for (const std::string& error : errors) ADD_FAILURE() << error;
}

// --- Under services that lie, delay, reorder and drop answers ---

class RandomDeedsTest : public RandomPlayTest {
protected:
    static constexpr const char* Questions[] = {
        "GET /api/inventory",  "GET /api/user",     "GET /api/training-center", "GET /api/team",
        "GET /api/battlepass", "GET /api/missions", "GET /api/gacha",           "POST /api/shop/by-ids"};
    static constexpr const char* Deeds[] = {"POST /api/shop/buy",
                                            "POST /api/gacha",
                                            "POST /api/gacha/use-milestone",
                                            "POST /api/missions/claim",
                                            "POST /api/missions/claim/all",
                                            "POST /api/battlepass/claim",
                                            "POST /api/battlepass/unlock",
                                            "PUT /api/user",
                                            "PUT /api/training-center/preset",
                                            "POST /api/training-center/preset",
                                            "POST /api/training-center/unlock/skill",
                                            "POST /api/team",
                                            "PUT /api/team",
                                            "POST /api/inventory/burn",
                                            "POST /api/inventory/burn-all",
                                            "POST /api/inventory/exchange"};

    void SwitchSomeFault() {
        const Online::Fault faults[] = {{.Status = 503},
                                        {.Status = 400},
                                        {.Connection = Online::Fault::Cut::BeforeAnswer},
                                        {.Connection = Online::Fault::Cut::InsideBody},
                                        {.BrokenBody = true},
                                        {.Rewrite = [](const std::string&) { return "<html>Please sign in</html>"; }},
                                        {.DelayMs = Pick(1000)},
                                        {.LateMs = Pick(1000)},
                                        {.LateMs = Pick(1000)}};
        Online::Fault fault = faults[Pick(std::size(faults))];
        fault.Times = 1 + Pick(3);
        Server.Faults().Set(Pick(2) ? Questions[Pick(std::size(Questions))] : Deeds[Pick(std::size(Deeds))], fault);
    }
    void TapSomething() {
        std::vector<Button> buttons = Buttons();
        std::erase_if(buttons, [](const Button& button) {  // what leads out of the menu
            return std::ranges::any_of(std::array{"battle", "logout", "bot_rooms", "delete"},
                                       [&](const char* name) { return button.Path.find(name) != std::string::npos; });
        });
        if (buttons.empty() || !Pick(20)) return Press(Key::Escape);
        const glm::vec2 place = PickButton(buttons);
        Touch(0, TouchPhase::Began, place);
        Run(1);
        Touch(0, TouchPhase::Ended, place);
        if (!Pick(6)) World->Input.FeedText("Bo" + std::to_string(Pick(100)));
    }
    /// Everything has been answered and is loaded.
    bool IsSettled() {
        const User& user = *GameCore::User();
        const DataInitializer* const parts[] = {&user,
                                                &user.Info(),
                                                &user.Items(),
                                                &user.TrainingCenter(),
                                                &user.Teams(),
                                                &user.Missions(),
                                                &user.BattlePasses(),
                                                GameCore::Gachas(),
                                                GameCore::Shops()};
        return !Core::GetModule<TessikHttpRequestsModule>()->IsBusy() &&
               std::ranges::all_of(parts, &DataInitializer::Initialized);
    }
    bool Settles() {
        for (int times = 0; times < 3; ++times, Run(5)) {
            if (!ComesToRest() || !RunUntil([this] { return IsSettled(); })) return false;
        }
        return IsSettled();
    }
    /// What the game shows of the player's state.
    static std::set<std::string> Shown() {
        std::string text = TellBelongings();
        for (const GachaPtr& gacha : GameCore::Gachas()->Gachas()) {
            for (const GachaMilestone& track : gacha->Milestones) {
                text += track.Id + " " + std::to_string(track.Count);
                for (const auto& step : track.Milestones)
                    text += step.Claimed ? " had" : step.CanBeClaimed ? " open" : " -";
                text += "\n";
            }
        }
        for (const ShopPackagePtr& offer : GameCore::Shops()->CurrentShop()->ShopPackages) {
            text += "offer " + offer->Id + (offer->IsLimitReached() ? " taken\n" : "\n");
        }
        std::set<std::string> lines;
        std::istringstream stream(text);
        for (std::string line; std::getline(stream, line);) lines.insert(line);
        return lines;
    }
};

TEST_F(RandomDeedsTest, WhatIsShownIsWhatAFreshLoadShows) {
    std::cout << "PLAY_SEED=" << _seed << std::endl;
    Engine::Log::SetEcho(ReadNumber("PLAY_LOG", 0) != 0);
    // Time passes faster here than for the services: who gives up early cannot know what they still do.
    Server.Store().Run("INSERT OR REPLACE INTO layers VALUES ('patient', ?)",
                       {R"({"Tags": ["Default"], "Weight": 1, "HTTPRequest": {"TimeoutInSeconds": 900}})"});
    ASSERT_TRUE(StartsInMenu());
    const JsonNode rich = MakeObject({{"Kind", "rich"}});
    const auto filled = Core::HttpRequests()->PostAsync(Server.Url() + "/dev/accounts/Ada", rich, {}, false, 1);
    ASSERT_TRUE(RunUntil([&] { return filled->Task.IsDone(); }));
    Server.Store().Run("UPDATE missions SET count = 99");
    GameCore::User()->LoadAnew();
    ASSERT_TRUE(Settles());
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(ReadNumber("PLAY_SECONDS", 15));
    while (std::chrono::steady_clock::now() < end) {
        for (int done = 0; done < 50; ++done) {
            if (!Pick(3)) SwitchSomeFault();
            if (!Pick(40)) GameCore::User()->LoadAnew();
            TapSomething();
            Run(Pick(Pick(3) ? 10 : 60), 0.03f);
        }
        Server.Faults().ClearAll();
        ASSERT_TRUE(Settles()) << Describe();
        int answered = 0;
        const auto deeds =
            TessikModule::Instance()->OnDeedAnswered.Subscribe([&](const ResponseHandle&, auto) { ++answered; });
        std::set<std::string> shown, loaded;
        // A last tap may still lead to a deed, such as that of a screen which closes.
        for (int before = -1; before != answered;) {
            before = answered;
            shown = Shown();
            GameCore::User()->LoadAnew();
            ASSERT_TRUE(Settles()) << Describe();
            loaded = Shown();
        }
        for (const std::string& line : shown) EXPECT_TRUE(loaded.contains(line)) << "shown: " << line;
        for (const std::string& line : loaded) EXPECT_TRUE(shown.contains(line)) << "true: " << line;
    }
}

}  // namespace
}  // namespace Ostrels
