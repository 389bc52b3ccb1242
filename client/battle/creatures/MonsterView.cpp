/*
 * Gives an entity on the field a model that fits its BattleMonster and stands it in its slot.
 * Creation and each update both go through SetModel, which returns at once while the monster's
 * Index is the one already loaded. On a change it destroys the old model, instantiates the new one
 * under this object, hands its skeleton to the animator and then calls SetPositionAndScale. The
 * provider queries are passed on to the model and fail while there is none.
 */
#include "client/battle/creatures/MonsterView.h"

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/view/BattleViewController.h"
#include "client/state/gamedata/Extensions.h"
#include "engine/world/World.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"

namespace Ostrels {

namespace {

/// The team's side of the screen. A spectator who follows the second player sees the field from there.
bool StandsOnLocalSide(SimFrame& frame, SimKit::EntityRef team) {
    const BattleViewController* view = GameCore::BattleViewController();
    const bool isLocal = BattleStateUtils::IsOnLocalTeam(frame, team);
    // The whole conjunction is the condition: for a spectator with perspective 1 a team that
    // counts as local stands on the remote side, and the other way round.
    return view && view->IsSpectating() && view->SpectatorPerspective() == 1 ? !isLocal : isLocal;
}

}  // namespace

void MonsterView::OnEntityCreate(SimFrame& frame, SimKit::EntityRef entity) {
    SetModel(frame, entity);
}

void MonsterView::OnEntityUpdate(SimFrame& frame, SimKit::EntityRef entity, float /*deltaTime*/) {
    SetModel(frame, entity);
    if (_monsterModel) _monsterModel->SetScale(1);
}

void MonsterView::SetModel(SimFrame& frame, SimKit::EntityRef entity) {
    const BattleMonster* monster = frame.Get<BattleMonster>(entity);
    if (!monster || monster->Index == _monsterIndex) return;
    if (_monsterModel) _monsterModel->Owner().Destroy();
    _monsterModel = nullptr;
    _monsterIndex = -1;
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    const std::string id = MonsterExt::GetModelId(*monster);
    BattleSceneAssetsLoader::TemplatePtr source;
    // _monsterIndex is still -1 on this path, so the next update asks again. _missingModel
    // remembers the id, so repeated attempts for the same one log a single error.
    if (!assets || !assets->TryGetMonster(id, source)) {
        // It may still come.
        if (std::exchange(_missingModel, id) != id) Logger::LogError("Can't find monster asset " + id, this);
        return;
    }
    // Set before the model is checked: a template that turns out to have no MonsterModel is not
    // instantiated again at each update, but only after Index changes.
    _monsterIndex = monster->Index;
    Engine::SceneObject* const object = GetWorld().Instantiate(source, &Owner());
    _monsterModel = object ? object->Get<Ostrels::MonsterModel>() : nullptr;
    if (!_monsterModel) {
        Logger::LogError("The model of " + id + " has no MonsterModel", this);
        if (object) object->Destroy();
        return;
    }
    if (_animator) _animator->SetSkeletonAnimation(_monsterModel->SkeletonAnimation());
    _monsterModel->OnSetEntity(entity);
    SetPositionAndScale(frame, entity);
    _monsterModel->SetFacing(!StandsOnLocalSide(frame, monster->BattleTeamRef));
    _monsterModel->SetScale(1);
}

void MonsterView::SetPositionAndScale(SimFrame& frame, SimKit::EntityRef entity) {
    const OnBattle* onBattle = frame.Get<OnBattle>(entity);
    const BattleMonster* monster = frame.Get<BattleMonster>(entity);
    const BattleViewController* view = GameCore::BattleViewController();
    BattleSlot* slot = nullptr;
    if (!onBattle || !monster || !view || !BattleSlotsUtils::TryGetSlot(frame, onBattle->SlotId, slot)) return;
    using Category = Client::BattleSlot::Category;
    const Category side = StandsOnLocalSide(frame, monster->BattleTeamRef) ? Category::LocalTeam : Category::RemoteTeam;
    Engine::SceneObject* place = nullptr;
    // The simulation finds the slot by SlotId, the view by side and the slot's Index. If either
    // lookup fails, the object keeps its place and _battleSlotIndex its value, which is the SlotId
    // and not slot->Index.
    if (!view->Slots().TryGetSlot(side, slot->Index, place)) return;
    _battleSlotIndex = onBattle->SlotId;
    Owner().SetPosition(place->Position());
    Owner().SetLocalScale(place->LocalScale());
}

bool MonsterView::TryGetTransformReference(std::string_view name, TransformReference& reference) {
    reference = {};
    return _monsterModel && _monsterModel->TryGetTransformReference(name, reference);
}

bool MonsterView::TryGetSkeletonAnimation(Engine::SkeletonAnimation*& skeleton) {
    skeleton = nullptr;
    return _monsterModel && _monsterModel->TryGetSkeletonAnimation(skeleton);
}

bool MonsterView::IsOnLocalTeam() const {
    return !_monsterModel || _monsterModel->IsOnLocalTeam();
}

// Tries the named point of the model first, then the middle of the renderer's bounds, but with
// this object's own z. Without a model its position has to do.
glm::vec3 MonsterView::GetMiddlePoint() {
    TransformReference spine;
    if (TryGetTransformReference("spine_center", spine)) return spine.Position;
    const glm::vec3 place = Owner().Position();
    if (!_monsterModel) return place;
    const glm::vec3 center = _monsterModel->Renderer()->GetBounds().Center();
    return {center.x, center.y, place.z};
}

}  // namespace Ostrels
