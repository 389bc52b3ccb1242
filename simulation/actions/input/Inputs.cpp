#include "simulation/actions/input/Inputs.h"

namespace Ostrels::Inputs {

namespace {
void SetType(Input& input, InputType type) {
    input.Type = static_cast<uint8_t>(type);
}

template <class Matches>
bool FindMonster(SimFrame& f, uint8_t monsterIndex, EntityRef& found, Matches&& matches) {
    found = {};
    for (auto [monsterRef, monster] : f.Each<BattleMonster>())
        if (monster->Index == monsterIndex && matches(*monster)) return found = monsterRef, true;
    return false;
}
}  // namespace

void EncodeValue(uint16_t& value, uint8_t item) {
    value |= static_cast<uint16_t>(1u << (item % 32));
}

void EncodeValue(uint16_t& value, std::span<const uint8_t> items) {
    for (const uint8_t item : items) EncodeValue(value, item);
}

void DecodeList(SimFrame& f, uint16_t value, ListPtr<uint8_t> items) {
    for (uint8_t i = 0; i < 16; ++i)
        if (value >> i & 1) f.Resolve(items).Add(i);
}

std::vector<uint8_t> GetTargets(const Input& input) {
    std::vector<uint8_t> targets;
    for (uint8_t i = 0; i < 16; ++i)
        if (input.Targets >> i & 1) targets.push_back(i);
    return targets;
}

void SelectSkill(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot) {
    uint8_t index;
    if (!TryGetMonsterIndex(f, monsterRef, index)) return;
    SetType(input, InputType::SelectSkill);
    input.Param1 = index;
    input.Param2 = skillSlot;
}

void SelectMonster(Input& input, SimFrame& f, EntityRef monsterRef) {
    uint8_t index;
    if (!TryGetMonsterIndex(f, monsterRef, index)) return;
    SetType(input, InputType::SelectMonster);
    input.Param1 = index;
}

void SelectSkillTargets(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot,
                        std::span<const uint8_t> slots) {
    uint8_t index;
    if (!TryGetMonsterIndex(f, monsterRef, index)) return;
    SetType(input, InputType::SelectSkillTargets);
    input.Param1 = index;
    input.Param2 = skillSlot;
    EncodeValue(input.Targets, slots);
}

void SelectSwitchBenchMonster(Input& input, SimFrame& f, EntityRef selectedMonsterRef, EntityRef benchMonsterRef) {
    uint8_t index;
    const OnBattle* onBattle = f.Get<OnBattle>(selectedMonsterRef);
    if (!onBattle || !TryGetMonsterIndex(f, benchMonsterRef, index)) return;
    SetType(input, InputType::SelectSwitchBenchMonster);
    input.Param1 = index;
    input.Param2 = onBattle->SlotId;
}

void SelectSwitch(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot) {
    uint8_t index;
    if (!TryGetMonsterIndex(f, monsterRef, index)) return;
    SetType(input, InputType::SelectSwitch);
    input.Param1 = index;
    input.Param2 = skillSlot;
}

void Switch(Input& input, SimFrame& f, EntityRef benchMonsterRef, uint8_t targetSlotId, uint8_t skillSlot) {
    uint8_t index;
    if (!TryGetMonsterIndex(f, benchMonsterRef, index)) return;
    SetType(input, InputType::Switch);
    input.Param1 = skillSlot;  // the other way round than in SelectSwitchBenchMonster
    input.Param2 = targetSlotId;
    EncodeValue(input.Targets, index);
}

void ForceSwitch(Input& input, SimFrame& f, std::span<const EntityRef> benchMonsterRefs) {
    SetType(input, InputType::ForceSwitch);
    uint8_t index;
    for (const EntityRef monsterRef : benchMonsterRefs)
        if (TryGetMonsterIndex(f, monsterRef, index)) EncodeValue(input.Targets, index);
}

void CancelAction(Input& input, SimFrame& f, EntityRef monsterRef) {
    SetType(input, InputType::CancelAction);
    uint8_t index;
    if (TryGetMonsterIndex(f, monsterRef, index)) input.Param1 = index;
}

void CancelSwitch(Input& input) {
    SetType(input, InputType::CancelSwitch);
}
void EndOfTurn(Input& input) {
    SetType(input, InputType::EndOfTurn);
}
void SelectNextMonster(Input& input) {
    SetType(input, InputType::SelectNextMonster);
}
void SelectPreviousMonster(Input& input) {
    SetType(input, InputType::SelectPreviousMonster);
}

bool TryGetMonsterIndex(SimFrame& f, EntityRef monsterRef, uint8_t& index) {
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    index = monster ? monster->Index : 255;
    return monster != nullptr;
}

bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, EntityRef battlePlayerRef, EntityRef& monsterRef) {
    return FindMonster(f, monsterIndex, monsterRef,
                       [&](const BattleMonster& monster) { return monster.BattlePlayerRef == battlePlayerRef; });
}

bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, PlayerRef playerRef, EntityRef& monsterRef) {
    return FindMonster(f, monsterIndex, monsterRef,
                       [&](const BattleMonster& monster) { return monster.GetSimPlayer(f) == playerRef; });
}

}  // namespace Ostrels::Inputs
