#pragma once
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
    // Null when that name is taken.
    Runner* Start(std::string id, std::unique_ptr<MatchContext> context, SessionSettings settings) {
        if (Find(id)) return nullptr;
        _active.push_back(std::make_unique<Runner>(
            Runner{std::move(id), std::make_unique<Session>(std::move(context), std::move(settings))}));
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
    // Not from within the match's own notifications.
    bool ShutDown(std::string_view id) {
        return std::erase_if(_active, [&](const auto& runner) { return runner->Id == id; }) > 0;
    }

private:
    std::vector<std::unique_ptr<Runner>> _active;
};

}  // namespace SimKit
