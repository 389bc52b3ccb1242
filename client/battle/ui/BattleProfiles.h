// Who plays whom, shown while a battle begins.
#pragma once
#include <vector>

#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/HideSequence.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/core/routines/Routines.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

/// Slides in, stays a while, slides out and is gone.
class BattleProfileUI : public MonoObject {
    ENGINE_CLASS(BattleProfileUI, MonoObject) {
        FIELD(_userName, Engine::Required);
        FIELD(_portrait, Engine::Required);
        FIELD(_animDuration);
        FIELD(_timeOnScreen);
        FIELD(_hideSequence, Engine::Required);
    }

public:
    void Initialize(const BattleSetup::SimUser& user);
    void Show();
    void Hide();

private:
    Engine::Ref<Engine::Text> _userName;
    Engine::Ref<Engine::Image> _portrait;
    float _animDuration = 0.35f;
    // Counted from the start of the slide-in. With the defaults, the card arrives at 0.35, starts
    // to leave at 2.2 and is gone at about 2.55.
    float _timeOnScreen = 2.2f;
    Engine::Ref<HideSequence> _hideSequence;
    // Lets Show and Hide act on a change alone, so a repeated call does not restart the slide.
    bool _isShown = false;
};

// Makes the cards once in its lifetime, then keeps references to them so that it can hide them
// early.
class BattleProfilesUI : public BattleViewObject {
    ENGINE_CLASS(BattleProfilesUI, BattleViewObject) {
        FIELD(_localProfileTemplate);
        FIELD(_oppProfileTemplate);
        FIELD(_localProfileParent, Engine::Required);
        FIELD(_oppProfileParent, Engine::Required);
        FIELD(_delay);
    }

public:
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    Engine::Prototype<BattleProfileUI> _localProfileTemplate, _oppProfileTemplate;
    Engine::Ref<Engine::SceneObject> _localProfileParent, _oppProfileParent;
    // Counts down from its set value, and loses time only during the Cinematic phase.
    float _delay = 0;  // seconds since the battle came on the screen
    // Does not go back to false, so a second Cinematic phase brings no new cards.
    bool _shown = false;
    // A card that has timed out destroys itself while its entry stays here, so test an entry
    // before use.
    std::vector<Engine::Ref<BattleProfileUI>> _profiles;
};

}  // namespace Ostrels
