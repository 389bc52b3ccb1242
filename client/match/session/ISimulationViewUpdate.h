#pragma once
#include <cstdint>
#include <string>

namespace Ostrels {

class SimFrame;

/// A scene object that follows a match: called once for each view frame while it is registered with MonoObjects,
/// enabled, and the match runs.
class ISimulationViewUpdate {
public:
    enum class FrameMode { Predicted = 0, Verified = 1 };

    virtual ~ISimulationViewUpdate() = default;
    /// Whose frames it follows.
    virtual std::string SimulationRunnerId() = 0;
    /// The frame is a copy: whatever is asked of it, also what draws random numbers, leaves the match alone.
    virtual void OnSimulationUpdateView(SimFrame& frame, float deltaTime) = 0;
    virtual FrameMode GetSimulationUpdateMode() { return FrameMode::Predicted; }
    /// Higher ones come first. Must not change while the object is registered.
    virtual int32_t GetSimulationUpdatePriority() { return 0; }
};

}  // namespace Ostrels
