// Help for authors: a check of all content, and a first template for a new class.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace Engine {

class SceneObject;
class World;

struct ContentReport {
    size_t TemplateCount = 0;
    size_t ConfigurationCount = 0;
    /// Every mistake as "file: place: reason".
    std::vector<std::string> Problems;
    /// Component classes that no template uses.
    std::vector<std::string> UnusedClasses;
};

/// Reads every template and configuration, and shows each template for a few frames below `stage`, or as a root. The
/// world should have no window and know all classes. `look` may find more that is wrong with what is shown.
ContentReport CheckContent(World& world, SceneObject* stage = nullptr,
                           const std::function<void(const std::string& address, const SceneObject& shown)>& look = {});

/// The text of a template in which every reference of the class leads to a visible element of its kind, one below the
/// other. Elements come from the templates below "lib" where one fits. Empty for an unknown class; `problem` tells why.
std::string ScaffoldTemplate(World& world, const std::string& className, std::string& problem);

}  // namespace Engine
