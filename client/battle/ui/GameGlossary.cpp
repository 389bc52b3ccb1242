/*
 * Builds a list of statuses from the game data and fades the menu around it in. When a glossary
 * wakes, it instantiates one term for each status of its category, and the term fills in its own
 * texts and picture from the status's id. The menu works apart from that list: Open, Close and
 * MonoDestroy share one tween handle and kill it before doing anything else, so no fade outlives
 * its menu. The view update shuts the menu as soon as the players are no longer choosing.
 */
#include "client/battle/ui/GameGlossary.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/view/BattleViewController.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/widgets/Fades.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void GlossaryTerm::Setup(const StatusData& data) {
    _name->SetText(LocalizationKeys::GetStatusTranslation(data.Id()));
    _description->SetText(LocalizationKeys::GetStatusDescription(data.Id()));
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    std::shared_ptr<const Engine::Template> portrait;
    // The texts are already set here, so a status without a portrait still gets its entry and
    // keeps the icon the template came with.
    if (!assets || !assets->TryGetStatusPortrait(data.Id(), portrait)) return;
    // The portrait is a template placed as a child of the icon's object, so the icon's own image
    // has to be off or both would show. Clearing the children first keeps a second Setup from
    // stacking portraits.
    _icon->SetEnabled(false);
    ObjectsUtils::DestroyAllChildrenImmediate(_icon->Owner());
    ObjectsUtils::AddStretched(portrait, _icon->Owner());
}

void GameGlossary::MonoAwake() {
    const GameDataModule* data = GameCore::GameData();
    const StatusesData* statuses = data ? data->Statuses() : nullptr;
    if (!statuses) return;
    for (const auto& status : statuses->Items()) {
        if (status->GetCategory() != _category) continue;
        // Instantiating can yield null, for which no entry is set up; the loop still goes on with
        // the next status.
        if (GlossaryTerm* term = GetWorld().Instantiate(_glossaryTerm, _contentContainer.Get())) term->Setup(*status);
    }
}

void GlossaryMenuUI::Open() {
    KillTween(_tween);
    _menu->Owner().SetActive(true);
    // Close leaves the alpha wherever the fade had got to, so it is put back to 0 here for the
    // next fade to start from clear.
    _menu->SetAlpha(0);
    _tween = TweenExt::Run(FadeTo(_menu.Get(), 1, 0.15f), this, UpdateMode::Any);
}

void GlossaryMenuUI::Close() {
    KillTween(_tween);
    _menu->Owner().SetActive(false);
}

void GlossaryMenuUI::MonoDestroy() {
    KillTween(_tween);
}

void GlossaryMenuUI::OnSimulationUpdateView(SimFrame& /*frame*/, float /*deltaTime*/) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const bool isChoosing = BattleUIUtils::IsChoosing(view->State().CurrentState.Phase);
    _openButton->Owner().SetActive(isChoosing);
    // Runs on every update outside the choosing phase, not just at the change, so Close has to
    // stay cheap and harmless on a menu that is already shut.
    if (!isChoosing) Close();
}

}  // namespace Ostrels
