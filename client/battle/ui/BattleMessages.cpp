#include "client/battle/ui/BattleMessages.h"

#include <algorithm>
#include <utility>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/SimulationModule.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/widgets/Fades.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/effects/StatusUtils.h"

namespace Ostrels {
namespace {

namespace Keys = LocalizationKeys;
using Source = BattleStepSourceData;
using Custom = BattleStepCustomData;
using IconMode = BattleSourceMessageUI::IconMode;

// --- What caused an effect ---

struct Cause {
    std::string Title, Name, Type;
    BattleSourceMessageUI::TemplatePtr Icon;
    IconMode Mode = IconMode::None;
    SimKit::EntityRef Team;  // on whose side it is told
};

SimKit::EntityRef TeamOf(SimFrame& frame, SimKit::EntityRef monster) {
    const BattleMonster* record = frame.Get<BattleMonster>(monster);
    return record ? record->BattleTeamRef : SimKit::EntityRef();
}

/// Without a name when there is nothing to tell.
Cause DescribeCause(SimFrame& frame, const Source& source, SimKit::EntityRef target) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    const auto cause = [](const char* title, std::string name, SimKit::EntityRef team) {
        const std::string kind = Keys::GetGeneralTranslation(title);
        return Cause{kind, std::move(name), kind, nullptr, IconMode::None, team};
    };
    const SimKit::EntityRef owner = source.GetOwnerTeam(frame);
    switch (source.Field()) {
        case Source::STATUS: {
            IStatusDefinition* status = nullptr;
            if (!source.Try<Source::STATUS>()->TryGetDefinition(frame, status)) return {};
            const bool isCondition = status->GetCategory() == StatusCategory::Condition;
            Cause told = cause(isCondition ? "condition" : "volatile", Keys::GetStatusTranslation(status->Id()), owner);
            if (const GlobalAssetLoader* icons = GameCore::GlobalAssetsLoader())
                icons->TryGetStatusPortrait(status->Id(), told.Icon);
            return told;
        }
        case Source::ACCESSORY: {
            const AccessoryAsset* accessory = source.Try<Source::ACCESSORY>()->GetDefinition(frame);
            if (!accessory) return {};
            Cause told = cause("accessory", Keys::GetAccessoryTranslation(accessory->Id()), owner);
            if (assets) assets->TryGetAccessoryPortrait(accessory->Id(), told.Icon);
            return told;
        }
        case Source::SKILL: {
            const SkillAsset* skill = source.Try<Source::SKILL>()->GetSkillDefinition(frame);
            if (!skill) return {};
            Cause told = cause("skill", Keys::GetSkillTranslation(skill->Id()), TeamOf(frame, target));
            if (assets) assets->TryGetSkillPortrait(skill->Id(), told.Icon);
            told.Mode = IconMode::Skill;
            return told;
        }
        case Source::STAGE: {
            const StageAsset* stage = source.Try<Source::STAGE>()->GetDefinition(frame);
            return stage ? cause("stage", Keys::GetStageTranslation(stage->Id()), owner) : Cause();
        }
        case Source::TRAIT: {
            const TraitAsset* trait = source.Try<Source::TRAIT>()->GetDefinition(frame);
            if (!trait) return {};
            Cause told = cause("trait", Keys::GetTraitTranslation(trait->Id()), owner);
            const BattleMonster* bearer = frame.Get<BattleMonster>(source.GetOwnerEntityRef());
            if (assets && bearer) assets->TryGetMonsterPortrait(MonsterExt::GetPortraitId(*bearer), told.Icon);
            told.Mode = IconMode::Ostrel;
            return told;
        }
        case Source::TAMERSKILL: {
            const TamerSkillAsset* skill = source.Try<Source::TAMERSKILL>()->GetSkillDefinition(frame);
            if (!skill) return {};
            Cause told = cause("tamer_skill", Keys::GetTamerSkillTranslation(skill->Id()), TeamOf(frame, target));
            told.Type = Keys::GetGeneralTranslation("skill");
            if (assets) assets->TryGetTamerSkill(skill->Id(), told.Icon);
            return told;
        }
        default:
            return {};
    }
}

// --- What it did ---

enum class Side { OfCause, OfOwner, OfTarget };
struct Effect {
    std::string_view Step;  // exactly that class
    const char* Key;
    Side Told;
};
constexpr Effect Effects[] = {
    {"StepRecoverHp", "source_heal", Side::OfCause},
    {"StepPreventSkillHit", "source_prevent_skill_hit", Side::OfCause},
    {"StepPreventUseSkill", "source_prevent_use_skill", Side::OfCause},
    {"StepRecoverSp", "source_recover_sp", Side::OfCause},
    {"StepDealDamage", "source_deal_damage", Side::OfTarget},
    {"StepReflectDamage", "source_reflect_damage", Side::OfCause},
    {"StepPreventFaint", "source_prevent_faint", Side::OfCause},
    {"StepInterceptAttack", "source_intercept_attack", Side::OfOwner},
    {"StepConditionCounter", "source_condition_counter", Side::OfCause},
    {"StepIgnoresBoost", "source_ignores_boost", Side::OfCause},
    {"StepStatusRemove", "source_status_remove", Side::OfCause},
    {"StepStatusAdd", "source_status_add", Side::OfCause},
    {"StepAddBoost", "source_add_boost", Side::OfCause},
    {"TimelineStep", "", Side::OfCause},
    {"StepMissAttack", "source_miss_attack", Side::OfOwner},
    {"StepMissAttackNoTarget", "source_miss_attack_no_target", Side::OfOwner},
    {"StepDefeatMonster", "source_defeat_monster", Side::OfTarget},
    {"StepDefeatMonsterWithStat", "source_defeat_monster", Side::OfTarget},
    {"StepSwitchOut", "source_switch_out", Side::OfTarget},
    {"StepSwitchIn", "source_switch_in", Side::OfTarget},
    {"StepMimicTamer", "source_mimic_tamer", Side::OfOwner},
    {"StepModifySkillsCooldown", "source_modify_skills_cooldown", Side::OfOwner},
    {"StepRemoveBoosts", "source_boosts_removed", Side::OfOwner},
    {"StepRecoil", "source_recoil", Side::OfOwner},
    {"StepDisableAccessories", "source_disable_accessory", Side::OfOwner},
};

/// What the text needs besides the cause. False when there is nothing to tell.
bool TryGetDetails(SimFrame& frame, const Effect& effect, const Source& source, const Custom& data, std::string& key,
                   std::vector<Keys::LocKeyValue>& values) {
    const auto status = [&](BaseDataAssetRef asset) {
        IStatusDefinition* definition = nullptr;
        if (!StatusUtils::TryGetStatusDefinition(frame, asset, definition)) return false;
        values.push_back({"STATUS", Keys::GetStatusTranslation(definition->Id())});
        return true;
    };
    if (effect.Step == "StepConditionCounter") {
        const SkillInstance* skill = source.Try<Source::SKILL>();
        const SkillAsset* definition = skill ? skill->GetSkillDefinition(frame) : nullptr;
        if (!definition) return false;
        values.push_back({"ELEMENT", Keys::GetElementTranslation(definition->Element())});
        values.push_back({"STATUS_TYPE", Keys::GetGeneralTranslation("condition")});
    } else if (effect.Step == "StepStatusRemove") {
        const auto* removed = data.Try<Custom::STATUSREMOVEEVENTDATA>();
        const auto* over = source.Try<Source::STATUS>();
        if (removed && over && over->StatusAsset == removed->StatusType) key = "source_status_over";
        return removed && status(removed->StatusType);
    } else if (effect.Step == "StepStatusAdd") {
        const auto* added = data.Try<Custom::STATUSADDEVENTDATA>();
        return added && status(added->StatusType);
    } else if (effect.Step == "TimelineStep") {
        const auto* timeline = data.Try<Custom::TIMELINEEVENTDATA>();
        key = timeline ? timeline->MessageKey.ToString() : "";
        return !key.empty();
    } else if (effect.Step == "StepIgnoresBoost") {
        const auto* ignored = data.Try<Custom::IGNORESBOOSTEVENTDATA>();
        if (!ignored) return false;
        values.push_back({"BOOST_STAT_TYPE", Keys::GetStatTranslation(ignored->Boost.StatType)});
        values.push_back(
            {"BOOST_CATEGORY", Keys::GetBoostTranslation(ignored->Boost.Amount > 0 ? "positive" : "negative")});
    } else if (effect.Step == "StepMimicTamer") {
        const auto* mimicked = data.Try<Custom::TAMERMIMICEVENTDATA>();
        if (!mimicked) return false;
        values.push_back({"TAMER_SKILL", Keys::GetTamerSkillTranslation(mimicked->CopySkillId.ToString())});
    } else if (effect.Step == "StepModifySkillsCooldown") {
        const auto* change = data.Try<Custom::MODIFYSKILLSCOOLDOWNEVENTDATA>();
        const int32_t amount = change ? change->Cooldown : 0;
        values.push_back({"AMOUNT", (amount > 0 ? "+" : "") + std::to_string(amount)});
    }
    return true;
}

SimulationModule* Simulation() {
    return GameCore::Simulation();
}

}  // namespace

