// The creatures of both sides at the upper edge of the battle's screen.
#pragma once
#include <string>
#include <vector>

#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/ui/MonsterBadges.h"
#include "client/widgets/Bars.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/widgets/TimelineEventsMock.h"
#include "framework/ui/widgets/UIListeners.h"
#include "simulation/kit/Subscriptions.h"

namespace Ostrels {

// A declaration is enough, as this header only passes the type by reference.
struct BattleMonsterState;

/// Puts a creature's picture into its frame, in place of the last one. Without a picture of that creature the last one
/// stays.
void ShowMonsterPortrait(const BattleMonsterState& monster, Engine::SceneObject& parent, GrayScaleEffect& effect);

/// A creature of the team, small.
class BenchMonsterUI : public MonoObject {
    ENGINE_CLASS(BenchMonsterUI, MonoObject) {
        FIELD(_hpBar, Engine::Required);
        // Optional, as are the two element badges: the code tests each of them before use, while
        // the Required ones are used untested.
        FIELD(_spNumber);
        FIELD(_benchIndex);
        FIELD(_portrait, Engine::Required);
        FIELD(_faintUI, Engine::Required);
        FIELD(_primaryElementContainer);
        FIELD(_secondaryElementContainer);
    }

public:
    // The position in the team's list ordered by bench index, starting at 0. A number past the end
    // of the team leaves the panel empty.
    int32_t BenchIndex() const { return _benchIndex; }
    void UpdateMonster(const BattleMonsterState& monster);
    void SetEmpty();

private:
    Engine::Ref<BarUI> _hpBar;
    Engine::Ref<Engine::Text> _spNumber;
    int32_t _benchIndex = 0;
    Engine::Ref<Engine::SceneObject> _portrait;
    Engine::Ref<MonsterPortraitFaintUI> _faintUI;
    Engine::Ref<MonsterElementUI> _primaryElementContainer, _secondaryElementContainer;
    // The creature now on show, or a default one for an empty panel. Comparing it with the
    // incoming entity decides between moving the bar and rebuilding the panel, so it has to be
    // written only after that comparison.
    SimKit::EntityRef _monsterRef;
    // The number last written to _spNumber; -1 means none yet.
    int32_t _sp = -1;
};

/// A creature on the field, with all that counts.
class MonsterUI : public BattleViewObject {
    ENGINE_CLASS(MonsterUI, BattleViewObject) {
        FIELD(_monsterName, Engine::Required);
        FIELD(_monsterLevel);
        FIELD(_hpSlider, Engine::Required);
        FIELD(_spSlider, Engine::Required);
        FIELD(_primaryElementContainer);
        FIELD(_secondaryElementContainer);
        FIELD(_portrait, Engine::Required);
        FIELD(_listeners);
        FIELD(_onTargetListeners);
        FIELD(_benchIndex);
        FIELD(_faintUI, Engine::Required);
    }

public:
    enum class HighlightMode : int32_t { None = 0, Selected = 1, Targeted = 2 };

    SimKit::EntityRef MonsterRef() const { return _monsterRef; }
    int32_t BenchIndex() const { return _benchIndex; }
    // Needs the frame, unlike the bench version, because the previews of what a chosen move would
    // cost or take away are worked out from it.
    void UpdateMonster(SimFrame& frame, const BattleMonsterState& monster);
    void SetEmpty();
    // Acts on a change only. The view update calls it with its own finding, so a mode set from
    // outside lasts until the next update at most.
    void Highlight(HighlightMode mode);

    void MonoStart() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    HighlightMode FindHighlight() const;

    Engine::Ref<Engine::Text> _monsterName, _monsterLevel;
    Engine::Ref<BarUI> _hpSlider;
    Engine::Ref<BarDiscreteUI> _spSlider;
    Engine::Ref<MonsterElementUI> _primaryElementContainer, _secondaryElementContainer;
    Engine::Ref<Engine::SceneObject> _portrait;
    // Told separately of being selected and of being targeted; both can be lit at once.
    UIListeners _listeners, _onTargetListeners;
    int32_t _benchIndex = 0;
    Engine::Ref<MonsterPortraitFaintUI> _faintUI;
    SimKit::EntityRef _monsterRef;
    // The mode last sent to the listeners. It starts as None, in step with the normal look that
    // MonoStart sends.
    HighlightMode _highlighted = HighlightMode::None;
};

/// All of them; out of the way while a skill starts.
class BattleTopBarUI : public BattleViewObject {
    ENGINE_CLASS(BattleTopBarUI, BattleViewObject) {
        FIELD(_sequenceDuration);
        FIELD(_hideSequence, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        // These and _localMonsterTeamMenuUI belong to the local team, the other two lists to the
        // opponent. Empty entries in them are skipped.
        FIELD(_userMonsterUIs);
        FIELD(_opponentMonsterUIs);
        FIELD(_localMonsterTeamMenuUI);
        FIELD(_opponentMonsterTeamMenuUI);
        FIELD(_playerOneSpectatorIcon);
        FIELD(_playerTwoSpectatorIcon);
        FIELD(_playerOneSpectatorHighlight);
        FIELD(_playerTwoSpectatorHighlight);
    }

public:
    void HideSequence(bool hide);
    void MonoAwake() override;
    void MonoStart() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void UpdateMonstersUI(SimFrame& frame);

    // Used for the fade and for _hideSequence alike, so that both end together.
    float _sequenceDuration = 0.25f;
    // The namespace is needed, since inside this class the plain name means the method
    // HideSequence.
    Engine::Ref<Ostrels::HideSequence> _hideSequence;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    std::vector<Engine::Ref<MonsterUI>> _userMonsterUIs, _opponentMonsterUIs;
    std::vector<Engine::Ref<BenchMonsterUI>> _localMonsterTeamMenuUI, _opponentMonsterTeamMenuUI;
    Engine::Ref<Engine::Image> _playerOneSpectatorIcon, _playerTwoSpectatorIcon;
    Engine::Ref<Engine::Image> _playerOneSpectatorHighlight, _playerTwoSpectatorHighlight;
    Engine::TweenRef _sequence;
    // The bar starts out visible, so asking to show it before it was ever hidden does nothing.
    bool _hide = false;
    // Its callback captures this, so it is disposed of in MonoDestroy.
    SimKit::Subscription _skillEvents;
    Engine::Subscription _mockListener;
};

}  // namespace Ostrels
