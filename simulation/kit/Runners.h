#pragma once
#include <algorithm>

#include "simulation/kit/Session.h"

namespace SimKit {

// A match under a name, from its start until it is shut down.
struct Runner {
    std::string Id;
    std::unique_ptr<Session> Game;
    bool AdvancedByOwner = false;  // the owner calls Game->Advance itself; Runners::Advance leaves it alone
};

// The matches that are running in this program. Runners stay where they are until they are shut down.
class Runners {
public:
    // Of all matches started here.
    const std::shared_ptr<Notifications> Notify = std::make_shared<Notifications>();

    // From a context, or from a MatchFactory for a follower. Null when that name is taken. Nothing is published within
    // this call, so who subscribes after it misses nothing.
    template <class Source>
    Runner* Start(std::string id, Source source, SessionSettings settings) {
        if (Find(id)) return nullptr;
        settings.Notify = Notify;
        _active.push_back(std::make_unique<Runner>(
            Runner{std::move(id), std::make_unique<Session>(std::move(source), std::move(settings))}));
        return _active.back().get();
    }
    Runner* Find(std::string_view id) const {
        for (const auto& runner : _active)
            if (runner->Id == id) return runner.get();
        return nullptr;
    }
    Runner* Find(const Session& game) const {
        for (const auto& runner : _active)
            if (runner->Game.get() == &game) return runner.get();
        return nullptr;
    }
    const std::vector<std::unique_ptr<Runner>>& Active() const { return _active; }

    void Advance(int64_t microseconds) {
        for (size_t i = 0; i < _active.size(); ++i)
            if (!_active[i]->AdvancedByOwner) _active[i]->Game->Advance(microseconds);
    }
    // Nobody finds the match any more, but it lives on with the caller, who may be within its notifications. Null when
    // there is none.
    std::unique_ptr<Runner> Take(std::string_view id) {
        const auto found = std::find_if(_active.begin(), _active.end(), [&](auto& runner) { return runner->Id == id; });
        if (found == _active.end()) return nullptr;
        std::unique_ptr<Runner> taken = std::move(*found);
        _active.erase(found);
        return taken;
    }
    // False when there is none. Frames are gone at once. Not from within the match's own notifications.
    bool ShutDown(std::string_view id) { return Take(id) != nullptr; }

private:
    std::vector<std::unique_ptr<Runner>> _active;
};

}  // namespace SimKit
