/*
 * Lets the player send emotes from a menu and shows those of both sides for a few seconds. A tap
 * only sends a command; the emote appears when the simulation reports it as queued, for the sender
 * just as for the others. The button and the menu take turns by growing and shrinking, and a scale
 * of zero is what counts as closed. One end time for each side decides how long its emote stays
 * and when the button may return.
 */
#include "client/battle/ui/Emotes.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/widgets/Fades.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/core/time/CoreTime.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/turns/Commands.h"

namespace Ostrels {
namespace {

constexpr float GrowDuration = 0.25f, DisplayDuration = 4;  // seconds

bool TryGetEmote(int32_t index, BattleSceneAssetsLoader::TemplatePtr& emote) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    return assets && assets->TryGetEmote(index, emote);
}

// Whether the object is active says nothing about this, since that follows the phase. While it
// still shrinks it is not gone yet.
bool IsGone(const Engine::SceneObject& object) {
    return object.LocalScale().x == 0;
}

}  // namespace

void EmotePreviewUI::SetupPreview(Engine::SceneObject* emote, std::function<void()> callback) {
    if (!emote) return;
    emote->SetParent(_emoteContainer.Get());
    emote->SetLocalScale(glm::vec3(1));
    emote->Stretch();
    // The action is added to the button, not exchanged, so a second setup of the same preview
    // would send two emotes for one tap.
    _button->Engine::Button::OnClick().Add(std::move(callback));
}

void FeedbackButton::InitialSetup() {
    _button->Setup([this] { GetWorld().Application.OpenUrl(_url); });
}

void EmoteControllerUI::MonoAwake() {
    _openEmoteMenuButton->Setup([this] {
        // Only the way into the menu is handled here. The button grows back in
        // OnSimulationUpdateView, when the menu is gone.
        GrowOrShrink(emoteMenuButtonSequence, _openEmoteMenuButton->Owner(), 0);
        GrowOrShrink(emoteSelectionSequence, *_emoteSelectionContainer, 1);
    });
    LoadAvailableEmotes();
}

void EmoteControllerUI::MonoDestroy() {
    KillTween(emoteMenuButtonSequence);
    KillTween(emoteSelectionSequence);
}

float EmoteControllerUI::Now() const {
    return Core::Time() ? Core::Time()->SimulationTime() : 0;
}

void EmoteControllerUI::LoadAvailableEmotes() {
    const GameDataModule* data = GameCore::GameData();
    const EmotesData* emotes = data ? data->Emotes() : nullptr;
    const auto count = static_cast<int32_t>(emotes ? emotes->Items().size() : 0);
    for (int32_t i = 0; i < count; ++i) {
        BattleSceneAssetsLoader::TemplatePtr emote;
        // An emote that cannot be had is skipped without shifting the numbers: if 1 of 0, 1 and 2
        // is missing, the two previews still send 0 and 2.
        if (!TryGetEmote(i, emote)) continue;
        EmotePreviewUI* preview = GetWorld().Instantiate(_emotePreviewTemplate, _emoteSelectionContent.Get());
        if (!preview) continue;
        preview->SetupPreview(GetWorld().Instantiate(emote, &preview->Owner()), [this, i] {
            SendEmote(i);
            CloseMenu();
        });
    }
}

void EmoteControllerUI::CloseMenu() {
    GrowOrShrink(emoteSelectionSequence, *_emoteSelectionContainer, 0);
}

bool EmoteControllerUI::IsTappedOutside() const {
    InputModule* input = Core::Input();
    // A closed menu has no outside, so taps elsewhere do not start its shrinking again.
    if (!input || IsGone(*_emoteSelectionContainer)) return false;
    const std::vector<Engine::Touch> touches = input->Touches();
    return std::ranges::any_of(touches, [&](const Engine::Touch& touch) {
        if (touch.Phase != Engine::TouchPhase::Began) return false;
        const std::vector<Engine::PointerHit>* hits = nullptr;
        // A touch is outside if it meets no element at all, or if none of those it meets is the
        // menu or lies within it. The hits are only read when the call has reported some.
        return !input->IsPointerOverUIElement(touch.Position, hits) ||
               std::ranges::none_of(*hits, [this](const Engine::PointerHit& hit) {
                   return hit.Object == _emoteSelectionContainer ||
                          (hit.Object && hit.Object->IsChildOf(*_emoteSelectionContainer));
               });
    });
}

