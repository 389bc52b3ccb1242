#pragma once
#include <cstdint>

namespace Ostrels {

/// A widget that belongs to a group in which only one click may be pending.
class IButtonGroup {
public:
    virtual ~IButtonGroup() = default;
    /// 0: in none.
    virtual int32_t Group() const = 0;
};

}  // namespace Ostrels
