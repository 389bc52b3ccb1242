/*
 * Plays short timelines written as JSON and checks in which tick their events come and when they
 * end. Player reads the text into an asset, builds a frame around it and starts the timeline; Play
 * then ticks the frame and turns what happened into text. The tests cover speed, loops, waiters
 * and the reasons for which a document is refused. One tick stands for 100 milliseconds, so times
 * in the JSON can be turned into ticks by hand.
 */
#include <gtest/gtest.h>

#include "common/json/JsonNode.h"
#include "simulation/rules/setup/BattleContext.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/rules/timelines/TimelineUtils.h"
#include "simulation/rules/timelines/TimelinesAsset.h"
#include "tests/simulation/LogCapture.h"

namespace Ostrels {
namespace {

// Plays one timeline "t" at ten ticks a second, alone in a frame.
struct Player {
    // Declared before the frame that is built on it, so the frame is destroyed first.
    std::unique_ptr<BattleContext> Context;
    std::unique_ptr<SimFrame> F;
    EntityRef TimelineRef;

    explicit Player(std::string_view timeline, int loops = -1, FP speed = 1) {
        const auto asset = std::make_shared<TimelinesAsset>();
        Common::JsonNode data;
        EXPECT_TRUE(Common::JsonNode::TryParse(timeline, data));
        Common::JsonNode document;
        // The name is added here so that the tests' texts can leave it out.
        data.Add("name", "t");
        document.Add("timelines", {}).Append(data);
        std::string problem;
        EXPECT_TRUE(asset->TryRead(document, problem)) << problem;
        const auto assets = std::make_shared<SimKit::AssetDatabase>();
        assets->Add(asset);
        RuntimeConfig config;
        config.BattleSetup = std::make_shared<BattleSetup>();
        config.TimelineSpeed = speed;
        Context = std::make_unique<BattleContext>(config, 0, assets, nullptr);
        Context->DeltaTime = FP::FromRatio(1, 10);
        F = std::make_unique<SimFrame>(*Context);
        // Only the system at index 7 stays on, so nothing else changes the frame while the
        // timeline plays.
        for (int system = 0; system < 14; ++system) F->SetSystemEnabled(system, system == 7);
        TimelineUtils::InitParams params;
        params.Name = "t";
        // A negative count gives no loop information at all, which is a different case from being
        // told zero.
        if (loops >= 0) {
            params.LoopsInfo = F->AllocateDict<FixedString64, uint8_t>();
            F->Resolve(params.LoopsInfo).Set("again", static_cast<uint8_t>(loops));
        }
        TimelineRef = TimelineUtils::AddTimeline(*F, params);
    }

    // "name@tick" of each event, and when the timeline ended.
    std::string Play(std::map<int, const char*> calls = {}) {
        std::string told;
        // The limit of 200 ticks is 20 seconds, far more than these timelines need, and keeps one
        // that stands still from hanging the test.
        for (int tick = 1; tick <= 200; ++tick) {
            if (calls.contains(tick))
                F->Resolve(F->Get<TimelineAnimator>(TimelineRef)->CalledEvents).Add(FixedString64(calls[tick]));
            // Counted after the calls from outside were added, so the text names only events that
            // the timeline itself called in this tick.
            const int before = Events();
            F->BeginTick(tick);
            F->RunSystems();
            // Must come before the events are read, because they live in the timeline's own
            // component. Events called in the tick that ends the timeline are therefore not told.
            if (!F->Exists(TimelineRef)) return told + "end@" + std::to_string(tick);
            for (int i = before; i < Events(); ++i)
                told += F->Resolve(F->Get<TimelineAnimator>(TimelineRef)->CalledEvents)[i].ToString() + "@" +
                        std::to_string(tick) + " ";
        }
        return told + "never ends";
    }
    int Events() const { return F->Resolve(F->Get<TimelineAnimator>(TimelineRef)->CalledEvents).Count(); }
};

TEST(TimelineTests, PlayByTheClock) {
    // Tick 5 covers 400 to 500 milliseconds and so calls b at 450; the end shows one tick after
    // the tenth. At double speed a tick covers 200, which puts b into tick 3 and the end into tick
    // 6.
    const char* const events = R"({"length":1000,"events":[{"name":"a","time":0},{"name":"b","time":450}]})";
    EXPECT_EQ(Player(events).Play(), "a@1 b@5 end@11");
    EXPECT_EQ(Player(events, -1, 2).Play(), "a@1 b@3 end@6");
    EXPECT_EQ(Player(events, -1, 0).Play(), "never ends");
    EXPECT_EQ(Player(R"({"length":0})").Play(), "end@1");
}

TEST(TimelineTests, RepeatALoopAsOftenAsToldAndAtLeastOnce) {
    const char* const loop = R"({"length":700,"events":[{"name":"x","time":250}],
                                 "loops":[{"id":"again","start":200,"end":400}]})";
    const auto countHits = [&](int loops) {
        const std::string told = Player(loop, loops).Play();
        // Counting the letter works because neither "end@" nor "never ends" contains an x.
        return std::count(told.begin(), told.end(), 'x');
    };
    const std::pair<int, int> cases[] = {{-1, 1}, {0, 1}, {1, 1}, {2, 2}, {3, 3}};
    for (const auto& [loops, hits] : cases) EXPECT_EQ(countHits(loops), hits) << loops;
}

TEST(TimelineTests, WaitForACallOrTheTimeOut) {
    const char* const waiter = R"({"length":500,"frameRate":10,"waiters":[{"name":"go","time":300,"timeOut":1000}]})";
    EXPECT_EQ(Player(waiter).Play(), "end@19");
    // Only the waiter's own name releases it: "stop" at tick 6 changes nothing, while "go" at tick
    // 8 brings the end to tick 11 instead of 19.
    EXPECT_EQ(Player(waiter).Play({{6, "stop"}, {8, "go"}}), "end@11");
}

TEST(TimelineTests, AreRefusedWithTheReason) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({})", "there is no list \"timelines\""},
        {R"({"timelines":[{"name":"a"},{"name":"a"}]})", "\"a\": the name occurs twice"},
        {R"({"timelines":[{"name":"a","frameRate":0}]})", "\"a\": \"frameRate\" must be 1 to 65536"},
        {R"({"timelines":[{"name":"a","length":-1}]})", "\"a\": \"length\" must be 0 to 3600000 milliseconds"},
        {R"({"timelines":[{"name":"a","loops":[{"start":5,"end":5}]}]})", "\"a\": a loop ends before it starts"},
    };
    for (const auto& [text, expected] : cases) {
        Common::JsonNode data;
        // The text itself must parse, so that the refusal below comes from the asset and not from
        // broken JSON.
        ASSERT_TRUE(Common::JsonNode::TryParse(text, data));
        TimelinesAsset asset;
        std::string problem;
        EXPECT_FALSE(asset.TryRead(data, problem));
        EXPECT_EQ(problem, expected);
        // A refused document leaves nothing behind, not even the entries before the bad one, such
        // as the first "a" when the name occurs twice.
        EXPECT_TRUE(asset.Timelines().empty());
    }
}

}  // namespace
}  // namespace Ostrels
