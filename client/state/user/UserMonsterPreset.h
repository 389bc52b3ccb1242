#pragma once
#include <functional>
#include <string>
#include <vector>

#include "client/state/user/UserItem.h"
#include "client/state/user/UserMonster.h"
#include "engine/world/Event.h"
#include "framework/services/http/RequestHandle.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

/// A way to play one of the player's creatures: its skin, accessories, skills and name. Slots count from 0. Screens
/// edit presets in place and then save them through UserMonsterPresets.
class UserMonsterPreset : public AnswerRecord<UserMonsterPreset>,
                          public std::enable_shared_from_this<UserMonsterPreset> {
public:
    static constexpr int32_t MAX_ACCESSORIES = 2;
    static constexpr int32_t MAX_SKILLS = 4;
    using Ptr = std::shared_ptr<UserMonsterPreset>;
    using Action = std::function<void()>;

    std::string Id;  // empty until the backend has made the preset
    std::string UserId;
    std::string Name;
    std::string MonsterKey;
    std::string SkinId;  // an inventory entry; empty for the creature's own look
    bool IsFavorite = false;
    bool IsValid = true;  // holds at least one skill
    int32_t Order = 10;   // among the presets of one creature

    UserMonsterPreset() = default;
    /// A new preset of that creature.
    explicit UserMonsterPreset(const MonsterData& monster);
    Ptr MakeCopy() const;
    /// Takes over everything that the preset editor changes. The star is none of it: it is saved at once.
    void TakeBuild(const UserMonsterPreset& other);

    bool Exists() const { return !Id.empty(); }
    bool HasSkin() const { return !SkinId.empty(); }
    /// A blank one, with an error in the log, for an unknown creature.
    const MonsterData& Monster() const;
    int32_t Hp() const;
    int32_t Sp() const;
    int32_t Attack() const;
    int32_t Defense() const;
    int32_t Speed() const;

    void SetMonster(const std::string& key) { MonsterKey = key; }
    void SetSkin(const std::string& skinId) { SkinId = skinId; }
    /// Nothing in place of an id empties the slot.
    void SetAccessory(int32_t slot, const std::string& itemId);
    void SetSkill(int32_t slot, const std::string& skillId);

    // These save at once. A failure shows the backend's message and takes the change back.
    void SetFavorite(bool isFavorite, Action onSuccess = {}, Action onFail = {});
    /// Saves only when asked to; without a change nothing happens, also no callback.
    void SetName(const std::string& name, bool updateImmediately, Action onSuccess = {}, Action onFail = {});
    void UpdatePreset(Action onSuccess = {}, Action onFail = {});

    /// The creature as the player owns it. False, with an error in the log, when it is not owned.
    bool TryGetUserMonster(UserMonsterPtr& monster) const;
    UserMonsterPtr GetUserMonster() const;

    /// Everything that the creature can learn; skills that it has not learned have no id.
    std::vector<EquipSkillPtr> GetLearnSetSkills() const;
    /// One entry for each slot, EquipSkill::DEFAULT for an empty one; skills that are not learned are left out.
    std::vector<EquipSkillPtr> GetEquippedSkills() const;
    /// The same without empty slots.
    std::vector<EquipSkillPtr> GetMonsterSkills() const;
    int32_t ValidSkillsCount() const;
    /// EquipSkill::DEFAULT for an empty slot.
    bool TryGetSkill(int32_t slot, EquipSkillPtr& skill) const;
    bool TryGetSkillById(const std::string& skillId, EquipSkillPtr& skill) const;
    /// Slot -1 when no slot holds it.
    bool TryGetSkillSlot(const EquipSkill& skill, int32_t& slot, EquipSkillPtr& found) const;

    /// One entry for each slot, UserItem::DEFAULT for an empty one and for an item that is gone.
    std::vector<UserItemPtr> GetAccessories() const;
    bool HasAccessory(const std::string& itemId) const;
    bool TryGetAccessory(int32_t slot, UserItemPtr& item) const;
    /// Slot -1 when no slot holds it.
    bool TryGetAccessorySlot(const std::string& itemId, int32_t& slot, UserItemPtr& item) const;
    /// UserItem::DEFAULT without a skin.
    bool TryGetSkin(UserItemPtr& skin) const;
    /// Names the pictures and the model: the skin, else the creature.
    std::string GetAssetId() const;

    bool IsValidPreset() const;
    void SetValid() { IsValid = IsValidPreset(); }
    /// The stat with the accessories: the changed base, what comes on top, and the sum as result.
    int32_t GetStatWithAccessories(StatType stat, int32_t& modifiedBase, int32_t& modifier) const;

    /// The creature as a match wants it.
    BattleSetup::SimMonster GetSimMonster() const;

    void Deserialize(const JsonNode& json);
    JsonNode Serialize() const;

private:
    friend class AnswerRecord<UserMonsterPreset>;

    std::vector<std::string> _accessories;
    std::vector<std::string> _skills;

    static constexpr std::tuple Fields{AnswerField{"id", &UserMonsterPreset::Id},
                                       AnswerField{"user_id", &UserMonsterPreset::UserId},
                                       AnswerField{"name", &UserMonsterPreset::Name},
                                       AnswerField{"ostrel_key", &UserMonsterPreset::MonsterKey},
                                       AnswerField{"skin_id", &UserMonsterPreset::SkinId},
                                       AnswerField{"is_favorite", &UserMonsterPreset::IsFavorite},
                                       AnswerField{"is_valid", &UserMonsterPreset::IsValid, true},
                                       AnswerField{"accessories_ids", &UserMonsterPreset::_accessories},
                                       AnswerField{"skills_ids", &UserMonsterPreset::_skills},
                                       AnswerField{"order", &UserMonsterPreset::Order, 10}};
};
using UserMonsterPresetPtr = UserMonsterPreset::Ptr;

/// All presets of the player.
class UserMonsterPresets {
public:
    Engine::Event<UserMonsterPresets&> OnPresetsInitialized;
    Engine::Event<UserMonsterPresets&> OnPresetsUpdated;
    Engine::Event<UserMonsterPresets&> OnPresetsCreated;
    /// After each of these.
    Engine::Event<UserMonsterPresets&> OnChanged;

    const std::vector<UserMonsterPresetPtr>& List() const { return _presets.List(); }
    bool TryGetPresetById(const std::string& id, UserMonsterPresetPtr& preset) const {
        return _presets.TryGet(id, preset);
    }
    /// Null, with an error in the log, when there is none.
    UserMonsterPresetPtr GetPresetById(const std::string& id) const;
    /// By their order.
    std::vector<UserMonsterPresetPtr> GetPresetsByMonster(const std::string& monsterKey) const;
    /// The first preset that holds this accessory.
    bool TryGetPresetIfItemIsEquipped(const std::string& itemId, UserMonsterPresetPtr& preset) const;

    void SetPresetAsValid(const std::string& id, bool sendEvent);
    /// The change shows at once. A failure loads what the backend has.
    RequestHandlePtr<UserMonsterPresetPtr> UpdatePreset(const UserMonsterPresetPtr& preset);
    /// The new preset comes with the answer.
    RequestHandlePtr<UserMonsterPresetPtr> CreatePreset(const UserMonsterPresetPtr& preset);

    void Deserialize(const JsonNode& list);

private:
    void Tell(const Engine::Event<UserMonsterPresets&>& event) {
        event.Raise(*this);
        OnChanged.Raise(*this);
    }

    RecordsById<UserMonsterPreset> _presets;
};

}  // namespace Ostrels
