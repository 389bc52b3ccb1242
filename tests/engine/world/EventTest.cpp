/*
 * Checks how long a listener lives in an event: until its Subscription is disconnected or
 * replaced, or until the event drops all listeners. The tests write down who was called and
 * compare the order, also for changes made while Raise is under way.
 */
#include "engine/world/Event.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

TEST(EventTest, ASubscriptionEndsWithItsOwner) {
    std::string told;
    Event<int> event;
    Subscription second;
    Subscription first = event.Subscribe([&](int value) {
        told += "first " + std::to_string(value) + " ";
        second.Disconnect();  // also for the call that goes on
    });
    second = event.Subscribe([&](int) { told += "second "; });
    event.Add([&](int) { told += "third "; });
    event.Raise(1);
    EXPECT_EQ(told, "first 1 third ");

    first = event.Subscribe([&](int) { told += "other "; });  // the one before has ended
    told.clear();
    event.Raise(2);
    EXPECT_EQ(told, "third other ");
    event.RemoveAll();
    EXPECT_TRUE(event.IsEmpty());

    Subscription outlives;
    {
        Event<> brief;
        outlives = brief.Subscribe([] {});
        EXPECT_FALSE(brief.IsEmpty());
    }
    // The event is already destroyed here, so a Subscription must cope with outliving it.
    outlives.Disconnect();
}

TEST(EventTest, AListenerThatEndedIsNotCalledByWhatItRaises) {
    int calls = 0;
    Event<> event;
    Subscription listener;
    listener = event.Subscribe([&] {
        ++calls;
        listener.Disconnect();
        // The limit of 5 ends the recursion should the listener still be called after its
        // Disconnect.
        if (calls < 5) event.Raise();
    });
    event.Raise();
    EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace Engine
