#pragma once
#include <map>
#include <set>
#include <string>

#include "client/battle/view/EntityView.h"
#include "engine/world/SceneObject.h"
#include "simulation/kit/Subscriptions.h"

namespace Engine {
class Template;
}

namespace Ostrels {

/// Keeps the entity views of one match in step with it: an entity that says what shows it has a view as long as it
/// exists.
class CustomEntityViewUpdater : public MonoObject, public IUpdate {
    ENGINE_CLASS(CustomEntityViewUpdater, MonoObject) {}

public:
    using EntityKey = std::pair<int32_t, int32_t>;

    /// Where the views are put.
    Engine::Ref<Engine::SceneObject> ViewParentTransform;

    /// Follows another match, or the same one anew. All views are made again. Empty means "DEFAULT".
    void Initialize(const std::string& runnerId);
    EntityView* GetView(SimKit::EntityRef entity) const;

    void MonoUpdate(float /*deltaTime*/) override { Attach(); }
    void MonoDestroy() override;

private:
    /// Follows the match as soon as it runs.
    void Attach();
    void OnGameUpdate(SimKit::Session& game);
    void SyncViews(SimKit::Session& game, EntityView::BindBehaviour behaviour);
    void CreateViewIfNeeded(SimKit::Session& game, SimKit::EntityRef entity, int64_t asset,
                            EntityView::BindBehaviour behaviour);
    bool CreateView(SimKit::Session& game, SimKit::EntityRef entity, int64_t asset,
                    EntityView::BindBehaviour behaviour);
    void DestroyEntityView(SimKit::Session* game, EntityKey entity);
    void DestroyAllViews();
    std::shared_ptr<const Engine::Template> FindTemplate(int64_t asset);

    std::string _runnerId = "DEFAULT";
    bool _isAttached = false;
    SimKit::Subscription _viewUpdated;
    std::map<EntityKey, Engine::Ref<EntityView>> _activeViews;
    std::set<EntityKey> _activeEntities;                                    // scratch
    std::map<int64_t, std::shared_ptr<const Engine::Template>> _templates;  // null for one that is missing
};

}  // namespace Ostrels
