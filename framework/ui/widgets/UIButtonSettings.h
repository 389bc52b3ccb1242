// Configurations that many buttons share.
#pragma once
#include <cstdint>

#include "engine/world/ClassInfo.h"

namespace Ostrels {

class UIButtonSetup {
    ENGINE_RECORD(UIButtonSetup) {
        FIELD(_group);
        FIELD(_clickActionDelay);
    }

public:
    int32_t Group() const { return _group; }
    /// Seconds between a click and what it does.
    float ClickActionDelay() const { return _clickActionDelay; }

private:
    int32_t _group = 0;
    float _clickActionDelay = 0;
};

/// How a button moves under a finger. Durations in seconds.
class UIButtonAnimation {
    ENGINE_RECORD(UIButtonAnimation) {
        FIELD(_minScale);
        FIELD(_maxScale);
        FIELD(_pointerEnterDuration);
        FIELD(_pointerExitDuration);
        FIELD(_clickDuration);
    }

public:
    float MinScale() const { return _minScale; }
    float MaxScale() const { return _maxScale; }
    float PointerEnterDuration() const { return _pointerEnterDuration; }
    float PointerExitDuration() const { return _pointerExitDuration; }
    float ClickDuration() const { return _clickDuration; }

private:
    float _minScale = 0.9f, _maxScale = 1.1f;
    float _pointerEnterDuration = 0.25f, _pointerExitDuration = 0.25f, _clickDuration = 0.35f;
};

}  // namespace Ostrels
