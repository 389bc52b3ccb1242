#pragma once
#include <string>

#include "client/state/DataInitializer.h"
#include "client/state/user/UserMonsterPreset.h"

namespace Ostrels {

/// The player's creatures and presets, and what the preset editor's parts have selected in common: the preset that is
/// edited, and one accessory slot and one skill slot of it. Edits change the preset in memory; nothing is saved here.
class TrainingCenterModule : public DataInitializer {
public:
    Engine::Event<TrainingCenterModule&> OnInitialized;

    UserMonsterPresets& Presets() const { return *_presets; }
    Ostrels::UserMonsters& UserMonsters() const { return *_userMonsters; }

    void SetSelectedPreset(const UserMonsterPresetPtr& preset);
    /// Gives an edited preset the build that it had before. Selected or not, whoever follows it hears of that.
    void TakeBackEdits(const UserMonsterPresetPtr& preset, const UserMonsterPreset& before);
    /// Null at the start.
    const UserMonsterPresetPtr& GetSelectedPreset() const { return _selected.Preset; }

    void SelectAccessorySlot(int32_t slot);
    int32_t GetSelectedAccessorySlot() const { return _selected.AccessorySlot; }
    void SelectSkillSlot(int32_t slot);
    int32_t GetSelectedSkillSlot() const { return _selected.SkillSlot; }

    // What is selected; null when there is nothing.
    UserItemPtr GetSelectedAccessory() const;
    UserItemPtr GetSelectedSkin() const;
    /// EquipSkill::DEFAULT for an empty slot.
    EquipSkillPtr GetSelectedSkill() const;

    // Put something into the selected slot; something without an id empties it. What another slot of the preset holds
    // changes places with it.
    void ReplaceAccessory(const UserItem& accessory);
    void ReplaceSkin(const UserItem& skin);
    /// False when nothing has changed; the error then says why, if there is a reason to tell.
    bool ReplaceSkill(const EquipSkill& skill, std::string& error);

    // Listeners of the selection, which end with what they give.
    using PresetListener = std::function<void(const UserMonsterPresetPtr&)>;
    using SlotListener = std::function<void(int32_t)>;
    Engine::Subscription RegisterOnUpdatePreset(PresetListener listener) {
        return _selected.OnPresetUpdated.Subscribe(std::move(listener));
    }
    Engine::Subscription RegisterOnSelectAccessorySlot(SlotListener listener) {
        return _selected.OnSelectAccessorySlot.Subscribe(std::move(listener));
    }
    Engine::Subscription RegisterOnSelectSkillSlot(SlotListener listener) {
        return _selected.OnSelectSkillSlot.Subscribe(std::move(listener));
    }

private:
    struct EditPresetData {
        UserMonsterPresetPtr Preset;
        int32_t AccessorySlot = 0;
        int32_t SkillSlot = 0;
        Engine::Event<const UserMonsterPresetPtr&> OnPresetUpdated;
        Engine::Event<int32_t> OnSelectAccessorySlot;
        Engine::Event<int32_t> OnSelectSkillSlot;

        void UpdatePreset() const { OnPresetUpdated.Raise(Preset); }
    };

    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    std::unique_ptr<UserMonsterPresets> _presets = std::make_unique<UserMonsterPresets>();
    std::unique_ptr<Ostrels::UserMonsters> _userMonsters = std::make_unique<Ostrels::UserMonsters>();
    EditPresetData _selected;
};

}  // namespace Ostrels
