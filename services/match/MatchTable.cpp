#include "services/match/MatchTable.h"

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

bool MatchTable::Report(const std::string& roomId, const MatchResult& result) {
    std::unique_lock lock(_mutex);
    const auto ended = _running.extract(roomId);
    lock.unlock();
    if (ended.empty()) return false;
    if (_onEnded) _onEnded(ended.mapped(), result);
    return true;
}

}  // namespace Ostrels::Online
