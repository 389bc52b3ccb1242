#pragma once

namespace Ostrels {

/// The phases of a frame in which the framework calls its objects.
enum class UpdateMode { Any = 0, Update = 1, FixedUpdate = 2, LateUpdate = 3, EndOfFrameUpdate = 4 };

}  // namespace Ostrels
