#pragma once
#include <functional>

#include "engine/world/Event.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/kit/References.h"

namespace SimKit {
class Session;
}

namespace Ostrels {

class SimFrame;
using SimKit::EntityRef;

/// Shows one entity of a match. CustomEntityViewUpdater makes and destroys it.
class EntityView : public MonoObject {
    ENGINE_CLASS(EntityView, MonoObject) {
        FIELD(_bindBehaviour);
        FIELD(_manualDisposal);
        FIELD(_namesObjectAfterEntity);
    }

public:
    /// Whose frames say whether the entity exists, and are shown.
    enum class BindBehaviour : int32_t { NonVerified = 0, Verified = 1 };

    SimKit::EntityRef EntityRef;
    int64_t AssetGuid = 0;  // what it was made from

    /// The match may be null when the view goes because nothing is followed any more.
    Engine::Event<SimKit::Session*> OnEntityInstantiated;
    Engine::Event<SimKit::Session*> OnEntityDestroyed;

    BindBehaviour GetBindBehaviour() const { return _bindBehaviour; }
    /// Somebody else destroys the object.
    bool ManualDisposal() const { return _manualDisposal; }
    bool NamesObjectAfterEntity() const { return _namesObjectAfterEntity; }

private:
    BindBehaviour _bindBehaviour = BindBehaviour::NonVerified;
    bool _manualDisposal = false;
    bool _namesObjectAfterEntity = true;
};
constexpr std::pair<const char*, EntityView::BindBehaviour> BindBehaviourNames[] = {
    {"NonVerified", EntityView::BindBehaviour::NonVerified}, {"Verified", EntityView::BindBehaviour::Verified}};
constexpr auto& NamesOf(EntityView::BindBehaviour) {
    return BindBehaviourNames;
}

/// Base of the game's entity views. While it shows an entity, others find it through EntityViewModule.
class CustomEntityView : public EntityView, public IUpdate {
    ENGINE_CLASS(CustomEntityView, EntityView) {}

public:
    using UpdateAction = Engine::Event<SimFrame&, SimKit::EntityRef, float>;
    /// Each frame after OnEntityUpdate. Companions of the view listen here.
    UpdateAction OnUpdateAction;

    bool TryGetFrame(SimFrame*& frame) const;

    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    // Named apart from the engine's own hooks.
    virtual void OnEntityCreate(SimFrame& /*frame*/, SimKit::EntityRef /*entity*/) {}
    virtual void OnEntityUpdate(SimFrame& /*frame*/, SimKit::EntityRef /*entity*/, float /*deltaTime*/) {}

private:
    void EntityInstantiated(SimKit::Session& game);
    void EntityDestroyed();

    std::string _runnerId;  // empty while it shows nothing
};

}  // namespace Ostrels
