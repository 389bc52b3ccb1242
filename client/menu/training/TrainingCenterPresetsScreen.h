#pragma once
#include <vector>

#include "client/menu/training/TrainingCenterPresetController.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// The presets of one creature, a card for each, and offers to make more. Opened with a const MonsterData*.
class TrainingCenterPresetsScreen : public UIContent {
    ENGINE_CLASS(TrainingCenterPresetsScreen, UIContent) {
        FIELD(_presetControllers);
        FIELD(_delayBetweenPresets);
    }

public:
    void MonoAwake() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    void ShowPresets();
    Enumerator DelayedSetup(const MonsterData& monsterData);

    std::vector<Engine::Ref<TrainingCenterPresetController>> _presetControllers;
    float _delayBetweenPresets = 0.1f;  // seconds
    RoutineRef _initRef;
    std::any _customData;
    Engine::Subscription _presetListener;
};

}  // namespace Ostrels
