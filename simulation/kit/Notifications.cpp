#include "simulation/kit/Notifications.h"

namespace SimKit {

void Notifications::Publish(Event& event) {
    if (static_cast<size_t>(event.Id) < _byEvent.size() && _byEvent[event.Id]) _byEvent[event.Id]->Publish(event);
    EventRaised.Publish(event);
}

void Notifications::Clear() {
    Started.Clear();
    Resynchronised.Clear();
    Destroyed.Clear();
    ChecksumFailed.Clear();
    Disconnected.Clear();
    InputPolled.Clear();
    ViewUpdated.Clear();
    EventRaised.Clear();
    for (const auto& publisher : _byEvent)
        if (publisher) publisher->Clear();
}

}  // namespace SimKit
