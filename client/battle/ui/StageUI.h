// The conditions under which a battle is fought, and their changes.
#pragma once
#include <string>
#include <vector>

#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/Bars.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/widgets/TimelineEventsMock.h"
#include "framework/ui/widgets/UIButton.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

class StageAsset;

/// Says more about the stage, and goes by itself.
class BattleStageTooltipUI : public MonoObject {
    ENGINE_CLASS(BattleStageTooltipUI, MonoObject) {
        FIELD(_container, Engine::Required);
        FIELD(_animDuration);
        FIELD(_duration);
        FIELD(_titleText, Engine::Required);
        FIELD(_descriptionText, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        // Optional: Show tests it and otherwise leaves out the cooldown.
        FIELD(_stageCooldown);
        FIELD(_hologram, Engine::Required);
        FIELD(_hologramCanvasGroup, Engine::Required);
        FIELD(_backgroundButton, Engine::Required);
    }

public:
    /// Hides it when it is shown already.
    void Show(const std::string& title, const std::string& message, int32_t activeTurns, int32_t maxTurns);
    // Does nothing when the tooltip is closed or closing already.
    void Hide();
    void InitialSetup() override;
    void MonoDestroy() override;

private:
    // Active from Show until the closing fade has ended, which is later than _active turns false.
    Engine::Ref<Engine::SceneObject> _container;
    // The first is the length of opening and of closing, the second the time from Show until the
    // tooltip closes by itself.
    float _animDuration = 0.25f, _duration = 2.5f;
    Engine::Ref<Engine::Text> _titleText, _descriptionText;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<CooldownBarsUI> _stageCooldown;
    Engine::Ref<Engine::Image> _hologram;
    Engine::Ref<Engine::CanvasGroup> _hologramCanvasGroup;
    Engine::Ref<Engine::Button> _backgroundButton;
    // Opening and closing share this member, so starting one ends the other.
    Engine::TweenRef _sequence;
    RoutineRef _routineRef;
    // True from Show until Hide is called, not until the tooltip has faded out.
    bool _active = false;
    int32_t _showFrame = 0;
};

/// Turn, stage and how long it lasts.
class BattleStageUI : public BattleViewObject {
    ENGINE_CLASS(BattleStageUI, BattleViewObject) {
        FIELD(_turnText, Engine::Required);
        FIELD(_stageText, Engine::Required);
        FIELD(_cooldownUI, Engine::Required);
        FIELD(_infoButton, Engine::Required);
        FIELD(_battleStageTooltipUI, Engine::Required);
        // May stay empty: SetLight then finds no entry, switches the light off and logs a warning.
        FIELD(_stages);
        FIELD(_stageLightImage, Engine::Required);
        FIELD(_stageLightGlowImage, Engine::Required);
    }

public:
    // Ties a stage category to the sprite of the light and the color of its glow.
    struct Stages {
        ENGINE_RECORD(Stages) {
            FIELD(Stage);
            FIELD(Sprite);
            FIELD(Color);
        }
        // Compared letter by letter with the result of NameOf: aggressive, defensive, chaotic or
        // none.
        std::string Stage;  // the category in lower case
        Engine::SpriteRef Sprite;
        Engine::Color Color;
    };

    void MonoAwake() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void ChangeStage(const StageAsset* stage, const BattleStageInstance& instance);
    void ChangeTurn(int32_t turn, const BattleStageInstance& instance);
    // Meant to be called on view updates; it animates only when the wish differs from
    // _infoButtonVisible.
    void ShowInfoButton(bool show);
    // Reached through the callback of Swap, so the bars change when the text does and not as soon
    // as the simulation moves on.
    void UpdateStageCooldown(int32_t activeTurns, int32_t maxTurns);
    void SetLight(StageCategory category);
    /// Out with the old text, in with the new one.
    void Swap(Engine::TweenRef& sequence, Engine::Text& label, const std::string& text,
              const BattleStageInstance& instance);

    Engine::Ref<Engine::Text> _turnText, _stageText;
    Engine::Ref<CooldownBarsUI> _cooldownUI;
    Engine::Ref<UIButton> _infoButton;
    Engine::Ref<BattleStageTooltipUI> _battleStageTooltipUI;
    std::vector<Stages> _stages;  // of two for one category the later counts
    Engine::Ref<Engine::Image> _stageLightImage, _stageLightGlowImage;
    // Separate members, because turn and stage may change in the same update and neither swap may
    // kill the other.
    Engine::TweenRef _turnSequence, _stageSequence, _infoButtonSequence;
    // Counted from 1, as shown; equals the text that MonoAwake sets.
    int32_t _currentTurn = 1;
    // The id of the last accepted stage. Empty until one other than "default" comes, and until
    // then the info button opens nothing.
    std::string _currentStage;
    // Must start false to agree with the scale of 0 set in MonoAwake.
    bool _infoButtonVisible = false;
    // The numbers last given to the cooldown, kept for the tooltip. The maximum is 0 for an
    // endless stage.
    int32_t _activeTurns = 0, _maxTurns = 0;
};

/// Announces a new stage across the screen.
class StageMessageUI : public MonoObject {
    ENGINE_CLASS(StageMessageUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_container, Engine::Required);
        FIELD(_titleContainer, Engine::Required);
        FIELD(_descriptionContainer, Engine::Required);
        FIELD(_titleText, Engine::Required);
        FIELD(_descriptionText, Engine::Required);
        // The three decorations are optional; OnStageEvent skips those that are unset.
        FIELD(_chaoticContainer);
        FIELD(_defenseContainer);
        FIELD(_aggressiveContainer);
        FIELD(_stageContainerAnimPosition);
        FIELD(_textContainerAnimPosition);
    }

public:
    // Has to come before OnChangeStage and Hide, which do nothing otherwise.
    void Show();
    // Can be called repeatedly while the banner is shown; each call replaces the animation of the
    // one before.
    void OnChangeStage(const std::string& title, const std::string& message);
    void Hide();
    void InitialSetup() override;
    void MonoAwake() override;
    void MonoStart() override;
    void MonoDestroy() override;

private:
    void OnStageEvent(const EventOnStageChange& event);
    // Takes over the single animation slot: kills what runs there, then starts the given sequence.
    void Run(const std::shared_ptr<Engine::Sequence>& sequence);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::SceneObject> _container, _titleContainer, _descriptionContainer;
    Engine::Ref<Engine::Text> _titleText, _descriptionText;
    Engine::Ref<Engine::SceneObject> _chaoticContainer, _defenseContainer, _aggressiveContainer;
    // Heights to which title and description move on a change, both with x = 0. Hide takes them
    // back to the initial positions below.
    float _stageContainerAnimPosition = 32, _textContainerAnimPosition = 120;
    // True from Show until Hide begins. The leaving animation still runs after it has turned
    // false.
    bool _isEnable = false;
    Engine::TweenRef _sequence;
    // Filled in InitialSetup, before anything moves.
    glm::vec2 _titleInitialPosition{0}, _descriptionInitialPosition{0};
    // Its handler uses this object, so MonoDestroy disposes of it.
    SimKit::Subscription _stageEvents;
    Engine::Subscription _mockListener;
};

}  // namespace Ostrels
