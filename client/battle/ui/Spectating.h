// What only those see who watch a battle of others.
#pragma once
#include <string>

#include "client/battle/ui/BattleEndUI.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/HideSequence.h"

namespace Ostrels {

// A forward declaration is enough here, since ShowPlayer takes this type by reference; code that
// reads its members has to include the definition.
struct BattlePlayerState;

/// Chooses from whose side the battle is shown.
class PerspectiveSelectionUI : public BattleViewObject {
    ENGINE_CLASS(PerspectiveSelectionUI, BattleViewObject) {
        FIELD(_playerOneButton, Engine::Required);
        FIELD(_playerTwoButton, Engine::Required);
        FIELD(_playerOneName, Engine::Required);
        FIELD(_playerTwoName, Engine::Required);
        FIELD(_playerOnePts, Engine::Required);
        FIELD(_playerTwoPts, Engine::Required);
        FIELD(_playerOneAvatar, Engine::Required);
        FIELD(_playerTwoAvatar, Engine::Required);
        FIELD(_playerOneFrame, Engine::Required);
        FIELD(_playerTwoFrame, Engine::Required);
        FIELD(_playerOneGlow, Engine::Required);
        FIELD(_playerTwoGlow, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    void MonoAwake() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    /// Bound to the fields of one player.
    struct Side {
        // These refer to the Ref members themselves, not to copies. A Side must therefore not
        // outlive the object that made it, and it can't be assigned anew to stand for the other
        // player.
        Engine::Ref<UIButton>& Button;
        Engine::Ref<Engine::Text>&Name, &Points;
        Engine::Ref<Engine::Image>&Avatar, &Frame, &Glow;
    };
    // Returning by value is cheap: a Side is six references, and no Ref is copied.
    Side SideOf(int32_t player);
    void ShowPlayer(int32_t player, const BattlePlayerState& state, bool isChosen);

    // The widgets come in pairs, one for each player. A widget added for one needs its twin, a
    // place in Side and a FIELD line for both.
    Engine::Ref<UIButton> _playerOneButton, _playerTwoButton;
    Engine::Ref<Engine::Text> _playerOneName, _playerTwoName, _playerOnePts, _playerTwoPts;
    Engine::Ref<Engine::Image> _playerOneAvatar, _playerTwoAvatar, _playerOneFrame, _playerTwoFrame;
    Engine::Ref<Engine::Image> _playerOneGlow, _playerTwoGlow;
    Engine::Ref<HideSequence> _hideSequence;
    // One entry for each player, both empty at first.
    std::string _shownPictures[2];  // looked up only when they change, since every miss is logged
};

/// Asks whether to leave.
class StopSpectatingButtonUI : public BattleViewObject {
    ENGINE_CLASS(StopSpectatingButtonUI, BattleViewObject) {
        FIELD(_button, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    void InitialSetup() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    Engine::Ref<UIButton> _button;
    Engine::Ref<HideSequence> _hideSequence;
};

/// The end of a battle of others.
class BattleEndSpectatorUI : public UIContent {
public:
    // None of the three fields is marked Required, unlike the button and the duration of the
    // screen, so test a Ref before using it.
    struct SpectatorBattleInfoUI {
        ENGINE_RECORD(SpectatorBattleInfoUI) {
            FIELD(Portrait);
            FIELD(UserName);
            FIELD(OstrelPortraitContainer);
        }
        Engine::Ref<Engine::Image> Portrait;
        Engine::Ref<Engine::Text> UserName;
        Engine::Ref<Engine::SceneObject> OstrelPortraitContainer;
    };

private:
    ENGINE_CLASS(BattleEndSpectatorUI, UIContent) {
        FIELD(_continueButton, Engine::Required);
        FIELD(_duration, Engine::Required);
        FIELD(_winnerBattleInfoUis);
        FIELD(_loserBattleInfoUis);
        FIELD(_winnerMark);
    }

public:
    void MonoDestroy() override;

protected:
    // A std::any gives its value back only under the exact type it was stored with: a cast to
    // another type throws, or yields null in the pointer form. Whoever supplies the data and this
    // method must agree on that type.
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    // The panel is const, yet its widgets can still be changed, because the constness of a Ref
    // doesn't extend to the object behind it.
    void ShowUser(const BattleSetup::SimUser& user, const SpectatorBattleInfoUI& panel);

    Engine::Ref<UIButton> _continueButton;
    Engine::Ref<Engine::Text> _duration;
    // Both are records of the same shape, so ShowUser can fill either one.
    SpectatorBattleInfoUI _winnerBattleInfoUis, _loserBattleInfoUis;
    Engine::Ref<Engine::SceneObject> _winnerMark;  // not after a draw
};

}  // namespace Ostrels
