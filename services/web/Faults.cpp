#include "services/web/Faults.h"

namespace Ostrels::Online {

void FaultSwitches::Set(const std::string& route, Fault fault) {
    std::lock_guard lock(_mutex);
    _faults[route] = fault;
}

void FaultSwitches::ClearAll() {
    std::lock_guard lock(_mutex);
    _faults.clear();
}

std::optional<Fault> FaultSwitches::Take(const std::string& route) {
    std::lock_guard lock(_mutex);
    const auto found = _faults.find(route);
    if (found == _faults.end()) return std::nullopt;
    const Fault fault = found->second;
    if (fault.Times > 0 && --found->second.Times == 0) _faults.erase(found);
    return fault;
}

}  // namespace Ostrels::Online