// --- Skills ---

void BattleSkillMessageUI::InitialSetup() {
    _canvasGroup->SetAlpha(0);
    _tamerHideSequence->SetOnHidePosition();
    _messageHideSequence->SetOnHidePosition();
}

void BattleSkillMessageUI::MonoDestroy() {
    KillTween(_sequence);
}

void BattleSkillMessageUI::InstantiateTamer(SimKit::EntityRef monster) {
    ObjectsUtils::DestroyAllChildrenImmediate(*_modelContainer);
    _skeletonGraphic = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    BattlePlayerState* player = nullptr;
    if (!view || !view->State().TryGetPlayerOfMonster(monster, player)) return;
    const TamerData* tamer = GameDataModule::FindItem<TamersData>(player->TamerId);
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    if (!tamer || !assets) return;
    const auto background = std::ranges::find(_rarityBackgrounds, tamer->Rarity, &RarityBG::Rarity);
    if (_rarityBackground && background != _rarityBackgrounds.end()) _rarityBackground->SetSprite(background->Sprite);
    BattleSceneAssetsLoader::TemplatePtr model;
    if (!assets->TryGetTamerUIModel(tamer->Id(), model)) return;
    const Engine::SceneObject* made = ObjectsUtils::AddStretched(model, *_modelContainer);
    _skeletonGraphic = made ? made->GetInChildren<Engine::SkeletonGraphic>() : nullptr;
    if (_skeletonGraphic && _skeletonGraphic->IsValid()) _skeletonGraphic->State().Set(0, "attack", false);
}

