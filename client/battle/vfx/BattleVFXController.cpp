#include "client/battle/vfx/BattleVFXController.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/vfx/TextParticle.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/SimulationModule.h"
#include "engine/world/World.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

MonsterView* FindView(EntityRef monster) {
    const auto* const views = Core::GetModule<EntityViewModule>();
    MonsterView* view = nullptr;
    return views && views->TryGetEntityView(monster, view) ? view : nullptr;
}

glm::vec3 DamagePlace(MonsterView& view, EntityRef monster) {
    using Controller = BattleVFXController;
    ITransformReferenceProvider::TransformReference head;
    const glm::vec3 top = view.TryGetTransformReference("overhead", head) ? head.Position : view.GetMiddlePoint();
    const BattleMonsterState* const state = BattleViewController::FindMonster(monster);
    const float side = view.IsOnLocalTeam() ? 1 : -1;
    // In front it stays over the creature, whose partner stands beside it.
    if (state && state->BattleSlotIndex == 0)
        return {view.Owner().Position().x + side * Controller::FRONT_DAMAGE_OFFSET,
                std::min(top.y, Controller::HIGHEST_FRONT_DAMAGE), top.z + Controller::DAMAGE_PARTICLE_OFFSET.z};
    const glm::vec3 place = top + Controller::DAMAGE_PARTICLE_OFFSET * glm::vec3(side, 1, 1);
    return {place.x, std::min(place.y, Controller::HIGHEST_DAMAGE), place.z};
}

}  // namespace

template <class E>
void BattleVFXController::Listen(void (BattleVFXController::*handler)(const E&)) {
    _subscriptions.push_back(GameCore::Simulation()->Callbacks().Subscribe<E>([this, handler](E& event) {
        if (!_shown.IsRepeated(event)) (this->*handler)(event);
    }));
}

void BattleVFXController::OnModuleCreate() {
    for (const NamedVFX& vfx : _vfx) _vfxDic.try_emplace(vfx.Name, vfx.VFX);
    if (!GameCore::Simulation()) return;
    Listen(&BattleVFXController::OnModifyMonsterHealth);
    Listen(&BattleVFXController::OnHeal);
    Listen(&BattleVFXController::OnRecoverSP);
    Listen(&BattleVFXController::OnRemoveSP);
    Listen(&BattleVFXController::OnModifySkillsCooldown);
    Listen(&BattleVFXController::OnDisableAccessory);
    Listen(&BattleVFXController::OnShowText);
    Listen(&BattleVFXController::OnMonsterVFX);
}

void BattleVFXController::Dispose() {
    _subscriptions.clear();
}

// --- Texts ---

void BattleVFXController::Show(const Template& source, const std::string& text, glm::vec3 position) {
    Engine::SceneObject* const object = GetWorld().Instantiate(source);
    if (!object) return;
    if (auto* const particle = object->Get<TextParticle>()) {
        particle->Initialize(text, position);
    } else {
        object->Destroy();
    }
}

void BattleVFXController::ShowAtMiddle(const Template& source, EntityRef monster, const std::string& text) {
    if (MonsterView* const view = FindView(monster)) Show(source, text, view->GetMiddlePoint() + Z_OFFSET);
}

void BattleVFXController::SpawnTextParticle(const std::string& text, EntityRef monster, std::string_view place) {
    MonsterView* const view = FindView(monster);
    ITransformReferenceProvider::TransformReference reference;
    if (view && view->TryGetTransformReference(place, reference))
        SpawnTextParticle(text, reference.Position + Z_OFFSET);
}

void BattleVFXController::SpawnTextParticle(const std::string& text, glm::vec3 position) {
    Show(_textParticle, text, position);
}

bool BattleVFXController::TryGetTemplate(std::string_view name, Template& effect) const {
    const auto found = _vfxDic.find(name);
    effect = found == _vfxDic.end() ? nullptr : found->second;
    return effect != nullptr;
}

// --- What the match tells ---

