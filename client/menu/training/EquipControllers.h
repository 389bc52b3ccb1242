// How the preset editor changes a preset: rows that show its slots, and pickers for the slot that the player has
// chosen.
#pragma once
#include <vector>

#include "client/menu/cells/AccessoryGridElements.h"
#include "client/menu/cells/SkillGridElements.h"
#include "client/menu/grids/TrainingCenterGrids.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// The slots of one kind of a preset. It follows the edits of that preset; tapping a slot selects it for the pickers.
template <class TElement>
class SlotRow : public MonoObject, public IUIContent {
    ENGINE_CLASS(SlotRow, MonoObject) { FIELD(_toggleGroup); }

public:
    /// `setSelected` marks the slot that is selected for the pickers.
    void Setup(const UserMonsterPresetPtr& preset, bool setSelected) {
        _preset = preset;
        const std::vector<std::any> contents = GetContents(*preset);
        const auto& elements = Elements();
        size_t marked = 0;
        while (marked < elements.size() && !elements[marked]->Selected()) ++marked;
        for (size_t i = 0; i < elements.size(); ++i) {
            const auto index = static_cast<int32_t>(i);
            TElement& element = *elements[i];
            element.UpdateContent(index, {i < contents.size() ? contents[i] : std::any(UserItem::DEFAULT()), index});
            element.template Initialize<TElement>([this](TElement& chosen) { SelectSlot(chosen.Index()); },
                                                  _toggleGroup.Get());
            if (setSelected && i != marked && index == GetSelectedSlot()) element.SetSelected(true);
        }
    }

    void MonoAwake() override {
        _editListener = GameCore::TrainingCenter()->RegisterOnUpdatePreset([this](const UserMonsterPresetPtr& preset) {
            if (preset && preset == _preset) Setup(preset, false);
        });
    }
    void OnUIContentInitialized(const InitializationData&) override {}
    void OnUIContentUpdateCustomData(std::any& customData) override {
        const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData);
        if (preset && *preset) Setup(*preset, true);
    }
    void OnUIContentWillUpdateCustomData() override {}

protected:
    virtual const std::vector<Engine::Ref<TElement>>& Elements() const = 0;
    virtual std::vector<std::any> GetContents(const UserMonsterPreset& preset) const = 0;
    virtual int32_t GetSelectedSlot() const = 0;
    virtual void SelectSlot(int32_t slot) = 0;

private:
    Engine::Ref<Engine::ToggleGroup> _toggleGroup;
    UserMonsterPresetPtr _preset;
    Engine::Subscription _editListener;
};

class EquippedAccessoryController : public SlotRow<SelectableEquippedAccessoryGridElement> {
    ENGINE_CLASS(EquippedAccessoryController, SlotRow<SelectableEquippedAccessoryGridElement>) {
        FIELD(_accessoryInfoUIs);
    }

protected:
    const std::vector<Engine::Ref<SelectableEquippedAccessoryGridElement>>& Elements() const override {
        return _accessoryInfoUIs;
    }
    std::vector<std::any> GetContents(const UserMonsterPreset& preset) const override;
    int32_t GetSelectedSlot() const override;
    void SelectSlot(int32_t slot) override;

private:
    std::vector<Engine::Ref<SelectableEquippedAccessoryGridElement>> _accessoryInfoUIs;
};

class EquippedSkillsController : public SlotRow<SelectableSkillGridElement> {
    ENGINE_CLASS(EquippedSkillsController, SlotRow<SelectableSkillGridElement>) { FIELD(_skillsUI); }

protected:
    const std::vector<Engine::Ref<SelectableSkillGridElement>>& Elements() const override { return _skillsUI; }
    std::vector<std::any> GetContents(const UserMonsterPreset& preset) const override;
    int32_t GetSelectedSlot() const override;
    void SelectSlot(int32_t slot) override;

private:
    std::vector<Engine::Ref<SelectableSkillGridElement>> _skillsUI;
};

/// Puts an accessory into the selected slot. Those that other presets wear are not offered.
class TrainingCenterEquipAccessoriesController
    : public TrainingCenterEquipItemGridController<SelectableEquipAccessoryGridElement> {
    ENGINE_CLASS(TrainingCenterEquipAccessoriesController,
                 TrainingCenterEquipItemGridController<SelectableEquipAccessoryGridElement>) {}

protected:
    std::string GetItemCategory() override { return "Accessories"; }
    UserItemPtr GetSelectedItem() override { return GameCore::TrainingCenter()->GetSelectedAccessory(); }
    bool Filter(const std::any& item) override;
    void OnSelectGridElement(const EquipItem* item, int32_t index) override;
};

/// Puts a skill into the selected slot and shows it large. A skill that the creature does not know yet can be learned
/// when the player has a card that teaches it.
class TrainingCenterEquipSkillController
    : public TrainingCenterEquipSkillGridController<SelectableEquipSkillGridElement> {
    ENGINE_CLASS(TrainingCenterEquipSkillController,
                 TrainingCenterEquipSkillGridController<SelectableEquipSkillGridElement>) {
        FIELD(_skillCard, Engine::Required);
        FIELD(_learnSkill, Engine::Required);
        FIELD(_container, Engine::Required);
    }

public:
    // Around the request that teaches a skill, which may fail.
    inline static Engine::Event<> OnLearnSkillStarted, OnLearnSkillCompleted;

    void MonoAwake() override;

protected:
    EquipSkillPtr GetSelectedItem() override { return GameCore::TrainingCenter()->GetSelectedSkill(); }
    void OnSelectGridElement(const EquipSkillPtr* skill, int32_t index) override;

private:
    void Equip(const EquipSkill& skill) const;
    void ShowCard(const EquipSkill& skill, IActionButton::State state);
    void OfferToLearn(const EquipSkill& skill);
    void OnLearnButtonClick(const MonsterData& ostrel, const UserItemPtr& item);
    void Learn(const std::string& ostrelKey, const UserItemPtr& item);
    void OnLearned(const UnlockSkill& learned);

    Engine::Ref<SkillCardUI> _skillCard;
    Engine::Ref<UIButton> _learnSkill;
    Engine::Ref<Engine::SceneObject> _container;
    Engine::Subscription _loadListener;
};

}  // namespace Ostrels
