#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

namespace Ostrels {

void Effects::DisableAccessory(SimFrame& f, EntityRef target, const AccessoryInstance& accessory) {
    auto* accessories = f.Get<Accessories>(target);
    AccessoryInstance* disabled = nullptr;
    if (accessories && accessories->DisableAccessory(f, accessory.Id, disabled))
        f.Events.OnDisableAccessory(target, *disabled);
}

class StepDisableAccessories final : public BaseTimelineStep<BattleStepDisableAccessories> {
    using State = BattleStepDisableAccessories;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        if (step.Phase != 0) return true;
        const ListPtr<EntityRef> wearers = f.AllocateList<EntityRef>();
        for (const auto& [target, orders] : f.Resolve(state.Targets)) {
            const auto* accessories = f.Get<Accessories>(target);
            if (EntityUtils::IsValidMonster(f, target) && accessories && accessories->HasAnyEnabledAccessory(f))
                f.Resolve(wearers).Add(target);
        }
        const bool nobody = f.Resolve(wearers).Empty();
        if (!nobody) CreateTimeline(f, state, "effect_disable_accessory", {.MonsterTargets = wearers});
        f.Free(wearers);
        return nobody;
    }

    void OnApply(SimFrame& f, EntityRef, State& state) override {
        for (const auto& [target, orders] : f.Resolve(state.Targets)) {
            std::vector<AccessoryInstance> chosen;
            for (const AccessoryToDisable& order : orders) {
                if (order.RandomCount != 0)
                    Draw(f, target, order.RandomCount, chosen);
                else if (order.Accessory.Asset)
                    chosen.push_back(order.Accessory);
            }
            for (const AccessoryInstance& accessory : chosen) Effects::DisableAccessory(f, target, accessory);
        }
    }

    static void Draw(SimFrame& f, EntityRef target, int count, std::vector<AccessoryInstance>& chosen) {
        std::vector<AccessoryInstance> candidates;
        if (const auto* accessories = f.Get<Accessories>(target))
            for (const AccessoryInstance& accessory : f.Resolve(accessories->List))
                if (accessory.Enabled) candidates.push_back(accessory);
        for (; count > 0 && !candidates.empty(); --count) {
            const auto drawn = candidates.begin() + f.RNG().Next(0, static_cast<int>(candidates.size()));
            chosen.push_back(*drawn);
            candidates.erase(drawn);
        }
    }
};

std::span<const StepClass> AccessorySteps() {
    static const StepClass steps[] = {StepClass::Of<StepDisableAccessories>()};
    return steps;
}

}  // namespace Ostrels
