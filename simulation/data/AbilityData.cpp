#include "simulation/data/AbilityData.h"

namespace Ostrels {

using Policy = JSONFieldNotFound;

namespace {

std::vector<std::string> GetConditionals(const Common::JsonNode& data, std::string_view key) {
    std::string text;
    std::vector<std::string> ids;
    if (!JSONUtils::GetField(data, text, key, Policy::None)) return ids;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(',', start), text.size());
        std::string_view piece(text.data() + start, end - start);
        const size_t first = piece.find_first_not_of(" \t\r\n");
        const size_t last = piece.find_last_not_of(" \t\r\n");
        ids.emplace_back(first == std::string_view::npos ? "" : piece.substr(first, last - first + 1));
        start = end + 1;
    }
    return ids;
}

}  // namespace

void AbilityData::ItemDeserialize(const Common::JsonNode& data) {
    JSONUtils::GetField(data, _key, "abilityKey", Policy::LogError);
    CustomLoad(data);
}

void AbilityContainerData::Deserialize(const Common::JsonNode& data) {
    if (!JSONUtils::GetField(data, _id, "id", Policy::None))
        throw std::runtime_error("AbilityContainerData: Missing id field, ignoring data.");
    JSONUtils::GetField(data, _target, "targets", Policy::None);
    JSONUtils::GetField(data, _trigger, "trigger", Policy::None);
    _invokerConditionals = GetConditionals(data, "invoker");
    _containerConditionals = GetConditionals(data, "container");
    _contextConditionals = GetConditionals(data, "context");
}

void SkillAbilityContainerData::Deserialize(const Common::JsonNode& data) {
    AbilityContainerData::Deserialize(data);
    bool onHit = false;
    JSONUtils::GetField(data, onHit, "applyOnHit", Policy::None);
    _trigger = onHit ? AbilityTrigger::OnMonsterUseSkillHit : AbilityTrigger::OnMonsterUseSkillAbility;
}

}  // namespace Ostrels
