#pragma once
#include <cstdint>

namespace Ostrels {

/// A loading object whose progress the loading screen shows.
class ILoadingScreenProgress {
public:
    virtual ~ILoadingScreenProgress() = default;
    /// Its share of the bar, beside the one point that every loading object has.
    virtual int32_t GetLoadingWeight() = 0;
    /// From 0 up to the weight.
    virtual int32_t GetLoadingProgress() = 0;
};

}  // namespace Ostrels
