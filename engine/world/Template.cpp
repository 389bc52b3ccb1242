#include "engine/world/Template.h"

#include "engine/world/Component.h"

namespace Engine {

Component* TemplateInstance::ComponentAt(uint32_t node, uint32_t part) const {
    const SceneObject* const object = Objects[node].Get();
    if (!object) return nullptr;
    const ClassInfo* const wanted = Source->Nodes()[node].Parts[part].Class;
    // Right after building it stands where it was authored; later, others may have come or gone before it.
    const auto components = object->Components();
    if (part < components.size() && components[part]->Class() == wanted) return components[part].get();
    for (const auto& component : components) {
        if (component->Class() == wanted) return component.get();
    }
    return nullptr;
}

}  // namespace Engine