void EmoteControllerUI::SendEmote(int32_t emoteIndex) {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    SimKit::Runner* runner = nullptr;
    // The command goes out for the first local player; without one, nothing is sent.
    if (battle && battle->TryGetRunner(runner) && !runner->Game->LocalPlayers().empty())
        runner->Game->SendCommand(runner->Game->LocalPlayers().front(), std::make_unique<EmoteCommand>(emoteIndex));
}

void EmoteControllerUI::GrowOrShrink(Engine::TweenRef& sequence, Engine::SceneObject& object, float targetScale) {
    // A running tween is stopped first, or it would go on pulling the same scale towards its old
    // target.
    KillTween(sequence);
    sequence = TweenExt::Run(ScaleTo(&object, targetScale, GrowDuration), this, UpdateMode::Any);
}

void EmoteControllerUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const bool isChoosing = BattleUIUtils::IsChoosing(view->State().CurrentState.Phase);
    const bool isSpectating = view->IsSpectating();
    Engine::SceneObject& open = _openEmoteMenuButton->Owner();
    _leftDisplayedEmoteContainer->SetActive(isChoosing);
    _rightDisplayedEmoteContainer->SetActive(isChoosing);
    // Spectators see the emotes of both sides but get neither the button nor the menu.
    open.SetActive(isChoosing && !isSpectating);
    _emoteSelectionContainer->SetActive(isChoosing && !isSpectating);

    if (IsTappedOutside()) CloseMenu();
    const bool isLeftOver = Now() > showLeftEmoteUntil;
    leftEmoteSequence->Set(isLeftOver);
    rightEmoteSequence->Set(Now() > showRightEmoteUntil);
    // An emote loaded at second 10 is over after second 14, and only then does the button return.
    // As soon as it has begun to grow it is no longer gone, so the tween is not started anew in
    // each update.
    if (isLeftOver && IsGone(open) && IsGone(*_emoteSelectionContainer)) GrowOrShrink(emoteMenuButtonSequence, open, 1);

    for (auto [entity, emote] : frame.Each<EmoteQueued>()) {
        const BattlePlayer* sender = frame.Get<BattlePlayer>(emote->BattlePlayerRef);
        // A sender that is not found counts as the other side and is shown on the right.
        bool isLocal = sender && BattleStateUtils::IsOnLocalTeam(frame, sender->TeamRef);
        // A spectator with perspective 1 sees the battle from the other side, so left and right
        // change places.
        if (isSpectating && view->SpectatorPerspective() == 1) isLocal = !isLocal;
        LoadEmote(isLocal, emote->EmoteIndex);
    }
}

void EmoteControllerUI::LoadEmote(bool isLocal, int32_t emoteIndex) {
    // A reference to the member, so the new end time set below is kept for the side in question.
    float& showUntil = isLocal ? showLeftEmoteUntil : showRightEmoteUntil;
    BattleSceneAssetsLoader::TemplatePtr emote;
    // While a side still shows an emote, further ones for it are dropped and not kept for later.
    // An unknown emote leaves the side as it is.
    if (Now() <= showUntil || !TryGetEmote(emoteIndex, emote)) return;
    Engine::SceneObject& content = isLocal ? *_leftDisplayedEmoteContent : *_rightDisplayedEmoteContent;
    // The old emote is removed only now that the new one is certain, and at once, so that the two
    // never share the place.
    ObjectsUtils::DestroyAllChildrenImmediate(content);
    showUntil = Now() + DisplayDuration;
    ObjectsUtils::AddStretched(emote, content);
}

}  // namespace Ostrels
