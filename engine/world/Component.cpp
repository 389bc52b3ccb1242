/*
 * Finds the world through the owner, and passes a change of the enabled flag on to it.
 */
#include "engine/world/Component.h"

#include "engine/world/World.h"

namespace Engine {

World& Component::GetWorld() const {
    return _owner->GetWorld();
}

void Component::SetEnabled(bool enabled) {
    if (enabled == _enabled) return;
    _enabled = enabled;
    // Without an owner there is no world to tell, so the flag alone is kept.
    if (!_owner) return;
    if (enabled) {
        GetWorld().Wake(*this);
    } else {
        GetWorld().Sleep(*this);
    }
}

bool Component::IsActiveAndEnabled() const {
    return _enabled && _owner && _owner->IsActive() && !_destroying;
}

std::string Component::Describe() const {
    const std::string name = _class ? _class->Name : ReadableTypeName(typeid(*this));
    return _owner ? _owner->Path() + " (" + name + ")" : name;
}

}  // namespace Engine
