#include "client/battle/view/CustomEntityViewUpdater.h"

#include "client/GameCore.h"
#include "client/match/session/SimulationModule.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "simulation/kit/View.h"
#include "simulation/rules/battlefield/ViewAssets.h"

namespace Ostrels {

using BindBehaviour = EntityView::BindBehaviour;

namespace {

/// The template that shows what a match names.
struct ViewTemplate {
    int64_t Asset;
    const char* Address;
};
constexpr ViewTemplate ViewTemplates[] = {{MonsterViewAsset, "battle/monster_view"}};

CustomEntityViewUpdater::EntityKey KeyOf(SimKit::EntityRef entity) {
    return {entity.Index, entity.Version};
}

}  // namespace

void CustomEntityViewUpdater::Initialize(const std::string& runnerId) {
    _runnerId = runnerId.empty() ? SimulationModule::DEFAULT_RUNNER : runnerId;
    _viewUpdated.Dispose();
    _isAttached = false;
    DestroyAllViews();
    Attach();
}

void CustomEntityViewUpdater::Attach() {
    const SimulationModule* simulation = GameCore::Simulation();
    SimKit::Runner* runner = nullptr;
    if (_isAttached || !simulation || !simulation->TryGetRunner(_runnerId, runner)) return;
    _isAttached = true;
    _viewUpdated =
        simulation->Callbacks().ViewUpdated.Subscribe([this, game = runner->Game.get()](SimKit::Session& updated) {
            if (&updated == game) OnGameUpdate(updated);
        });
}

void CustomEntityViewUpdater::MonoDestroy() {
    _viewUpdated.Dispose();
    DestroyAllViews();
}

EntityView* CustomEntityViewUpdater::GetView(SimKit::EntityRef entity) const {
    const auto view = _activeViews.find(KeyOf(entity));
    return view == _activeViews.end() ? nullptr : view->second.Get();
}

void CustomEntityViewUpdater::OnGameUpdate(SimKit::Session& game) {
    if (!game.FindFrame(false)) return;
    _activeEntities.clear();
    SyncViews(game, BindBehaviour::Verified);
    SyncViews(game, BindBehaviour::NonVerified);
    std::vector<EntityKey> gone;
    for (const auto& [entity, view] : _activeViews)
        if (!_activeEntities.contains(entity)) gone.push_back(entity);
    for (const EntityKey& entity : gone) DestroyEntityView(&game, entity);
}

void CustomEntityViewUpdater::SyncViews(SimKit::Session& game, BindBehaviour behaviour) {
    SimKit::Frame& frame = *game.FindFrame(behaviour == BindBehaviour::Verified);
    for (auto [entity, view] : frame.Each<SimKit::View>()) CreateViewIfNeeded(game, entity, view->Asset, behaviour);
}

void CustomEntityViewUpdater::CreateViewIfNeeded(SimKit::Session& game, SimKit::EntityRef entity, int64_t asset,
                                                 BindBehaviour behaviour) {
    const EntityKey key = KeyOf(entity);
    if (EntityView* view = GetView(entity)) {
        if (view->GetBindBehaviour() != behaviour) return;  // the other pass sees to it
        if (asset != 0 && view->AssetGuid == asset) {
            _activeEntities.insert(key);
            return;
        }
        DestroyEntityView(&game, key);
    }
    if (asset != 0 && CreateView(game, entity, asset, behaviour)) _activeEntities.insert(key);
}

std::shared_ptr<const Engine::Template> CustomEntityViewUpdater::FindTemplate(int64_t asset) {
    const auto [known, isNew] = _templates.try_emplace(asset);
    if (!isNew) return known->second;
    for (const ViewTemplate& entry : ViewTemplates)
        if (entry.Asset == asset) known->second = GetWorld().Assets().Find<Engine::Template>(entry.Address);
    return known->second;
}

bool CustomEntityViewUpdater::CreateView(SimKit::Session& game, SimKit::EntityRef entity, int64_t asset,
                                         BindBehaviour behaviour) {
    const auto source = FindTemplate(asset);
    Engine::SceneObject* const object = source ? GetWorld().Instantiate(source, ViewParentTransform.Get()) : nullptr;
    if (!object) return false;
    auto* view = object->Get<EntityView>();
    if (!view || view->GetBindBehaviour() != behaviour) {
        object->Destroy();
        return false;
    }
    view->AssetGuid = asset;
    view->EntityRef = entity;
    if (view->NamesObjectAfterEntity())
        object->SetName("E." + std::to_string(entity.Index) + "." + std::to_string(entity.Version));
    _activeViews[KeyOf(entity)] = view;
    view->OnEntityInstantiated.Raise(&game);
    return true;
}

void CustomEntityViewUpdater::DestroyEntityView(SimKit::Session* game, EntityKey entity) {
    const auto entry = _activeViews.find(entity);
    if (entry == _activeViews.end()) return;
    const Engine::Ref<EntityView> view = entry->second;
    _activeViews.erase(entry);
    if (view) view->OnEntityDestroyed.Raise(game);
    if (view && !view->ManualDisposal()) view->Owner().Destroy();
}

void CustomEntityViewUpdater::DestroyAllViews() {
    for (const auto& [entity, view] : std::exchange(_activeViews, {})) {
        if (!view) continue;
        view->OnEntityDestroyed.Raise(nullptr);
        view->Owner().Destroy();
    }
}

}  // namespace Ostrels
