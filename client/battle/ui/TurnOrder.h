// Who acts when, while a turn runs.
#pragma once
#include <map>
#include <vector>

#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleMonsterSelector.h"
#include "client/widgets/GrayScaleEffect.h"
#include "client/widgets/HideSequence.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "engine/world/Template.h"

namespace Ostrels {

// Both types are used here by reference only, so their definitions are needed just in the source
// file.
struct BattleMonsterState;
struct BattleTurnOrder;

/// One creature of the strip.
class BattleTurnOrderMonsterUI : public MonoObject {
    ENGINE_CLASS(BattleTurnOrderMonsterUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_moveCanvasGroup, Engine::Required);
        FIELD(_highlight, Engine::Required);
        FIELD(_pivot, Engine::Required);
        FIELD(_movePivotScale, Engine::Required);
        FIELD(_grayScaleEffect, Engine::Required);
        FIELD(_monsterName, Engine::Required);
        FIELD(_portraitParent, Engine::Required);
    }

public:
    // None is the state before the first ChangeState, so even Normal counts as a change then.
    enum class State : int32_t { None = 0, Normal = 1, Highlighted = 2, Disabled = 3 };

    int32_t Index() const { return _index; }
    // To be called once after creation: it sets the index without a move, so the caller has to
    // place the item first.
    void Initialize(int32_t index, const BattleMonsterState& monster);
    /// Fades out and is gone.
    void Remove();
    void MoveToPositionLocal(glm::vec2 position, float duration);
    // Can be called on each update; the same state again does nothing.
    void ChangeState(State state);
    /// Whether it changed.
    bool ChangeIndex(int32_t index);
    void MonoDestroy() override;

private:
    // Two groups, so that the dimming during a move and the fade of appearing or removal don't
    // write the same alpha.
    Engine::Ref<Engine::CanvasGroup> _canvasGroup, _moveCanvasGroup;
    Engine::Ref<Engine::Image> _highlight;
    // The first is scaled by highlighting, the second by moving, so the two may overlap.
    Engine::Ref<Engine::SceneObject> _pivot, _movePivotScale;
    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    Engine::Ref<Engine::Text> _monsterName;
    Engine::Ref<Engine::SceneObject> _portraitParent;
    int32_t _index = 0;
    State _state = State::None;
    // One member for each kind of animation; a new one replaces only its own kind.
    Engine::TweenRef _sequence, _moveSequence, _appearSequence;
};

// Keeps one item for each acting creature and one slot for each action, and hides the strip
// outside the executing phase.
class BattleTurnOrderControllerUI : public BattleViewObject {
    ENGINE_CLASS(BattleTurnOrderControllerUI, BattleViewObject) {
        FIELD(_monsterUILocalTemplate);
        FIELD(_monsterUIRemoteTemplate);
        FIELD(_containerTemplate);
        FIELD(_layoutGroup, Engine::Required);
        FIELD(_monstersContainer, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_animDuration);
    }

public:
    // HiddenDelay means still visible, with the hiding already scheduled; Hidden is set as soon as
    // the fade-out begins.
    enum class State : int32_t { None = 0, Hidden = 1, Showing = 2, HiddenDelay = 3 };

    void Show() { Set(State::Showing); }
    void Hide() { Set(State::Hidden); }
    // Ignored when already hidden or waiting, so the delay of the first call counts.
    void HideDelay(float delay);
    void InitialSetup() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void Set(State state);
    void UpdateUI(SimFrame& frame, const BattleTurnOrder& turnOrder);
    // Returns whether the number of slots changed, which tells UpdateUI to move the items to their
    // new places.
    bool FitSlots(size_t count);

    Engine::Prototype<BattleTurnOrderMonsterUI> _monsterUILocalTemplate, _monsterUIRemoteTemplate;
    std::shared_ptr<const Engine::Template> _containerTemplate;
    Engine::Ref<Engine::LayoutGroup> _layoutGroup;
    Engine::Ref<Engine::SceneObject> _monstersContainer;  // fills the same space as the layout group
    Engine::Ref<HideSequence> _hideSequence;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _animDuration = 0.25f;

    // Owned by this class: FitSlots creates and destroys them, and their index is the place in the
    // turn order.
    std::vector<Engine::Ref<Engine::SceneObject>> _containers;  // a slot for each action
    // Holds the items still in the order. One that is fading out after Remove is no longer listed
    // here.
    std::map<SimKit::EntityRef, Engine::Ref<BattleTurnOrderMonsterUI>, BattleMonsterSelector::EntityOrder> _monstersUI;
    // Holds either the fade of the strip or the wait before hiding, so starting one cancels the
    // other.
    Engine::TweenRef _sequence;
    State _state = State::None;
};

}  // namespace Ostrels