void BattleSkillMessageUI::Move(bool shown, float duration) {
    _isEnable = shown;
    KillTween(_sequence);
    const auto fade = Engine::Sequence::Make();
    fade->Join(FadeTo(_canvasGroup.Get(), shown ? 1 : 0, duration));
    if (_skeletonGraphic) fade->Join(FadeTo(_skeletonGraphic.Get(), shown ? 1 : 0, duration));
    if (!shown) fade->OnComplete([this] { Owner().Destroy(); });
    _sequence = TweenExt::Run(fade, this, UpdateMode::Any);
    _tamerHideSequence->Set(!shown, duration);
    _messageHideSequence->Set(!shown, duration);
}

void BattleSkillMessageUI::Show(const std::string& title, const std::string& message) {
    if (_isEnable) return;
    Move(true, _animEnterDuration);
    _message->SetText(message);
    _titleMessage->SetText(title);
}

void BattleSkillMessageUI::Hide() {
    if (_isEnable) Move(false, _animExitDuration);
}

void BattleSkillMessageControllerUI::MonoAwake() {
    if (Simulation())
        _skillEvents = Simulation()->Callbacks().Subscribe<EventOnSkillEvent>(
            [this](EventOnSkillEvent& event) { OnSkillEvent(event); });
}

void BattleSkillMessageControllerUI::MonoStart() {
    auto* const mock = Core::GetModule<TimelineEventsMock>();
    if (!mock) return;
    _mockListener = mock->OnTimelineEvent.Subscribe([this](const TimelineEventsMock::TimelineEvent& event) {
        if (event.EventName == "skill_launched") HideAll();
        if (event.EventName != "skill_start") return;
        if (BattleSkillMessageUI* banner = AddBanner(true)) banner->Show("placeholder", "placeholder");
    });
}

void BattleSkillMessageControllerUI::HideAll() {
    for (const auto& shown : std::exchange(_instances, {}))
        if (shown) shown->Hide();
}

BattleSkillMessageUI* BattleSkillMessageControllerUI::AddBanner(bool isLocal) {
    BattleSkillMessageUI* banner =
        GetWorld().Instantiate(isLocal ? _skillLocalMessageTemplate : _skillRemoteMessageTemplate, &Owner());
    if (!banner) return nullptr;
    banner->Owner().Stretch();
    _instances.emplace_back(banner);
    return banner;
}

void BattleSkillMessageControllerUI::OnSkillEvent(const EventOnSkillEvent& event) {
    BattleViewController* view = BattleUIUtils::View();
    BattleMonsterState* monster = nullptr;
    if (!view || !view->State().TryGetMonster(event.MonsterRef, monster)) return;
    if (event.EventType == SkillEventType::Launched) return HideAll();
    SimFrame* frame = nullptr;
    if (event.EventType != SkillEventType::Start || !BattleUIUtils::TryGetFrame(frame)) return;
    const SkillAsset* skill = event.SourceData.GetSkillDefinition(*frame);
    if (!skill) return;
    const bool isTurned = view->IsSpectating() && view->SpectatorPerspective() != 0;
    BattleSkillMessageUI* const banner = AddBanner(monster->IsLocalTeam != isTurned);
    if (!banner) return;
    banner->InstantiateTamer(event.MonsterRef);
    const Keys::LocKeyValue values[] = {{"monsterName", monster->GetName()},
                                        {"skillName", Keys::GetSkillTranslation(skill->Id()) + "!"}};
    BattlePlayerState* player = nullptr;
    const bool hasPlayer = view->State().TryGetPlayerOfMonster(event.MonsterRef, player);
    banner->Show(hasPlayer ? player->Nickname : "", Keys::GetUseSkillTranslation(values));
}