const BattleVFXController::Template& BattleVFXController::DamageTemplate(AttackEffectiveness effectiveness) const {
    switch (effectiveness) {
        case AttackEffectiveness::SuperEffective:
            return _damageParticleSuperEffective;
        case AttackEffectiveness::SuperNeutral:
            return _damageParticleSuperNeutral;
        case AttackEffectiveness::SuperNotVery:
            return _damageParticleSuperNotVery;
        case AttackEffectiveness::NeutralNotVery:
            return _damageParticleNeutralNotVery;
        case AttackEffectiveness::NotVeryEffective:
            return _damageParticleNotVeryEffective;
        default:
            return _damageParticleNeutral;
    }
}

void BattleVFXController::OnModifyMonsterHealth(const EventOnModifyMonsterHealth& event) {
    const UseSkillInstance* const use = event.SourceData.Try<BattleStepSourceData::USESKILL>();
    // A hit without effect is worth a zero, a remedy that nobody needs is not.
    const bool isShown = event.Amount < 0 || (event.Amount == 0 && use);
    MonsterView* const view = isShown ? FindView(event.MonsterRef) : nullptr;
    if (!view) return;
    std::string text = std::to_string(event.Amount);
    if (use && use->IsCritical) text += "\n" + LocalizationKeys::GetGeneralTranslation("critical");
    Show(DamageTemplate(use ? use->Effectiveness : AttackEffectiveness::Normal), text,
         DamagePlace(*view, event.MonsterRef));
}

void BattleVFXController::OnHeal(const EventOnHeal& event) {
    if (event.Applied > 0) ShowAtMiddle(_healParticle, event.MonsterRef, TextParticle::WithSign(event.Applied));
}

void BattleVFXController::OnRecoverSP(const EventOnRecoverSP& event) {
    if (event.Amount > 0) ShowAtMiddle(_spParticle, event.MonsterRef, TextParticle::WithSign(event.Amount));
}

void BattleVFXController::OnRemoveSP(const EventOnRemoveSP& event) {
    if (event.Applied > 0) ShowAtMiddle(_spParticle, event.MonsterRef, TextParticle::WithSign(-event.Applied));
}

void BattleVFXController::OnModifySkillsCooldown(const EventOnModifySkillsCooldown& event) {
    ShowAtMiddle(_textParticle, event.MonsterRef,
                 LocalizationKeys::GetBattleMessageTranslation("modify_skills_cooldown",
                                                               {"AMOUNT", TextParticle::WithSign(event.Cooldown)}));
}

void BattleVFXController::OnDisableAccessory(const EventOnDisableAccessory& event) {
    auto* const frame = event.Game ? static_cast<SimFrame*>(event.Game->FindFrame(false)) : nullptr;
    const AccessoryAsset* const accessory = frame ? event.Accessory.GetDefinition(*frame) : nullptr;
    if (!accessory) return;
    ShowAtMiddle(_textParticle, event.MonsterRef,
                 LocalizationKeys::GetBattleMessageTranslation(
                     "accessory_disabled", {"NAME", LocalizationKeys::GetAccessoryTranslation(accessory->Id())}));
}

void BattleVFXController::OnShowText(const EventOnShowText& event) {
    SpawnTextParticle(event.Text, event.MonsterRef, "center_point");
}

void BattleVFXController::OnMonsterVFX(const EventOnMonsterVFX& event) {
    Template effect;
    if (!TryGetTemplate(event.EffectName, effect))
        return Logger::LogError("Prefab not found for VFX $" + event.EffectName, this);
    MonsterView* const view = FindView(event.MonsterRef);
    if (!view) return;
    glm::vec3 position{0};
    if (event.Position == MonsterPosition::Center) position = view->GetMiddlePoint();
    if (event.Position == MonsterPosition::Bottom) position = view->Owner().Position();
    if (Engine::SceneObject* const object = GetWorld().Instantiate(effect)) object->SetPosition(position + Z_OFFSET);
}

}  // namespace Ostrels
