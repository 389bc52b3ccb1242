#include "simulation/rules/abilities/AbilityClasses.h"
#include "simulation/rules/abilities/AbilityRules.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"

namespace Ostrels {
namespace {

// Whether the one from whom the targets are measured is among them.
enum class ReferenceMode { None, OnlyReference, ExcludeReference };

ReferenceMode ReadMode(const std::string& word) {
    if (word == "only_reference") return ReferenceMode::OnlyReference;
    if (word == "exclude_reference") return ReferenceMode::ExcludeReference;
    return ReferenceMode::None;
}

TargetMonsterUtils::Filter GetFilter(SimFrame& f, const BattleStepSourceData& reference, TargetTeam targetTeam,
                                     TargetFilter targetFilter, bool includeReference) {
    TargetMonsterUtils::Filter filter = TargetMonsterUtils::AliveFilter;
    if (targetTeam == TargetTeam::Self) filter.OnlyBattleTeamRef = reference.GetOwnerTeam(f);
    if (targetTeam == TargetTeam::Other) filter.ExcludeBattleTeamRef = reference.GetOwnerTeam(f);
    filter.IncludeBenched = targetFilter == TargetFilter::OnBench || targetFilter == TargetFilter::Any;
    filter.ExcludeOnBattle = targetFilter == TargetFilter::OnBench;
    if (!includeReference) filter.ExcludeEntityRef = reference.GetOwnerEntityRef();
    return filter;
}

class MonsterTarget final : public AbilityTargetData {
    AbilityReferenceEntity _reference{};
    uint8_t _number = 0;  // at most so many, drawn; 0 = all
    TargetTeam _team{};
    TargetFilter _filter{};
    ReferenceMode _referenceMode{};

    void CustomDeserialize(const Common::JsonNode& data) override {
        std::string mode;
        ReadArguments(data, Required(_reference), Required(_number), Required(_team), Required(_filter),
                      Optional(mode));
        _referenceMode = ReadMode(mode);
    }

    bool TryGetValidTargets(SimFrame& f, const BattleStepSourceData& container, const TriggerEvent& event,
                            ListPtr<EntityRef> targetsRef) const override {
        const BattleStepSourceData reference = DataUtils::GetReferenceSource(_reference, {}, container, event);
        if (reference.Field() == 0) return false;
        const EntityRef owner = reference.GetOwnerEntityRef();
        const List<EntityRef> targets = f.Resolve(targetsRef);
        const bool ownerIsMonster = f.Has<BattleMonster>(owner);

        if (_referenceMode == ReferenceMode::OnlyReference) {
            if (!ownerIsMonster) return false;
            const TargetFilter place = f.Has<OnBattle>(owner) ? TargetFilter::OnBattle : TargetFilter::OnBench;
            if (_filter == TargetFilter::Any || _filter == place) targets.Add(owner);
            return true;
        }

        const bool includeOwner = _referenceMode == ReferenceMode::None && ownerIsMonster;
        const ListPtr<EntityRef> found =
            TargetMonsterUtils::GetMonsterTargetList(f, GetFilter(f, reference, _team, _filter, includeOwner));
        for (const EntityRef monster : f.Resolve(found)) targets.Add(monster);
        f.Free(found);
        if (_number != 0) {
            TargetMonsterUtils::Shuffle(f, targetsRef);
            while (targets.Count() > _number) targets.RemoveAt(targets.Count() - 1);
        }
        return true;
    }
};

class TamerTarget final : public AbilityTargetData {
    AbilityReferenceEntity _reference{};
    TargetTeam _team{};
    ReferenceMode _referenceMode{};

    void CustomDeserialize(const Common::JsonNode& data) override {
        std::string mode;
        ReadArguments(data, Required(_reference), Required(_team), Required(mode));
        _referenceMode = ReadMode(mode);
    }

    bool TryGetValidTargets(SimFrame& f, const BattleStepSourceData& container, const TriggerEvent& event,
                            ListPtr<EntityRef> targetsRef) const override {
        const BattleStepSourceData reference = DataUtils::GetReferenceSource(_reference, {}, container, event);
        if (reference.Field() == 0) return false;
        const EntityRef owner = reference.GetOwnerEntityRef();
        const List<EntityRef> targets = f.Resolve(targetsRef);
        if (_referenceMode == ReferenceMode::OnlyReference) {
            if (!f.Has<BattleTamer>(owner)) return false;
            targets.Add(owner);
            return true;
        }
        const EntityRef team = reference.GetOwnerTeam(f);
        for (auto [entity, tamer] : f.Each<BattleTamer>()) {
            if (_referenceMode == ReferenceMode::ExcludeReference && entity == owner) continue;
            if (_team == TargetTeam::Any || (_team == TargetTeam::Self && tamer->BattleTeamRef == team) ||
                (_team == TargetTeam::Other && tamer->BattleTeamRef != team))
                targets.Add(entity);
        }
        return true;
    }
};

// The creatures that the event itself names.
class MonsterTriggerContextTarget final : public AbilityTargetData {
    void CustomDeserialize(const Common::JsonNode&) override {}

    bool TryGetValidTargets(SimFrame& f, const BattleStepSourceData&, const TriggerEvent& event,
                            ListPtr<EntityRef> targets) const override {
        for (const EntityRef entity : event.ContextTargets)
            if (f.Has<BattleMonster>(entity)) f.Resolve(targets).Add(entity);
        return true;
    }
};

}  // namespace

void AddAbilityTargets(DataTypeClasses& classes) {
    classes.Add<MonsterTarget>();
    classes.Add<MonsterTriggerContextTarget>();
    classes.Add<TamerTarget>();
}

}  // namespace Ostrels
