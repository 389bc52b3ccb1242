/*
 * Holds the state behind the creature grid and the two buttons that lead on from it.
 * OnUIInitialized wires everything once, and from then on OnSelectMonster and the preset listener
 * drive the display.
 */
#pragma once
#include <string>

#include "client/menu/grids/ItemGrids.h"
#include "client/menu/panels/InfoPanels.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// All creatures, and the way to the presets of the chosen one.
class TrainingCenterMainScreen : public UIContent {
    ENGINE_CLASS(TrainingCenterMainScreen, UIContent) {
        FIELD(_monsterInfoController, Engine::Required);
        FIELD(_ostrelsGridController, Engine::Required);
        FIELD(_contractScreenTag);
        FIELD(_presetsScreenTag, Engine::Required);
        FIELD(_presetsCounter, Engine::Required);
        // Not required, so SetupButtons checks it for null before use.
        FIELD(_contractButton);
        FIELD(_presetsButton, Engine::Required);
    }

protected:
    void OnUIInitialized(const InitializationData& initData) override;

private:
    void SetupButtons();
    void OnSelectMonster(const SelectableMonsterGridElement& selectedElement);
    void UpdatePresetsCounter(const std::string& monsterKey);

    Engine::Ref<OstrelInfoController> _monsterInfoController;
    Engine::Ref<OstrelsGridController> _ostrelsGridController;
    int32_t _contractScreenTag = 0, _presetsScreenTag = 0;
    Engine::Ref<Engine::Text> _presetsCounter;
    Engine::Ref<UIButton> _contractButton, _presetsButton;
    // Not owned; it points at the data of the chosen grid element and is null until a valid one
    // has been chosen.
    const MonsterData* _selectedMonster = nullptr;
    // Its callback captures this screen, so the connection must not outlast it.
    Engine::Subscription _presetListener;
};

}  // namespace Ostrels
