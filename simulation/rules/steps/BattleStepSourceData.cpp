/*
 * Answers questions about what caused a step: who owns it, whether that owner still takes part,
 * and which asset and abilities belong to it. The source holds at most one record, told apart by
 * Field. Owner, team and player all follow from GetOwnerEntityRef, while TryGetAbilitiesInstances
 * uses the record as a key to find the live abilities on that owner.
 */
#include "simulation/schema/BattleStepSourceData.h"

#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/StatusUtils.h"

namespace Ostrels {

namespace {

// Calls function with the record that is held; without one, the fallback is the answer. Every record but a bare entity
// has an OwnerRef.
template <class Result, class Function>
Result Visit(const BattleStepSourceData& source, Result fallback, Function&& function) {
    using Source = BattleStepSourceData;
    // The function is compiled for each record type listed, so it must accept them all. USESKILL
    // is unwrapped to the skill inside it. A bare entity, BATTLE and an empty source end in the
    // fallback.
    switch (source.Field()) {
        case Source::STATUS:
            return function(*source.Try<Source::STATUS>());
        case Source::ACCESSORY:
            return function(*source.Try<Source::ACCESSORY>());
        case Source::SKILL:
            return function(*source.Try<Source::SKILL>());
        case Source::USESKILL:
            return function(source.Try<Source::USESKILL>()->SkillInstance);
        case Source::BOOST:
            return function(*source.Try<Source::BOOST>());
        case Source::STAGE:
            return function(*source.Try<Source::STAGE>());
        case Source::TRAIT:
            return function(*source.Try<Source::TRAIT>());
        case Source::TAMER:
            return function(*source.Try<Source::TAMER>());
        case Source::TAMERSKILL:
            return function(*source.Try<Source::TAMERSKILL>());
        default:
            return fallback;
    }
}

}  // namespace

EntityRef BattleStepSourceData::GetOwnerEntityRef() const {
    // A bare entity is its own owner and has to be taken before Visit, which would answer with the
    // fallback.
    if (const EntityRef* monsterRef = Try<MONSTERREF>()) return *monsterRef;
    return Visit(*this, EntityRef{}, [](const auto& record) { return record.OwnerRef; });
}

// For a status or boost this is the one who brought it about, not the one who bears it: with A's
// status on B, the owner is B and the cause is A. An unset CausedByRef comes back as it is,
// without falling back to the owner.
EntityRef BattleStepSourceData::GetCausedEntityRef() const {
    if (const StatusInstance* status = Try<STATUS>()) return status->CausedByRef;
    if (const BoostInstance* boost = Try<BOOST>()) return boost->CausedByRef;
    return GetOwnerEntityRef();
}

// BATTLE and an empty source both count as None, so IsOnBattle and IsAlive also check Field to
// tell them apart. A new kind of record needs a case here and in Visit.
BattleStepOwnerType BattleStepSourceData::GetOwnerType() const {
    switch (Field()) {
        case STATUS:
        case ACCESSORY:
        case SKILL:
        case USESKILL:
        case BOOST:
        case TRAIT:
        case MONSTERREF:
            return BattleStepOwnerType::Monster;
        case STAGE:
            return BattleStepOwnerType::Stage;
        case TAMER:
        case TAMERSKILL:
            return BattleStepOwnerType::Tamer;
        default:
            return BattleStepOwnerType::None;
    }
}

EntityRef BattleStepSourceData::GetOwnerTeam(SimFrame& f) const {
    return EntityUtils::GetTeamRef(f, GetOwnerEntityRef());
}

EntityRef BattleStepSourceData::GetOwnerPlayer(SimFrame& f) const {
    return EntityUtils::GetPlayerRef(f, GetOwnerEntityRef());
}

int BattleStepSourceData::GetTurnsActive() const {
    const StatusInstance* status = Try<STATUS>();
    return status ? status->TurnsActive : 0;
}

bool BattleStepSourceData::TryGetSkillDefinition(SimFrame& f, SkillAsset*& skill) const {
    // At most one of the two lookups below can hit, since a source holds one record. The result is
    // also false when that skill's asset is not found.
    skill = nullptr;
    if (const UseSkillInstance* use = Try<USESKILL>()) skill = use->GetSkillDefinition(f);
    if (const SkillInstance* instance = Try<SKILL>()) skill = instance->GetSkillDefinition(f);
    return skill != nullptr;
}

int64_t BattleStepSourceData::GetAssetGuid() const {
    return Visit(*this, int64_t{0}, []<class T>(const T& record) {
        // A status names its asset differently, and a TamerInstance is given 0, the same answer as
        // a source without a record.
        if constexpr (std::is_same_v<T, StatusInstance>)
            return record.StatusAsset.Id;
        else if constexpr (std::is_same_v<T, TamerInstance>)
            return int64_t{0};
        else
            return record.Asset.Id;
    });
}

bool BattleStepSourceData::TryGetAbilitiesInstances(SimFrame& f, AbilitiesInstances*& instances) const {
    instances = nullptr;
    const EntityRef ownerRef = GetOwnerEntityRef();
    // Finds the skill by its slot on the owner, so the caller gets the abilities in use and not
    // those in the record.
    const auto ofSkill = [&](const SkillInstance& used) {
        SkillInstance* live;
        const BattleMonster* monster = f.Get<BattleMonster>(ownerRef);
        if (monster && monster->TryGetSkillInstancePtr(f, used.SkillSlot, live)) instances = &live->Abilities;
    };
    switch (Field()) {
        case STATUS: {
            StatusInstance* live;
            if (StatusUtils::TryGetStatus(f, Try<STATUS>()->StatusAsset, ownerRef, live, Try<STATUS>()->Id))
                instances = &live->Ability;
            break;
        }
        case ACCESSORY: {
            AccessoryInstance* live;
            const Accessories* accessories = f.Get<Accessories>(ownerRef);
            if (accessories && accessories->TryGetAccessoryInstance(f, Try<ACCESSORY>()->Id, live))
                instances = &live->Abilities;
            break;
        }
        case SKILL:
            ofSkill(*Try<SKILL>());
            break;
        case USESKILL:
            ofSkill(Try<USESKILL>()->SkillInstance);
            break;
        case STAGE: {
            BattleStageInstance* live;
            const BattleStage* stage = f.Get<BattleStage>(ownerRef);
            if (stage && stage->TryGetInstance(f, live)) instances = &live->Abilities;
            break;
        }
        case TRAIT:
            if (Trait* trait = f.Get<Trait>(ownerRef)) instances = &trait->Data.Abilities;
            break;
        case TAMERSKILL: {
            const BattleTamer* tamer = f.Get<BattleTamer>(ownerRef);
            const int slot = Try<TAMERSKILL>()->Slot;
            // Slot serves as the index, which StepMimicTamer keeps true when it replaces the list.
            // If three skills gave way to one, a source with Slot 2 fails the test 2 < 1 and
            // yields nothing.
            if (tamer && slot < f.Resolve(tamer->Skills).Count()) instances = &f.Resolve(tamer->Skills)[slot].Abilities;
            break;
        }
        default:
            break;
    }
    return instances != nullptr;
}

bool BattleStepSourceData::IsOnBattle(SimFrame& f) const {
    if (GetOwnerType() == BattleStepOwnerType::Monster) return f.Has<OnBattle>(GetOwnerEntityRef());
    // A stage, a tamer and the battle itself count as present throughout; an empty source does
    // not.
    return GetOwnerType() != BattleStepOwnerType::None || Field() == BATTLE;
}

bool BattleStepSourceData::IsAlive(SimFrame& f) const {
    if (GetOwnerType() == BattleStepOwnerType::Monster) return EntityUtils::IsValidMonster(f, GetOwnerEntityRef());
    return GetOwnerType() != BattleStepOwnerType::None || Field() == BATTLE;
}

FixedString64 BattleStepSourceData::GetTimelineName(SimFrame& f, std::string_view abilityName) const {
    const Asset* asset = f.FindAsset(GetAssetGuid());
    if (!asset) return {};
    // Path "a/burn" and ability "Tick" give "a/burn_Tick". A std::string holds it first so that
    // its length can be tested before the conversion.
    const std::string name = asset->Path + "_" + std::string(abilityName);
    if (FixedString64::CanHold(name)) return name;
    Log::Error("The timeline name {0} is too long", name);
    return {};  // the step's own timeline plays instead
}

}  // namespace Ostrels
