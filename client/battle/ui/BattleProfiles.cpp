/*
 * Slides in a card for the front user of the local and of the opposing team while the battle is in
 * its Cinematic phase. BattleProfilesUI waits out a delay, makes at most one card for a side and
 * hands it its user. From there the card runs by itself: it slides in, waits on a routine, slides
 * out and destroys its owner. Leaving the phase hides early whatever cards are left, so Hide can
 * be reached in two ways and acts on the first.
 */
#include "client/battle/ui/BattleProfiles.h"

#include <utility>

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleViewController.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

void BattleProfileUI::Initialize(const BattleSetup::SimUser& user) {
    _hideSequence->SetInitialPosition();
    _hideSequence->SetOnHidePosition();
    // Cleared before Show is called below, because Show returns at once for a card that counts as
    // shown.
    _isShown = false;
    _userName->SetText(user.Nickname);
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    Engine::SpriteRef portrait;
    const bool hasPortrait = assets && assets->TryGetTamerPortraitSprite(user.Tamer.Id, portrait);
    if (hasPortrait) _portrait->SetSprite(portrait);
    // Without a portrait the image is switched off, so no sprite left from the template is seen.
    _portrait->SetEnabled(hasPortrait);
    Show();
    // The wait starts together with the slide-in, not after it. If the phase has ended first, Hide
    // finds _isShown false and does nothing.
    ContextObjectUtils::AddRoutine(
        this, _timeOnScreen, [this] { Hide(); }, UpdateMode::Any);
}

void BattleProfileUI::Show() {
    if (_isShown) return;
    _isShown = true;
    _hideSequence->Set(false, _animDuration);
}

void BattleProfileUI::Hide() {
    if (!_isShown) return;
    _isShown = false;
    // The owner goes in the completion callback, so the card lives until the slide-out is over.
    _hideSequence->Set(true, _animDuration, [this] { Owner().Destroy(); });
}

void BattleProfilesUI::OnSimulationUpdateView(SimFrame& frame, float deltaTime) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    // Outside Cinematic the delay does not run down. The list is emptied by the exchange before
    // the cards are hidden, so later updates find nothing left to hide.
    if (view->State().CurrentState.Phase != BattlePhase::Cinematic) {
        // The first choice needs the room.
        for (const auto& profile : std::exchange(_profiles, {}))
            if (profile) profile->Hide();
        return;
    }
    if (_shown) return;
    // With a delay of 0.5 and updates of 0.2, the value goes to 0.3, 0.1 and -0.1, and the cards
    // appear on the third update.
    if (_delay > 0) _delay -= deltaTime;
    if (_delay > 0) return;
    // Set before the attempt, so a missing team or template is not tried again on later updates.
    _shown = true;
    const auto show = [this](const auto& source, const auto& parent, const BattleSetup::SimTeam* team) {
        // A side without users gets no card. With several users, the card names the first.
        if (!team || team->Users.empty()) return;
        BattleProfileUI* profile = GetWorld().Instantiate(source, parent.Get());
        if (!profile) return;
        profile->Owner().Stretch();
        profile->Initialize(team->Users.front());
        _profiles.emplace_back(profile);
    };
    show(_localProfileTemplate, _localProfileParent, BattleStateUtils::GetLocalSimTeam(frame));
    show(_oppProfileTemplate, _oppProfileParent, BattleStateUtils::GetOpponentSimTeam(frame));
}

}  // namespace Ostrels
