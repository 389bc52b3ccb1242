#include "services/match/MatchTable.h"

#include <cstdio>

namespace Ostrels::Online {

void MatchTable::Add(Match match) {
    std::lock_guard lock(_mutex);
    std::string id = match.RoomId;
    _running.insert_or_assign(std::move(id), std::move(match));
}

std::optional<Match> MatchTable::Find(const std::string& roomId) const {
    std::lock_guard lock(_mutex);
    const auto found = _running.find(roomId);
    return found == _running.end() ? std::nullopt : std::optional(found->second);
}

bool MatchTable::End(const std::string& roomId, const MatchResult& result) {
    std::lock_guard lock(_mutex);
    auto ended = _running.extract(roomId);
    if (ended.empty()) return false;
    _ended.emplace_back(std::move(ended.mapped()), result);
    return true;
}

bool MatchTable::Settle() {
    std::vector<std::pair<Match, MatchResult>> ended;
    {
        std::lock_guard lock(_mutex);
        ended.swap(_ended);
    }
    bool isDone = true;
    for (auto& [match, result] : ended) {
        try {
            if (_onEnded) _onEnded(match, result);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "Match %s is not settled yet: %s\n", match.RoomId.c_str(), error.what());
            std::lock_guard lock(_mutex);
            _ended.emplace_back(std::move(match), result);
            isDone = false;
        }
    }
    return isDone;
}

bool MatchTable::HasUnsettled() const {
    std::lock_guard lock(_mutex);
    return !_ended.empty();
}

}  // namespace Ostrels::Online
