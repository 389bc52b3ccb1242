#pragma once
#include <map>

#include "client/battle/view/EntityView.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// Finds the view of an entity.
class EntityViewModule : public MonoModule {
    ENGINE_CLASS(EntityViewModule, MonoModule) {}

public:
    /// The first view of an entity stays.
    void AddView(CustomEntityView& view);
    void RemoveView(CustomEntityView& view);
    /// False and null when there is none, or when it is no T.
    template <class T = CustomEntityView>
    bool TryGetEntityView(SimKit::EntityRef entity, T*& view) const {
        const auto found = _entityViews.find({entity.Index, entity.Version});
        view = found == _entityViews.end() ? nullptr : dynamic_cast<T*>(found->second.Get());
        return view != nullptr;
    }

private:
    std::map<std::pair<int32_t, int32_t>, Engine::Ref<CustomEntityView>> _entityViews;
};

}  // namespace Ostrels
