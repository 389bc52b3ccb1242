#pragma once
#include <string>
#include <vector>

namespace Ostrels {

/// A fact about this run, for those who help players and look for faults.
struct RunInfo {
    std::string Category, Title, Value;

    /// What build, services, content and device this is, by category. Much of it is only known some time after the
    /// start.
    static std::vector<RunInfo> Read();
};

}  // namespace Ostrels
