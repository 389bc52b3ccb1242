/*
 * Checks that a Session computes a match the same way however its inputs arrive. MakeScript draws
 * one fixed set of inputs, PlainMatch plays it without interruption and keeps checksums and
 * events, and other tests compare their own way through the match with these: a restore in the
 * middle, late inputs with rollbacks, or a replay of another session's inputs. The rest checks
 * that the scratch frame is separate, that damaged snapshots are refused and that Runners pass
 * elapsed time on.
 */
#include <gtest/gtest.h>

#include <random>

#include "simulation/kit/Runners.h"
#include "tests/simulation/kit/ToyMatch.h"

using namespace Toy;

namespace {

constexpr int MatchTicks = 10000;

// What both players do, drawn from a seed of the test's own.
std::map<int, std::map<int, PlayerTickInput>> MakeScript() {
    // The seed is fixed because the tests build the script anew and compare with PlainMatch, so
    // each call has to give the same one. One chance in 20 for two players over 10000 ticks leaves
    // about 1000 inputs.
    std::mt19937 random(7);
    std::map<int, std::map<int, PlayerTickInput>> script;
    for (int tick = 1; tick <= MatchTicks; ++tick) {
        for (int player = 0; player < 2; ++player) {
            if (random() % 20 != 0) continue;
            PlayerTickInput& input = script[tick][player];
            input.Choice.Param1 = static_cast<uint8_t>(random() % 4);
            if (random() % 10 == 0) {
                auto shout = std::make_shared<Shout>();
                shout->Loudness = static_cast<int>(random() % 100);
                input.Sent = shout;
            }
            if (random() % 50 == 0) input.Data = std::make_shared<std::vector<uint8_t>>(random() % 30);
        }
    }
    return script;
}

struct Played {
    // One entry per tick from tick 1 on, so tick 3000 is at index 2999.
    std::vector<uint64_t> Checksums;
    std::vector<std::tuple<int, int, int>> Events;  // tick, id, number
};

void Record(Session& session, Played& played) {
    played.Checksums.push_back(session.VerifiedFrame().CalculateChecksum());
}

// The caller has to keep the subscription and let played outlive it, as the callback writes into
// played.
Subscription RecordEvents(Session& session, Played& played) {
    return session.Notify->EventRaised.Subscribe(
        [&](Event& event) { played.Events.emplace_back(event.Tick, event.Id, event.GetHashCode()); });
}

// Played on the first call and kept for later ones. The inputs are added before the first tick, so
// none of them comes late.
const Played& PlainMatch() {
    static const Played result = [] {
        const auto script = MakeScript();
        Played played;
        Session session(MakeContext(5), {});
        const Subscription events = RecordEvents(session, played);
        for (const auto& [tick, inputs] : script)
            for (const auto& [player, input] : inputs) EXPECT_TRUE(session.AddInput(player, tick, input));
        for (int tick = 1; tick <= MatchTicks; ++tick) {
            session.AdvanceTicks(1);
            Record(session, played);
        }
        return played;
    }();
    return result;
}

TEST(Session, IsTheSameEachTimeAndAfterARestoreInTheMiddle) {
    const auto script = MakeScript();
    auto session = std::make_unique<Session>(MakeContext(5), SessionSettings{});
    for (const auto& [tick, inputs] : script)
        for (const auto& [player, input] : inputs) session->AddInput(player, tick, input);
    Played played;
    for (int tick = 1; tick <= MatchTicks; ++tick) {
        session->AdvanceTicks(1);
        Record(*session, played);
        if (tick == MatchTicks / 2) {
            const std::vector<uint8_t> snapshot = session->TakeSnapshot();
            // Seed 99 instead of 5 shows that the snapshot decides how the match goes on. Inputs
            // up to tick 5000 have already had their effect, so upper_bound hands over those from
            // 5001 on.
            auto other = std::make_unique<Session>(MakeContext(99), SessionSettings{});
            ASSERT_TRUE(other->Restore(snapshot));
            for (auto next = script.upper_bound(tick); next != script.end(); ++next)
                for (const auto& [player, input] : next->second) other->AddInput(player, next->first, input);
            session = std::move(other);
        }
    }
    EXPECT_EQ(played.Checksums, PlainMatch().Checksums);
}

TEST(Session, LateInputsRollPredictionsBackAndTellEachEventOnce) {
    const auto script = MakeScript();
    SessionSettings settings;
    settings.PredictionWindow = 8;
    settings.Role = SessionRole::Follower;
    Session session(MakeContext(5), settings);
    Played played;
    const Subscription events = RecordEvents(session, played);
    std::mt19937 random(11);

    int mispredicted = 0;
    std::map<int, uint64_t> predicted;
    int confirmed = 0;
    for (int due = 1; confirmed < MatchTicks; ++due) {
        // Inputs arrive up to 6 ticks late, in pieces; the newest frame is predicted without them.
        const int arrived = std::min(MatchTicks, std::max(confirmed, due - static_cast<int>(random() % 7)));
        // With confirmed at 10 and due at 14, a draw of 1 makes ticks 11 to 13 arrive. A draw of 6
        // gives 8, which max lifts to 10, so nothing arrives.
        for (int tick = confirmed + 1; tick <= arrived; ++tick) {
            if (const auto inputs = script.find(tick); inputs != script.end()) {
                for (const auto& [player, input] : inputs->second) ASSERT_TRUE(session.AddInput(player, tick, input));
            }
            // Confirming a single tick and advancing by 0, which verifies it without predicting
            // further, lets Record see each verified frame.
            session.ConfirmTicks(tick);
            session.AdvanceTicks(0);
            Record(session, played);
            if (predicted.contains(tick) && predicted[tick] != played.Checksums.back()) ++mispredicted;
        }
        confirmed = arrived;
        session.AdvanceTicks(1);
        // Kept until the tick is verified, when a different checksum shows that the prediction was
        // wrong.
        predicted[session.PredictedFrame().Number()] = session.PredictedFrame().CalculateChecksum();
        ASSERT_LE(session.PredictedFrame().Number(), session.VerifiedFrame().Number() + 8);
    }
    EXPECT_EQ(played.Checksums, PlainMatch().Checksums);
    EXPECT_GT(mispredicted, 100) << "the inputs came too early to test anything";

    // A wrong prediction may have told of something that never was, but nothing real is missing or told twice.
    std::multiset<std::tuple<int, int, int>> told(played.Events.begin(), played.Events.end());
    // Several walkers can die in one tick and give equal entries, so told is a multiset, and
    // erasing by iterator takes out just one of them.
    for (const auto& event : PlainMatch().Events) {
        const auto found = told.find(event);
        ASSERT_NE(found, told.end()) << "tick " << std::get<0>(event) << " id " << std::get<1>(event);
        told.erase(found);
    }
    for (const auto& event : told) EXPECT_EQ(std::get<1>(event), WalkerDied::ID) << "a synced event was predicted";
}

TEST(Session, ALatecomerReplaysTheInputs) {
    const auto script = MakeScript();
    Session first(MakeContext(5), {});
    for (const auto& [tick, inputs] : script)
        for (const auto& [player, input] : inputs) first.AddInput(player, tick, input);
    first.AdvanceTicks(3000);
    // SerializeInputs works in both directions: a default BitStream collects what the first
    // session writes, and one built over those bytes makes the second session read them.
    BitStream written;
    first.SerializeInputs(written);

    SessionSettings settings;
    settings.Role = SessionRole::Follower;
    Session second(MakeContext(5), settings);
    BitStream read(written.Written());
    second.SerializeInputs(read);
    ASSERT_FALSE(read.Failed());
    second.ConfirmTicks(3000);
    second.AdvanceTicks(0);
    EXPECT_EQ(second.VerifiedFrame().CalculateChecksum(), PlainMatch().Checksums[2999]);
}

TEST(Session, QuestionsToTheScratchFrameLeaveTheMatchAlone) {
    Session session(MakeContext(5), {});
    session.AdvanceTicks(100);
    const uint64_t before = session.VerifiedFrame().CalculateChecksum();
    Frame& scratch = session.ScratchFrame(true);
    EXPECT_EQ(scratch.CalculateChecksum(), before);
    scratch.RNG().Next(0, 5);
    for (auto [entity, walker] : scratch.Each<Walker>()) scratch.Destroy(entity);
    EXPECT_NE(scratch.CalculateChecksum(), before);
    EXPECT_EQ(session.VerifiedFrame().CalculateChecksum(), before);
}

TEST(Session, DamagedBytesAreRefused) {
    Session session(MakeContext(5), {});
    session.AdvanceTicks(200);
    const std::vector<uint8_t> snapshot = session.TakeSnapshot();
    const uint64_t before = session.VerifiedFrame().CalculateChecksum();

    std::mt19937 random(3);
    for (size_t length = 0; length < snapshot.size(); length += 1 + random() % 40)
        EXPECT_FALSE(session.Restore(std::span(snapshot).first(length))) << length;
    for (int i = 0; i < 2000; ++i) {
        std::vector<uint8_t> damaged = snapshot;
        // Every twentieth round makes as many changes as there are bytes, the others one to four.
        // Two changes can hit the same byte and cancel out, so the bytes are compared with the
        // snapshot before a refusal is expected.
        const size_t changes = i % 20 == 0 ? damaged.size() : 1 + random() % 4;
        for (size_t j = 0; j < changes; ++j)
            damaged[random() % damaged.size()] ^= static_cast<uint8_t>(1 + random() % 255);
        EXPECT_FALSE(damaged != snapshot && session.Restore(damaged)) << "a changed byte goes unnoticed";
        // Whoever made the bytes can make their checksum, too. What is read may be a sound frame; then it must be
        // possible to look at it.
        const auto frame = session.Context().CreateFrame();
        BitStream stream{std::span<const uint8_t>(damaged).subspan(8)};
        frame->Serialize(stream);
        if (!stream.Failed()) frame->Dump();
        BitStream inputs{std::span<const uint8_t>(damaged)};
        session.SerializeInputs(inputs);
        // SerializeInputs may have put damaged inputs into the session, so the sound snapshot is
        // restored before the next round.
        ASSERT_TRUE(session.Restore(snapshot));
    }
    EXPECT_EQ(session.VerifiedFrame().CalculateChecksum(), before);
}

TEST(Runners, AdvanceMatchesByElapsedTime) {
    Runners runners;
    Runner* own = runners.Start("Battle", MakeContext(1), {});
    Runner* other = runners.Start("Other", MakeContext(2), {});
    ASSERT_TRUE(own && other);
    EXPECT_EQ(runners.Start("Battle", MakeContext(3), {}), nullptr);
    own->AdvancedByOwner = true;
    // 7000 microseconds are less than a tick, so the rest has to be carried over from call to
    // call. 1000 calls make 7 seconds, or 420 ticks. The runner marked AdvancedByOwner is passed
    // over and stays at 0.
    for (int i = 0; i < 1000; ++i) runners.Advance(7000);
    EXPECT_EQ(own->Game->VerifiedFrame().Number(), 0);
    EXPECT_NEAR(other->Game->VerifiedFrame().Number(), 420, 1) << "seven seconds at 60 ticks";

    own->Game->Paused = true;
    own->Game->Advance(1000000);
    EXPECT_EQ(own->Game->VerifiedFrame().Number(), 0);
    EXPECT_EQ(runners.Find(*other->Game), other);
    bool destroyed = false;
    const Subscription end = runners.Notify->Destroyed.Subscribe([&](Session&) { destroyed = true; });
    // After this, other must no longer be used.
    EXPECT_TRUE(runners.ShutDown("Other"));
    EXPECT_TRUE(destroyed);
    EXPECT_EQ(runners.Find("Other"), nullptr);
}

}  // namespace
