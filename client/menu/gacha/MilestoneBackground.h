#pragma once

namespace Engine {
class SceneObject;
}

namespace Ostrels {

class GachaMilestoneStep;

namespace MilestoneBackground {

/// Puts the picture of a step's reward on the container's image, which it gets if it has none. False, and nothing
/// changes, when there is no such picture.
bool TryShow(const GachaMilestoneStep& step, Engine::SceneObject& container);

}  // namespace MilestoneBackground
}  // namespace Ostrels
