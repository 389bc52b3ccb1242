/*
 * Fills the small pieces of a skill card from the skill's data: ability icons and texts, cooldown,
 * description, frame and rank. An ability's icon is made in two steps:
 * SkillCardAbilityIconInstance puts the ability's template into its container, then AbilityIconUI
 * on that template adds the status or stat. Pictures come from the global asset loader or from
 * lists set on the piece, and each lookup allows for finding nothing.
 */
#include "client/widgets/SkillCardParts.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/gamedata/Extensions.h"
#include "client/widgets/Fades.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/Template.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/data/ContentData.h"

namespace Ostrels {

void AbilityIconUI::Initialize(const AbilityData* ability) {
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    if (!ability || !ability->Data() || !assets) return;
    const std::string type = ability->Data()->GetText("type"), subject = ability->Data()->GetText("arg1");
    if (type == "AddStatus") {
        // Only the image itself is disabled, not its object, because the portrait is placed inside
        // that object. It happens before the lookup, so a status without a portrait shows no
        // image.
        _image->SetEnabled(false);
        std::shared_ptr<const Engine::Template> portrait;
        if (!assets->TryGetStatusPortrait(subject, portrait)) return;
        ObjectsUtils::DestroyAllChildrenImmediate(_image->Owner());
        ObjectsUtils::AddStretched(portrait, _image->Owner());
    } else if (type == "AddBoost") {
        Engine::SpriteRef sprite;
        if (assets->TryGetStatPortraitSprite(subject, sprite)) _image->SetSprite(sprite);
    }
}

void SkillCardAbilityIconInstance::SetAbility(const AbilityData* ability) {
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    std::shared_ptr<const Engine::Template> icon;
    // The template is looked up by the ability's key, and a missing one empties the place just as
    // a null ability does.
    if (!ability || !assets || !assets->TryGetCardTemplate("card_ability_icon_" + ability->Key(), icon))
        return SetEmpty();
    ObjectsUtils::DestroyAllChildrenImmediate(*_container);
    Show();
    const Engine::SceneObject* made = ObjectsUtils::AddStretched(icon, *_container);
    // A template without AbilityIconUI is shown as it is.
    if (auto* shown = made ? made->Get<AbilityIconUI>() : nullptr) shown->Initialize(ability);
}

void SkillCardAbilityIconInstance::SetEmpty() {
    Hide();
    ObjectsUtils::DestroyAllChildrenImmediate(*_container);
}

void SkillCardAbilityDescription::SetAbility(const AbilityData* ability) {
    // Stopped first, since a running tween would write over the alpha and scale set below.
    KillTween(_sequence);
    _hasAbility = ability != nullptr;
    Owner().SetActive(_hasAbility);  // the others close up
    _isShowing = false;
    if (_icon) _icon->SetAbility(ability);
    _canvasGroup->SetAlpha(0);
    // Zero width makes it the closed line that Open widens again, so this has to agree with
    // _isShowing being false.
    _animPivot->SetLocalScale({0, 1, 1});
    if (_abilityNameText) _abilityNameText->SetText(ability ? SkillExt::GetName(*ability) : "");
    if (_abilityText) _abilityText->SetText(ability ? SkillExt::GetDescription(*ability) : "");
}

void SkillCardAbilityDescription::Open(bool open, float animDuration) {
    // An empty slot must stay closed even when the card opens all its descriptions at once.
    if (!_hasAbility || _isShowing == open) return;
    _isShowing = open;
    if (_icon) open ? _icon->Show() : _icon->Hide();
    const float duration = animDuration == OwnDuration ? _animDuration : animDuration;
    const float shown = open ? 1 : 0;
    KillTween(_sequence);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(FadeTo(_canvasGroup.Get(), shown, duration));
    sequence->Join(Engine::Tween::Scale(_animPivot.Get(), {shown, 1, 1}, duration));
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

const SkillCardCooldownController::CooldownSprite* SkillCardCooldownController::Find(int32_t cooldown) const {
    // Only an exact match counts: with entries for 1 and 2, a cooldown of 3 gives null and the
    // callers keep the sprite they have.
    const auto found = std::ranges::find(_cooldownLightSprites, cooldown, &CooldownSprite::Cooldown);
    return found == _cooldownLightSprites.end() ? nullptr : &*found;
}

void SkillCardCooldownController::SetCooldown(int32_t cooldown) {
    const bool hasCooldown = cooldown > 0;
    _cooldownContainer->Owner().SetActive(hasCooldown);
    _cooldownText->Owner().SetActive(hasCooldown);
    _cooldownLight->Owner().SetActive(hasCooldown);
    if (!hasCooldown) return;
    _cooldownText->SetText(std::to_string(cooldown));
    if (const CooldownSprite* sprites = Find(cooldown)) _cooldownLight->SetSprite(sprites->Light);
}

void SkillCardCooldownController::SetCooldownContainer(int32_t cooldown) {
    // Shown for a cooldown of 0 too, unlike in SetCooldown.
    _cooldownContainer->Owner().SetActive(true);
    if (const CooldownSprite* sprites = Find(cooldown)) _cooldownContainer->SetSprite(sprites->Container);
}

void SkillCardDescription::SetDescription(const SkillData* skill) {
    const std::string text = skill ? LocalizationKeys::GetSkillDescription(skill->Id()) : "";
    _cardText->SetText(text);
    _cardText->Owner().SetActive(skill != nullptr);
    if (skill) Logger::Log("SkillCardDescription: " + skill->Id() + " " + text);
}

void SkillCardFrame::MonoStart() {
    const float width = Owner().Size().x;
    // Guards the division below when no original width is set or the card has no width yet. An
    // original width of 300 on a card 150 wide gives a multiplier of 300 / 150 = 2.
    if (_originalWidth <= 0 || width <= 0) return;
    for (const auto& image : _images)
        if (image) image->SetPixelsPerUnitMultiplier(_originalWidth / width);
}

void SkillCardFrame::SetCooldown(bool cooldown) {
    if (_cooldownFrame) _cooldownFrame->Owner().SetActive(cooldown);
}

void SkillCardRank::SetRank(const std::string& rank) {
    const auto found = std::ranges::find(_rankSprites, rank, &RankSprite::Rank);
    // An unknown rank hides the image, so the rank of an earlier skill doesn't stay on the card.
    _rankImage->SetEnabled(found != _rankSprites.end());
    if (found != _rankSprites.end()) _rankImage->SetSprite(found->Sprite);
}

}  // namespace Ostrels
