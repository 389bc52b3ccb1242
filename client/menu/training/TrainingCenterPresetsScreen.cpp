/*
 * Deals the presets of a creature out to a fixed row of cards, one after the other with a short
 * wait. New custom data or a change of the presets hides the cards and starts the dealing afresh.
 */
#include "client/menu/training/TrainingCenterPresetsScreen.h"

#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void TrainingCenterPresetsScreen::MonoAwake() {
    _presetListener = GameCore::TrainingCenter()->Presets().OnChanged.Subscribe([this](const UserMonsterPresets&) {
        // Presets may change before the screen has been given a creature.
        if (_customData.has_value()) ShowPresets();
    });
}

void TrainingCenterPresetsScreen::OnUIUpdateCustomData(std::any& customData) {
    _customData = customData;
    ShowPresets();
}

void TrainingCenterPresetsScreen::ShowPresets() {
    for (const auto& card : _presetControllers) card->RestartUIAnimationState();
    // A dealing still under way would otherwise go on filling cards alongside the new one.
    _initRef.Kill();
    const auto* const monster = std::any_cast<const MonsterData*>(&_customData);
    if (!monster || !*monster) return Logger::LogError("Invalid custom data", this);
    _initRef = ContextObjectUtils::AddRoutine(this, 0, DelayedSetup(**monster), UpdateMode::Any);
}

// The coroutine keeps the reference, not a copy, so the creature's data must outlive the waits.
Enumerator TrainingCenterPresetsScreen::DelayedSetup(const MonsterData& monsterData) {
    const std::vector<UserMonsterPresetPtr> presets =
        GameCore::TrainingCenter()->Presets().GetPresetsByMonster(monsterData.Id());
    for (size_t i = 0; i < _presetControllers.size(); ++i) {
        // With two presets and four cards, cards 0 and 1 show presets and cards 2 and 3 offer new
        // ones. Presets beyond the number of cards are not shown.
        i < presets.size() ? _presetControllers[i]->Setup(presets[i]) : _presetControllers[i]->Setup(monsterData);
        co_yield RoutinesUtils::Wait(this, _delayBetweenPresets);
    }
}

}  // namespace Ostrels
