#pragma once
#include "simulation/schema/FixedString64.h"
#include "simulation/schema/Instances.h"
#include "simulation/schema/TaggedUnion.h"

namespace Ostrels {

enum class BattleStepOwnerType : int32_t { None = 0, Monster = 1, Stage = 2, Tamer = 3 };

// What caused an effect: a copy of the skill, status, boost and so on, as it was then.
struct BattleStepSourceData
    : TaggedUnion<BattleStepSourceData, 443, UnionMember<"_Status", StatusInstance>,
                  UnionMember<"_Accessory", AccessoryInstance>, UnionMember<"_Skill", SkillInstance>,
                  UnionMember<"_UseSkill", UseSkillInstance>, UnionMember<"_Boost", BoostInstance>,
                  UnionMember<"_Stage", BattleStageInstance>, UnionMember<"_Trait", TraitInstance>,
                  UnionMember<"_MonsterRef", EntityRef>, UnionMember<"_Tamer", TamerInstance>,
                  UnionMember<"_TamerSkill", TamerSkillInstance>, UnionMember<"_Battle", EntityRef>> {
    enum Tag : int32_t {
        NONE = 0,
        STATUS = 1,
        ACCESSORY = 2,
        SKILL = 3,     // a creature's skill
        USESKILL = 4,  // one use of a skill
        BOOST = 5,
        STAGE = 6,
        TRAIT = 7,
        MONSTERREF = 8,
        TAMER = 9,
        TAMERSKILL = 10,
        BATTLE = 11  // the battle as such: the entity of BattleState
    };

    EntityRef GetOwnerEntityRef() const;
    EntityRef GetCausedEntityRef() const;
    BattleStepOwnerType GetOwnerType() const;
    EntityRef GetOwnerTeam(SimFrame& frame) const;
    EntityRef GetOwnerPlayer(SimFrame& frame) const;
    int GetTurnsActive() const;
    bool TryGetSkillDefinition(SimFrame& frame, SkillAsset*& skill) const;
    int64_t GetAssetGuid() const;
    // Of the live record in the frame, not of this copy.
    bool TryGetAbilitiesInstances(SimFrame& frame, AbilitiesInstances*& abilitiesInstances) const;
    bool IsOnBattle(SimFrame& frame) const;
    bool IsAlive(SimFrame& frame) const;
    FixedString64 GetTimelineName(SimFrame& frame, std::string_view abilityName) const;
};

// A record with abilities as a cause. How often they were used stays with the live record.
template <int32_t Tag, class T>
BattleStepSourceData SourceOf(T record) {
    record.Abilities.Abilities = {};
    return BattleStepSourceData::Of<Tag>(record);
}

// The layout that every peer shares.
static_assert(sizeof(StatusInstance) == 48 && sizeof(AccessoryInstance) == 40 && sizeof(SkillInstance) == 40 &&
              sizeof(UseSkillInstance) == 56 && sizeof(BoostInstance) == 32 && sizeof(BattleStageInstance) == 40 &&
              sizeof(TraitInstance) == 40 && sizeof(TamerInstance) == 16 && sizeof(TamerSkillInstance) == 40 &&
              sizeof(BattleStepSourceData) == 64);

}  // namespace Ostrels
