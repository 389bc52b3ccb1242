#pragma once

namespace Ostrels {

/// Takes the colour out of what it covers: 0 is none, 1 all grey.
class IGrayScaleEffect {
public:
    virtual ~IGrayScaleEffect() = default;
    virtual void SetIntensity(float intensity) = 0;
};

}  // namespace Ostrels
