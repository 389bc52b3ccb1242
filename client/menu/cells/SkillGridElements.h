// Cells that show a skill, as a card when they have one and else by its name.
#pragma once
#include "client/state/user/UserMonster.h"
#include "client/widgets/SkillCardUI.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

class SkillCardGridElement : public SelectableUIElement {
    ENGINE_CLASS(SkillCardGridElement, SelectableUIElement) { FIELD(_skillCard); }

protected:
    void ShowSkill(const SkillData& skill, IActionButton::State state);
    void ShowNothing();
    void ShowCard(bool show);

private:
    Engine::Ref<SkillCardUI> _skillCard;
};

/// A skill as such, or what a slot of a preset holds. Takes an EquipSkillPtr, a const SkillData* or a UserItemPtr;
/// something without an id is an empty slot.
class SelectableSkillGridElement : public SkillCardGridElement {
    ENGINE_CLASS(SelectableSkillGridElement, SkillCardGridElement) {}

public:
    /// A const SkillData*; null for an empty slot.
    std::any GetData() override { return _skillData; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    const SkillData* _skillData = nullptr;
};

/// A skill that the edited creature can learn or has learned. Takes an EquipSkillPtr; EquipSkill::DEFAULT offers to
/// empty the slot.
class SelectableEquipSkillGridElement : public SkillCardGridElement {
    ENGINE_CLASS(SelectableEquipSkillGridElement, SkillCardGridElement) {
        FIELD(_readyToLearnSkillIcon);
        FIELD(_skillCount);
        FIELD(_removeIcon);
    }

public:
    /// An EquipSkillPtr.
    std::any GetData() override { return _currentSkillData; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void ShowTeachingItems(const EquipSkill& skill);

    Engine::Ref<Engine::SceneObject> _readyToLearnSkillIcon;  // the player has an item that teaches it
    Engine::Ref<Engine::Text> _skillCount;
    Engine::Ref<Engine::SceneObject> _removeIcon;
    EquipSkillPtr _currentSkillData;
};

}  // namespace Ostrels
