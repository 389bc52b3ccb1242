/*
 * Fills grid cells with a skill, drawn as a card if the cell has one and as a translated name
 * otherwise. Both cell classes read the grid's loosely typed data, turn it into a SkillData and
 * hand that to the shared base, whose ShowSkill and ShowNothing switch between card, text and
 * blank. The cell for an edited creature adds an entry that empties the slot and marks for skills
 * not learned yet. Grid data of an unexpected type is logged.
 */
#include "client/menu/cells/SkillGridElements.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/cells/CellContent.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"

namespace Ostrels {

void SkillCardGridElement::ShowCard(bool show) {
    if (_skillCard) _skillCard->Owner().SetActive(show);
}

void SkillCardGridElement::ShowSkill(const SkillData& skill, IActionButton::State state) {
    // Without a card the state is dropped, so a disabled skill shows the same name as an enabled
    // one.
    if (!_skillCard) return SetText(LocalizationKeys::GetSkillTranslation(skill.Id()));
    ShowText(false);
    ShowCard(true);
    _skillCard->Initialize(skill);
    _skillCard->SetState(state);
}

void SkillCardGridElement::ShowNothing() {
    SetText("");
    ShowCard(false);
}

void SelectableSkillGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    const auto equipped = CellContent::Read<EquipSkillPtr>(itemData);
    const auto* const definition = CellContent::Read<const SkillData*>(itemData);
    const auto item = CellContent::Read<UserItemPtr>(itemData);
    // Having no data is a valid case and falls through to an empty cell. Data that is there but
    // fits none of the three types is an error.
    if (itemData.Data.has_value() && !equipped && !definition && !item) {
        return CellContent::LogIncorrect(itemData, *this);
    }
    _skillData = equipped ? equipped->GetData() : definition;
    // For an item, _skillData is null up to here, and the lookup fills it in through the
    // reference. An item that is not valid skips the lookup without a log entry and leaves the
    // cell blank.
    if (item && item->IsValid() && !UserItemExtensions::TryGetSkillData(*item, _skillData)) {
        Logger::LogError("Could not get skill data from item: '" + item->Id + "'", this);
    }
    _skillData ? ShowSkill(*_skillData, IActionButton::State::UI) : ShowNothing();
}

void SelectableEquipSkillGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    if (!itemData.Data.has_value()) return ShowNothing();
    const auto skill = CellContent::Read<EquipSkillPtr>(itemData);
    if (!skill) return CellContent::LogIncorrect(itemData, *this);
    // An empty key marks the entry that offers to empty the slot. It is replaced by
    // EquipSkill::DEFAULT(), so GetData gives that value for it and not the entry from the grid.
    const bool isRemoveEntry = skill->Key.empty();
    _currentSkillData = isRemoveEntry ? EquipSkill::DEFAULT() : skill;
    // Both icons are set before the cases part, so a cell that is filled again does not keep the
    // marks of its former entry.
    if (_removeIcon) _removeIcon->SetActive(isRemoveEntry);
    if (_readyToLearnSkillIcon) _readyToLearnSkillIcon->SetActive(false);
    if (isRemoveEntry) {
        SetText(LocalizationKeys::GetTrainingCenterTranslation("remove_skill"));
        ShowCard(false);
        ShowPortrait(false);
        return;
    }
    if (const SkillData* const definition = skill->GetData()) {
        // A skill that is not learned still gets its card, but in the disabled state.
        // ShowTeachingItems below then tells whether the player owns something that teaches it.
        ShowSkill(*definition, skill->Learned() ? IActionButton::State::UI : IActionButton::State::Disabled);
    } else {
        ShowNothing();
    }
    if (!skill->Learned()) ShowTeachingItems(*skill);
}

void SelectableEquipSkillGridElement::ShowTeachingItems(const EquipSkill& skill) {
    // The number of entries found under the skill's key: with two of them the mark lights up and
    // the text reads "2", with none the mark stays off and the text reads "0".
    const size_t count = GameCore::User()->Items().GetItemsByKey(skill.Key).size();
    if (_readyToLearnSkillIcon) _readyToLearnSkillIcon->SetActive(count > 0);
    if (_skillCount) _skillCount->SetText(std::to_string(count));
}

}  // namespace Ostrels
