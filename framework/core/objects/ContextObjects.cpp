#include "framework/core/objects/ContextObjects.h"

namespace Ostrels {

Engine::Event<const IContextObject&>& IContextObject::OnEnd() {
    // Never destroyed: objects with static lifetime may outlast any other order.
    static auto* const event = new Engine::Event<const IContextObject&>;
    return *event;
}

IContextObject::~IContextObject() {
    OnEnd().Raise(*this);
}

}  // namespace Ostrels
