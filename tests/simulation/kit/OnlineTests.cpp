/*
 * Plays matches between a room and its peers inside one process and checks that both sides compute
 * the same frames. A loop over now stands for time: the room advances, its confirmations travel
 * down a Line, and Peer::Step delivers them, advances the peer and carries its inputs back up. A
 * peer has no frame until the room's opening has reached it; from then on messages are read as
 * confirmations. Further tests check the order of notifications, what a session refuses, and how
 * it reports a start that fails to come.
 */
#include <gtest/gtest.h>

#include <deque>
#include <random>

#include "tests/simulation/LogCapture.h"
#include "tests/simulation/kit/ToyMatch.h"

using namespace Toy;

namespace {

using Bytes = std::vector<uint8_t>;

// Microseconds of one tick at 60 a second, rounded up: 16666 + 1 = 16667. With 16666, sixty steps
// would fall 40 microseconds short of a second.
constexpr int64_t TickLength = 1'000'000 / 60 + 1;

// Builds a peer's context from the bytes in an opening. The toy match writes its seed as a single
// byte, so another length gives null. The player count replaces the 2 that MakeContext sets.
std::unique_ptr<MatchContext> FromConfiguration(std::span<const uint8_t> configuration, int players) {
    if (configuration.size() != 1) return nullptr;
    auto context = MakeContext(configuration[0]);
    context->PlayerCount = players;
    return context;
}

SessionSettings FollowerSettings() {
    SessionSettings settings;
    settings.PredictionWindow = 60;
    return settings;
}

// Messages under way, delivered in order.
class Line {
public:
    // A message is due no earlier than the one queued before it. With one due at 20, another sent
    // at 14 with a delay of 3 is due at 20 too, not at 17, so Deliver can stop at the first
    // message that isn't due. Empty messages are dropped.
    void Send(int now, int delay, Bytes message) {
        if (!message.empty())
            _messages.push_back({std::max(now + delay, _messages.empty() ? 0 : _messages.back().At), message});
    }
    template <class Receive>
    void Deliver(int now, Receive&& receive) {
        for (; !_messages.empty() && _messages.front().At <= now; _messages.pop_front())
            receive(_messages.front().Content);
    }

private:
    struct Message {
        int At;
        Bytes Content;
    };
    std::deque<Message> _messages;
};

// A peer of the match at the other end of a slow line.
struct Peer {
    // The opening is queued here but read in a later Step. The callbacks hold this, so a Peer must
    // stay where it was built; hence the unique_ptr in the test below.
    Peer(Session& room, std::vector<int> players, int delay, int now)
        : Players(std::move(players)), Delay(delay), Game(FromConfiguration, FollowerSettings()) {
        Game.SetRoundTrip(2 * delay * TickLength);
        Down.Send(now, delay, room.WriteOpening(Players));
        Events = Game.Notify->EventRaised.Subscribe([this](Event& event) { Told.push_back(event.Tick); });
        Polls = Game.Notify->InputPolled.Subscribe([this](InputPoll& poll) {
            // Choices fall on multiples of 40, which lets the room's side tell a punctual choice
            // from a shifted one. Adding 1 keeps player 0's choice different from an empty Input.
            if (poll.Tick % 40 != 0) return;  // nobody answers
            poll.Choice.Param1 = static_cast<uint8_t>(1 + poll.Player);
            ++Choices;
        });
    }
    // Delivery comes before Advance so that new confirmations count in this step. Inputs are sent
    // before Up is delivered, so with a delay of 0 they reach the room at once. The asserts leave
    // the lambda, not the test.
    void Step(Session& room, int now, int64_t microseconds = TickLength) {
        Down.Deliver(now, [&](const Bytes& message) {
            if (Game.FindFrame(true))
                ASSERT_TRUE(Game.ReceiveConfirmations(message));
            else
                ASSERT_TRUE(Game.Open(message));
        });
        Game.Advance(microseconds);
        Up.Send(now, Delay, Game.TakeInputs());
        Up.Deliver(now, [&](const Bytes& message) {
            EXPECT_EQ(room.ReceiveInputs(Players, message), Session::Answer::Accepted);
        });
    }

