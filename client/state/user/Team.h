#pragma once
#include <string>
#include <vector>

#include "client/state/user/UserItem.h"
#include "client/state/user/UserMonsterPreset.h"
#include "client/state/user/UserTamer.h"

namespace Ostrels {

class TamerSkillData;

/// What the player takes into a match: a tamer, the tamer's skill and creatures in their order. It knows its parts by
/// id; the inventory and the training center have them.
class Team : public AnswerRecord<Team> {
public:
    std::string Id;  // empty until the backend has made the team
    std::string UserId;
    std::string Name;
    int32_t Order = 0;    // among the player's teams
    std::string TamerId;  // inventory entries
    std::string SkillId;  // may be empty

    static const std::shared_ptr<Team>& DEFAULT();
    /// With its tamer and skill.
    std::shared_ptr<Team> MakeCopy() const;

    bool Exists() const { return !Id.empty(); }
    /// By the backend's word and by that of its presets when it was read.
    bool IsValid() const { return _isValid && _allPresetsAreValid; }
    /// Without those that are gone. The list is made anew by every call.
    const std::vector<UserMonsterPresetPtr>& Presets() const;

    // The parts, found in the inventory at the first question. One that is missing is an empty one.
    void InitializeTamer();
    void InitializeSkill();
    const UserTamerPtr& GetTamer();
    const UserItemPtr& GetSkill();
    /// Null without a skill.
    const TamerSkillData* GetSkillData();

    bool HasMonster(const std::string& monsterId) const;
    /// False and an empty preset when no preset is of that creature.
    bool TryGetPreset(const std::string& monsterId, UserMonsterPresetPtr& preset) const;
    bool TryGetPreset(const MonsterData& monster, UserMonsterPresetPtr& preset) const;

    void ReplacePreset(const UserMonsterPreset& oldPreset, const UserMonsterPreset& newPreset);
    void ReplaceTamer(const std::string& tamerId);
    void ReplaceSkill(const std::string& skillId);
    /// False when one of them is not in the team.
    bool SwapMonsters(const std::string& firstMonster, const std::string& secondMonster);
    void ChangeName(const std::string& newName) { Name = newName; }

    void Deserialize(const JsonNode& json);
    JsonNode Serialize() const;

private:
    friend class AnswerRecord<Team>;
    void CheckPresets();
    /// The place in the team of the first preset of that creature, or -1.
    ptrdiff_t FindMonster(const std::string& monsterId) const;

    UserTamerPtr _tamer;
    UserItemPtr _skill;
    std::vector<std::string> _presets;
    mutable std::vector<UserMonsterPresetPtr> _auxPresets;
    bool _isValid = false;
    bool _allPresetsAreValid = false;

    static constexpr std::tuple Fields{AnswerField{"id", &Team::Id},
                                       AnswerField{"user_id", &Team::UserId},
                                       AnswerField{"name", &Team::Name},
                                       AnswerField{"order", &Team::Order, -1},
                                       AnswerField{"tamer_id", &Team::TamerId},
                                       AnswerField{"skill_id", &Team::SkillId},
                                       AnswerField{"presets_ids", &Team::_presets},
                                       AnswerField{"is_valid", &Team::_isValid}};
};
using TeamPtr = std::shared_ptr<Team>;

}  // namespace Ostrels