// --- Effects ---

void BattleSourceMessageUI::Show(const std::string& title, const std::string& description, const TemplatePtr& icon,
                                 IconMode iconMode) {
    if (_isShow) return;
    _isShow = true;
    _hideSequence->SetInitialPosition();
    _hideSequence->SetOnHidePosition();
    _description->SetText(description);
    _title->SetText(title);
    _skillIconObject->SetActive(icon && iconMode == IconMode::Skill);
    Engine::SceneObject& parent = iconMode == IconMode::Skill    ? *_skillIconContainer
                                  : iconMode == IconMode::Ostrel ? *_ostrelIconContainer
                                                                 : *_iconContainer;
    if (icon) ObjectsUtils::AddStretched(icon, parent);
    KillTween(_hideShowSequence);
    _hideSequence->Set(false, _animationDuration);
    _canvasGroup->SetAlpha(0);
    _hideShowSequence = TweenExt::Run(FadeTo(_canvasGroup.Get(), 1, _animationDuration), this, UpdateMode::Any);
}

void BattleSourceMessageUI::Hide() {
    if (!_isShow) return;
    _isShow = false;
    KillTween(_hideShowSequence);
    _hideSequence->Set(true, _animationDuration);
    _hideShowSequence = FadeTo(_canvasGroup.Get(), 0, _animationDuration);
    _hideShowSequence->OnComplete([this] { Owner().Destroy(); });
    TweenExt::Run(_hideShowSequence, this, UpdateMode::Any);
}

void BattleSourceMessageUI::MonoDestroy() {
    KillTween(_hideShowSequence);
}

void BattleSourceMessageControllerUI::InitialSetup() {
    ObjectsUtils::DestroyAllChildrenImmediate(*_localPivot);
    ObjectsUtils::DestroyAllChildrenImmediate(*_remotePivot);
}

void BattleSourceMessageControllerUI::MonoAwake() {
    if (!Simulation()) return;
    _showEvents = Simulation()->Callbacks().Subscribe<EventOnShowBattleStepSource>(
        [this](EventOnShowBattleStepSource& event) { OnShow(event); });
    // One effect's end takes all cards away.
    _hideEvents =
        Simulation()->Callbacks().Subscribe<EventOnHideBattleStepSource>([this](EventOnHideBattleStepSource&) {
            for (const auto& card : std::exchange(_instances, {}))
                if (card) card->Hide();
        });
}

void BattleSourceMessageControllerUI::MonoDestroy() {
    _showEvents.Dispose();
    _hideEvents.Dispose();
}

void BattleSourceMessageControllerUI::OnShow(const EventOnShowBattleStepSource& event) {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    const auto* effect = std::ranges::find(Effects, event.EffectType, &Effect::Step);
    if (!view || effect == std::end(Effects) || !BattleUIUtils::TryGetFrame(frame)) return;

    const auto& targets = event.StepData.Targets;
    const SimKit::EntityRef target = targets[0];
    Cause cause = DescribeCause(*frame, event.SourceData, target);
    std::string key = effect->Key;
    std::vector<Keys::LocKeyValue> values{{"SOURCE", cause.Name}};
    if (!cause.Type.empty()) values.push_back({"SOURCE_TYPE", cause.Type});
    if (cause.Name.empty() || !TryGetDetails(*frame, *effect, event.SourceData, event.StepData.CustomData, key, values))
        return;

    const auto count = std::count_if(std::begin(targets), std::end(targets), [](auto entity) { return bool(entity); });
    const bool isGivenToOne =
        effect->Step == "StepStatusAdd" && count == 1 && event.SourceData.Field() != Source::TRAIT;
    if (effect->Told == Side::OfTarget || isGivenToOne) cause.Team = TeamOf(*frame, target);
    if (effect->Told == Side::OfOwner) cause.Team = event.SourceData.GetOwnerTeam(*frame);
    const std::string message = Keys::GetBattleMessageTranslation(key, values);
    if (!cause.Team || message.empty()) return;

    const bool isLocal = cause.Team == view->State().GetLocalTeamState().EntityRef;
    BattleSourceMessageUI* card =
        GetWorld().Instantiate(isLocal ? _localSourceMessageTemplate : _remoteSourceMessageTemplate,
                               (isLocal ? _localPivot : _remotePivot).Get());
    if (!card) return;
    card->Owner().Stretch();
    card->Show(cause.Title, message, cause.Icon, cause.Mode);
    _instances.emplace_back(card);
}

}  // namespace Ostrels