    const std::vector<int> Players;
    const int Delay;  // one way, in ticks
    Session Game;
    Line Down, Up;
    std::vector<int> Told;
    int Choices = 0;
    // Declared last and so destroyed first, while Told, Choices and Game, which the callbacks use,
    // still exist.
    Subscription Events, Polls;
};

TEST(OnlineSession, PeersBehindSlowLinesAgreeWithTheRoom) {
    for (const int delay : {0, 5, 15}) {
        SCOPED_TRACE(delay);
        SessionSettings settings;
        settings.KeepInputs = false;
        Session room(MakeContext(9), settings);
        std::vector<std::unique_ptr<Peer>> peers;
        peers.push_back(std::make_unique<Peer>(room, std::vector{0}, delay, 0));
        peers.push_back(std::make_unique<Peer>(room, std::vector{1}, delay + 2, 0));
        int failures = 0, resynchronised = 0, late = 0, acted = 0;
        std::vector<Subscription> subscriptions;
        for (auto& peer : peers)
            subscriptions.push_back(peer->Game.Notify->ChecksumFailed.Subscribe([&](Session&) { ++failures; }));

        // The room's checksum by tick. A peer that verified a tick the room hasn't recorded would
        // be compared with the 0 that operator[] inserts, and fail.
        std::map<int, uint64_t> expected;
        for (int now = 1; now <= 3000; ++now) {
            room.Advance(TickLength);
            expected[room.VerifiedFrame().Number()] = room.VerifiedFrame().CalculateChecksum();
            for (int player = 0; player < 2; ++player)
                if (room.VerifiedFrame().GetPlayerInput(player) != Input{}) {
                    ++acted;
                    late += room.VerifiedFrame().Number() % 40 != 0;
                }
            if (now == 1500) {  // a spectator comes
                peers.push_back(std::make_unique<Peer>(room, std::vector<int>{}, delay, now));
                subscriptions.push_back(
                    peers[2]->Game.Notify->Resynchronised.Subscribe([&](Session&) { ++resynchronised; }));
            }
            if (now % 6 == 0 || room.HasInputsToConfirm()) {
                const Bytes confirmations = room.TakeConfirmations();
                for (auto& peer : peers) peer->Down.Send(now, peer->Delay, confirmations);
            }
            // A player's clock gains 50 microseconds per step, which would add up to 3000 * 50 /
            // 16667, about 9 ticks, if nothing evened it out. The spectator's clock loses 50 per
            // step.
            for (auto& peer : peers) {
                // Each machine's clock runs a little differently.
                peer->Step(room, now, TickLength + static_cast<int>(peer->Players.size()) * 100 - 50);
                if (Frame* verified = peer->Game.FindFrame(true)) {
                    ASSERT_EQ(verified->CalculateChecksum(),
                              verified->Number() ? expected[verified->Number()] : verified->CalculateChecksum());
                }
            }
        }
        for (auto& peer : peers) {
            EXPECT_GT(peer->Game.VerifiedFrame().Number(), 2950);
            // A peer predicts ahead of the room by the line's delay, so that its inputs arrive in
            // time: with a delay of 15 and the room at 3000, it should be near 3015.
            EXPECT_NEAR(peer->Game.PredictedFrame().Number(), room.VerifiedFrame().Number() + peer->Delay, 14);
        }
        EXPECT_EQ(failures, 0);
        EXPECT_EQ(resynchronised, 1);
        EXPECT_TRUE(peers[2]->Game.LocalPlayers().empty());
        EXPECT_EQ(peers[2]->Choices, 0);
        ASSERT_FALSE(peers[2]->Told.empty());
        EXPECT_GE(peers[2]->Told.front(), 1500) << "the spectator was told of what happened before";
        EXPECT_NEAR(acted, peers[0]->Choices + peers[1]->Choices, 2);
        EXPECT_LE(late, 6) << "choices come too late for the tick that the player saw";
    }
}

TEST(OnlineSession, AStalledPeerCatchesUpQuietlyAndIsInTimeAgain) {
    Session room(MakeContext(9), {});
    Peer peer(room, {0}, 3, 0);
    int resynchronised = 0;
    const auto again = peer.Game.Notify->Resynchronised.Subscribe([&](Session&) { ++resynchronised; });
    for (int now = 1; now <= 2400; ++now) {
        room.Advance(TickLength);
        peer.Down.Send(now, 3, room.TakeConfirmations());
        // Emptied while the peer stands still, so that at 1200 the list holds what was told on the
        // return alone. Meanwhile the confirmations pile up in Down, and the Step at 1200 delivers
        // those that are due in one go.
        if (now == 1000) peer.Told.clear();
        if (now >= 600 && now < 1200) continue;  // the program was in the background
        peer.Step(room, now);
        // Opening at the start of the match must not count as a resynchronisation, or this would
        // be 2.
        if (now == 1200) {
            EXPECT_EQ(resynchronised, 1);
            for (const int tick : peer.Told) EXPECT_GT(tick, 1190);
        }
    }
    EXPECT_NEAR(peer.Game.PredictedFrame().Number(), room.VerifiedFrame().Number() + 3, 10);

    // The room stands still for a while. The peer waits instead of running ahead.
    for (int now = 2401; now <= 3000; ++now) peer.Step(room, now);
    EXPECT_LE(peer.Game.PredictedFrame().Number(), room.VerifiedFrame().Number() + 60);
    for (int now = 3001; now <= 4000; ++now) {
        room.Advance(TickLength);
        peer.Down.Send(now, 3, room.TakeConfirmations());
        peer.Step(room, now);
    }
    EXPECT_NEAR(peer.Game.PredictedFrame().Number(), room.VerifiedFrame().Number() + 3, 10);
}

TEST(OnlineSession, TellsTheViewBeforeTheEvents) {
    SessionSettings settings;
    Session session(MakeContext(4), settings);
    std::vector<std::string> calls;
    const auto started = session.Notify->Started.Subscribe([&](Session&) { calls.push_back("started"); });
    const auto view = session.Notify->ViewUpdated.Subscribe([&](Session&) { calls.push_back("view"); });
    const auto event = session.Notify->Subscribe<TenthTick>([&](TenthTick& e) {
        EXPECT_EQ(e.Game, &session);
        calls.push_back(std::to_string(e.Number));
    });
    session.AdvanceTicks(25);
    EXPECT_EQ(calls, (std::vector<std::string>{"started", "view", "10", "20"}));
}

TEST(OnlineSession, AHostilePeerReachesOnlyItsOwnSlot) {
    Session room(MakeContext(9), {});
    room.CheckPlayerData = [](int, std::span<const uint8_t> data) { return data.size() == 1; };
    Session peer(FromConfiguration, FollowerSettings());
    ASSERT_TRUE(peer.Open(room.WriteOpening(std::vector{0, 1})));
    const auto poll = peer.Notify->InputPolled.Subscribe([](InputPoll& p) { p.Choice.Param1 = 1; });
    using Answer = Session::Answer;
    const std::vector<int> own{0};

    peer.AdvanceTicks(1);
    const Bytes both = peer.TakeInputs();
    // The bytes hold inputs for slots 0 and 1. In the name of slot 0 alone they are refused, and
    // the refusal must leave nothing behind that keeps the same bytes from being accepted for both
    // slots.
    EXPECT_EQ(room.ReceiveInputs(own, both), Answer::Refused);
    EXPECT_EQ(room.ReceiveInputs(std::vector{0, 1}, both), Answer::Accepted);
    peer.SendPlayerData(0, {1, 2});
    peer.AdvanceTicks(1);
    EXPECT_EQ(room.ReceiveInputs(std::vector{0, 1}, peer.TakeInputs()), Answer::Refused);
    peer.SendPlayerData(5, {1});  // not a slot of this peer: goes nowhere

    std::mt19937 random(1);
    // Lengths run from 0 to 19 more than the sound message, and one to six bytes are overwritten.
    // The answers are ignored, since a changed message may still be valid; the room has to keep
    // running.
    for (int i = 0; i < 20000; ++i) {
        Bytes garbage = both;
        garbage.resize(random() % (both.size() + 20));
        for (int j = static_cast<int>(random() % 6); j >= 0 && !garbage.empty(); --j)
            garbage[random() % garbage.size()] = static_cast<uint8_t>(random());
        room.ReceiveInputs(own, garbage);
        if (i % 10 == 0) room.AdvanceTicks(1);
    }
    room.AdvanceTicks(Session::MaxTicksAhead + static_cast<int>(Session::MaxWaitingInputs));
    int accepted = 0;
    Answer answer = Answer::Accepted;
    // The room stands still, so inputs pile up until it answers TooMany. The increment runs after
    // that answer too: five accepted messages and one turned away would leave 6, hence the + 1
    // below.
    for (int i = 0; i < 1000 && answer == Answer::Accepted; ++i, ++accepted) {
        peer.AdvanceTicks(1);
        answer = room.ReceiveInputs(std::vector{0, 1}, peer.TakeInputs());
    }
    EXPECT_EQ(answer, Answer::TooMany);
    EXPECT_LE(accepted, static_cast<int>(Session::MaxWaitingInputs) + 1);

    // What the room sends is read with the same care.
    Bytes opening = room.WriteOpening(own);
    room.AdvanceTicks(10);
    const Bytes confirmations = room.TakeConfirmations();
    for (int i = 0; i < 3000; ++i) {
        Bytes damaged = i % 2 ? opening : confirmations;
        damaged[random() % damaged.size()] ^= static_cast<uint8_t>(1 + random() % 255);
        if (i % 3 == 0) damaged.resize(random() % damaged.size());
        Session other(FromConfiguration, FollowerSettings());
        if (i % 2 == 0) {
            ASSERT_TRUE(other.Open(opening));
        }
        i % 2 ? other.Open(damaged) : other.ReceiveConfirmations(damaged);
    }
}

TEST(OnlineSession, SaysWhenItDoesNotStart) {
    Session peer(FromConfiguration, FollowerSettings());
    int told = 0;
    const auto end = peer.Notify->Disconnected.Subscribe([&](Session&, const std::string& reason) {
        ++told;
        EXPECT_FALSE(reason.empty());
    });
    // 99 steps of a tenth of a second make 9.9 seconds without a word; by 14.9 seconds the end
    // must have been told, once.
    for (int i = 0; i < 99; ++i) peer.Advance(100'000);
    EXPECT_EQ(told, 0);
    for (int i = 0; i < 50; ++i) peer.Advance(100'000);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(peer.FindFrame(true), nullptr);
}

}  // namespace
