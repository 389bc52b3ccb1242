#pragma once
#include <string>

#include "client/battle/creatures/Providers.h"
#include "client/battle/creatures/SimSkeletonAnimator.h"
#include "client/battle/view/EntityView.h"

namespace Ostrels {

class MonsterModel;

/// A creature on the field: loads its model and puts it into its slot.
class MonsterView : public CustomEntityView,
                    public ITransformReferenceProvider,
                    public ISkeletonAnimationProvider,
                    public ITeamProvider {
    ENGINE_CLASS(MonsterView, CustomEntityView) { FIELD(_animator); }

public:
    /// Null while there is none.
    Ostrels::MonsterModel* MonsterModel() const { return _monsterModel.Get(); }
    int32_t BattleSlotIndex() const { return _battleSlotIndex; }

    void OnEntityCreate(SimFrame& frame, SimKit::EntityRef entity) override;
    void OnEntityUpdate(SimFrame& frame, SimKit::EntityRef entity, float deltaTime) override;

    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override;
    bool TryGetSkeletonAnimation(Engine::SkeletonAnimation*& skeleton) override;
    bool IsOnLocalTeam() const override;
    /// Where numbers and effects in the middle of the creature appear.
    glm::vec3 GetMiddlePoint();

private:
    void SetModel(SimFrame& frame, SimKit::EntityRef entity);
    void SetPositionAndScale(SimFrame& frame, SimKit::EntityRef entity);

    Engine::Ref<SimSkeletonAnimator> _animator;
    Engine::Ref<Ostrels::MonsterModel> _monsterModel;
    int32_t _monsterIndex = -1;  // for which the model was loaded
    int32_t _battleSlotIndex = 0;
    std::string _missingModel;  // told already
};

}  // namespace Ostrels
