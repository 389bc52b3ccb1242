#pragma once
#include <vector>

#include "client/battle/ui/BattleSkillCardUI.h"
#include "engine/ui/LayoutGroup.h"

namespace Ostrels {

/// The cards of the creature whose turn it is to choose.
class ActionMenuUI : public MonoObject, public IUpdate {
    ENGINE_CLASS(ActionMenuUI, MonoObject) {
        FIELD(_attackButtons);
        FIELD(_layoutGroup, Engine::Required);
        FIELD(_dragThreshold);
        FIELD(_pivot, Engine::Required);
        FIELD(_xOffsets);
        FIELD(_descriptionsPlace);
    }

public:
    void Show() { Enable(true, 0.25f, false); }
    void Hide() { Enable(false, 0.25f, false); }
    void Enable(bool enable, float duration, bool force);
    /// One that is shown already only changes when it must be `immediate`.
    void SetAttacks(SimKit::EntityRef selectedMonster, bool immediate);

    void InitialSetup() override { _initialPosition = Owner().AnchoredPosition(); }
    void MonoAwake() override;
    void MonoDestroy() override;
    void MonoUpdate(float deltaTime) override;

private:
    void SetSkills(SimFrame& frame, SimKit::EntityRef selectedMonster);
    Enumerator ChangeSkills(SimKit::EntityRef selectedMonster);

    std::vector<Engine::Ref<BattleSkillCardUI>> _attackButtons;
    Engine::Ref<Engine::LayoutGroup> _layoutGroup;
    float _dragThreshold = 1;  // pixels
    Engine::Ref<Engine::SceneObject> _pivot;
    std::vector<float> _xOffsets;                         // its left edge, by the number of cards
    Engine::Ref<Engine::CanvasGroup> _descriptionsPlace;  // of the raised card; beside it when there is none

    Engine::Ref<Engine::Canvas> _canvas;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    glm::vec2 _initialPosition{0};
    bool _enabled = false;
    Engine::TweenRef _tween;
    SimKit::EntityRef _lastMonster;
    RoutineRef _changeSkillsRoutine;
};

/// What belongs to the player at the lower edge of the screen.
class UserUI : public MonoObject {
    ENGINE_CLASS(UserUI, MonoObject) { FIELD(_abilitiesMenu, Engine::Required); }

public:
    void SetAttacks(SimKit::EntityRef selectedMonster, bool immediate) {
        _abilitiesMenu->SetAttacks(selectedMonster, immediate);
    }
    void ShowSkills() { _abilitiesMenu->Show(); }
    void HideSkills() { _abilitiesMenu->Hide(); }

private:
    Engine::Ref<ActionMenuUI> _abilitiesMenu;
};

}  // namespace Ostrels
