#pragma once
#include <string>
#include <vector>

namespace Engine {
class SceneObject;
}

/// What a player would stumble over on a screen that is open.
namespace Ostrels::ScreenAudit {

/// Names labels without a text or with a bare term, texts that leave their box, and buttons that something else
/// lies over. What lies outside of the window, or is scrolled away, doesn't count.
std::vector<std::string> FindProblems(const Engine::SceneObject& screen);

}  // namespace Ostrels::ScreenAudit
