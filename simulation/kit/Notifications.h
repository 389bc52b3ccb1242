#pragma once
#include "simulation/kit/Event.h"
#include "simulation/kit/Input.h"
#include "simulation/kit/Subscriptions.h"

namespace SimKit {

// The question what a local player chose in a tick. It is put once for each local slot and tick. Who does not answer
// leaves the tick without a choice. An answer acts in exactly one tick: nothing is repeated.
struct InputPoll {
    Session& Game;
    int Player;
    int Tick;
    Input Choice;  // the answer
};

// What matches tell of themselves. Matches that run side by side may share one: each call names its match.
// Everything is published from within Session::Advance, Open and the destructor, on the thread that calls these.
struct Notifications {
    Publisher<Session&> Started;         // before the first tick that runs here, never from within the start itself
    Publisher<Session&> Resynchronised;  // the state was replaced or caught up: what was told before may be out of date
    Publisher<Session&> Destroyed;
    Publisher<Session&> ChecksumFailed;                    // this peer's state differs from the authority's
    Publisher<Session&, const std::string&> Disconnected;  // the authority is gone or refuses; with the reason
    Publisher<InputPoll&> InputPolled;

    // One advance publishes first ViewUpdated, once, then the events of the ticks that it ran. So an event finds the
    // views of what it tells about.
    Publisher<Session&> ViewUpdated;
    // Each event once, however often its tick is computed. What a wrong prediction told is not taken back; synced
    // events come from verified ticks only. Events of ticks that were only caught up with are left out.
    Publisher<Event&> EventRaised;

    // Of one class, from any match; Event::Game names it.
    template <class E>
    [[nodiscard]] Subscription Subscribe(std::function<void(E&)> call, bool once = false) {
        if (static_cast<size_t>(E::ID) >= _byEvent.size()) _byEvent.resize(E::ID + 1);
        if (!_byEvent[E::ID]) _byEvent[E::ID] = std::make_unique<Publisher<Event&>>();
        return _byEvent[E::ID]->Subscribe([call = std::move(call)](Event& event) { call(static_cast<E&>(event)); },
                                          once);
    }
    void Publish(Event& event);

    void Clear();  // ends every subscription

private:
    std::vector<std::unique_ptr<Publisher<Event&>>> _byEvent;
};

}  // namespace SimKit
