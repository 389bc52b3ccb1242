/*
 * Runs the tree of steps, adds to it and takes it down. An update passes from a step to its first
 * sub-step, and on to the following ones while they are parallel, until it reaches steps that do a
 * phase of their own work. New steps go to the end of their parent's list. DestroyStep takes them
 * out, which gives the next one its turn and in the end the parent. Steps can vanish along the
 * way, so they are looked up again by ref.
 */
#include "simulation/rules/steps/BattleStepAsset.h"

#include "simulation/rules/battlefield/TargetMonsterUtils.h"

namespace Ostrels {

class MonsterFaint;
class StepDelay;
class StepStatusRemove;

namespace {

// The sub-steps that have their turn in this tick: the first, then one more for each that is marked as parallel and
// still exists. The list may change under way.
template <class Visit>
void ForEachRunningSubStep(SimFrame& f, EntityRef stepRef, Visit&& visit) {
    // DestroyStep moves the later sub-steps up by one, so index + 1 would skip one. The loop does
    // not get that far, as a destroyed step has lost its parallel mark and ends the round. With A
    // and B parallel and C not, all three are visited; if A is destroyed, B and C wait for the
    // next tick.
    for (int index = 0;; ++index) {
        const BattleStep* step = f.Get<BattleStep>(stepRef);
        if (!step || index >= f.Resolve(step->SubSteps).Count()) return;
        const EntityRef subStepRef = f.Resolve(step->SubSteps)[index];
        visit(subStepRef);
        if (!f.Has<BattleStepParallel>(subStepRef)) return;
    }
}

BattleStepAsset* AssetOf(SimFrame& f, EntityRef stepRef) {
    const BattleStep* step = f.Get<BattleStep>(stepRef);
    return step ? f.FindAsset(step->Asset) : nullptr;
}

}  // namespace

void BattleStepAsset::Update(SimFrame& f, EntityRef stepRef) {
    BattleStep* step = f.Get<BattleStep>(stepRef);
    // With BlockChildSteps set, the step goes on with its own phases while its sub-steps queue. It
    // has to be cleared before the step finishes, or the step is destroyed and they never run.
    if (f.Resolve(step->SubSteps).Empty() || step->BlockChildSteps) {
        if (step->Finish) return BattleStepUtils::DestroyStep(f, stepRef);
        const bool finished = OnUpdate(f, stepRef, *step);
        // The update may have stopped all steps, this one included.
        step = f.Get<BattleStep>(stepRef);
        if (!step) return;
        // Finish only marks the step: sub-steps that this last update added still run unless
        // blocked, and a later tick finds the list empty and destroys the step.
        if (finished) step->Finish = true;
        ++step->Phase;
        return;
    }
    ForEachRunningSubStep(f, stepRef, [&](EntityRef subStepRef) {
        if (BattleStepAsset* asset = AssetOf(f, subStepRef))
            asset->Update(f, subStepRef);
        else
            BattleStepUtils::DestroyStep(f, subStepRef);
    });
}

void BattleStepAsset::OnTimelineEvent(SimFrame& f, EntityRef stepRef, EntityRef timelineRef,
                                      const FixedString64& eventName) {
    // The step must exist here. The handler may destroy it, which the loop below survives by
    // looking it up again.
    OnBattleStepTimelineEvent(f, stepRef, *f.Get<BattleStep>(stepRef), timelineRef, eventName);
    ForEachRunningSubStep(f, stepRef, [&](EntityRef subStepRef) {
        if (BattleStepAsset* asset = AssetOf(f, subStepRef))
            asset->OnTimelineEvent(f, subStepRef, timelineRef, eventName);
    });
}

bool BattleStepAsset::CheckMonstersFaint(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& source,
                                         bool withTimeline) {
    const ListPtr<EntityRef> all = TargetMonsterUtils::GetMonsterTargetList(f, {});
    const bool anyFainted = CheckMonstersFaint(f, stepRef, all, source, withTimeline);
    // Frees the candidates only, as the MonsterFaint step has a list of its own.
    f.Free(all);
    return anyFainted;
}

bool BattleStepAsset::CheckMonstersFaint(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> monsterRefs,
                                         const BattleStepSourceData& source, bool withTimeline) {
    ListPtr<EntityRef> fainted;
    for (const EntityRef monsterRef : f.Resolve(monsterRefs)) {
        const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
        if (!monster || !monster->Faint() || !f.Has<OnBattle>(monsterRef)) continue;
        // Allocated at the first hit, so a check that finds none has nothing to free.
        if (!fainted) fainted = f.AllocateList<EntityRef>();
        f.Resolve(fainted).Add(monsterRef);
    }
    if (!fainted) return false;
    BattleStepMonsterFaintState state;
    state.WithoutTimeline = !withTimeline;
    state.Targets = fainted;
    state.TimelineStepState.SourceData = source;
    BattleStepUtils::AddBattleStep<MonsterFaint>(f, stepRef, state);
    return true;
}

EntityRef BattleStepUtils::AddBattleStep(SimFrame& f, std::string_view stepClass, EntityRef parentRef) {
    const BattleStepAsset* asset = f.FindAssetByPath<BattleStepAsset>(stepClass);
    if (!asset) {
        Log::Error("Failed to find Battle Step asset {0}", stepClass);
        return {};
    }
    const EntityRef stepRef = f.Create();
    if (const BattleStep* parent = f.Get<BattleStep>(parentRef)) f.Resolve(parent->SubSteps).Add(stepRef);
    BattleStep step;
    step.Asset = asset;
    step.ParentStep = parentRef;
    f.Add<BattleStep>(stepRef, step);
    f.Add<BattlePhaseBlocker>(stepRef);
    return stepRef;
}

EntityRef BattleStepUtils::DelayStep(SimFrame& f, EntityRef parentRef, FP duration) {
    return AddBattleStep<StepDelay>(f, parentRef, BattleStepDelayState{duration});
}

EntityRef BattleStepUtils::StatusRemoveStep(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> targets,
                                            DictPtr<EntityRef, StatusList> statusByEntity,
                                            const TimelineStepState& timelineStepState) {
    return AddBattleStep<StepStatusRemove>(f, stepRef,
                                           BattleStepStatusRemove{statusByEntity, targets, timelineStepState});
}

void BattleStepUtils::DestroyStep(SimFrame& f, EntityRef stepRef) {
    if (const BattleStep* step = f.Get<BattleStep>(stepRef))
        if (const BattleStep* parent = f.Get<BattleStep>(step->ParentStep)) f.Resolve(parent->SubSteps).Remove(stepRef);
    f.Destroy(stepRef);
}

void BattleStepUtils::StopAllSteps(SimFrame& f) {
    // No parent's list is kept up, as the parents go too.
    for (auto [stepRef, step] : f.Each<BattleStep>()) f.Destroy(stepRef);
}

}  // namespace Ostrels
