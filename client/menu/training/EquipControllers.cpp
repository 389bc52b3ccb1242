/*
 * Connects the slot rows and pickers of the preset editor to the training center. The rows read
 * their selected slot from it and write a tapped slot back; the pickers then replace the accessory
 * or skill there. Choosing an unlearned skill leads through OfferToLearn, a confirming popup and a
 * backend request. A good answer updates the player's items and creature and, if the same preset
 * is still selected, equips the skill in OnLearned.
 */
#include "client/menu/training/EquipControllers.h"

#include "client/LocalizationKeys.h"
#include "client/api/services/TrainingCenterService.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/UserItems.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

// Each any holds a copy of exactly type T, so a reader has to cast to that same type.
template <class T>
std::vector<std::any> ToAny(const std::vector<T>& list) {
    return std::vector<std::any>(list.begin(), list.end());
}

}  // namespace

std::vector<std::any> EquippedAccessoryController::GetContents(const UserMonsterPreset& preset) const {
    return ToAny(preset.GetAccessories());
}
int32_t EquippedAccessoryController::GetSelectedSlot() const {
    return GameCore::TrainingCenter()->GetSelectedAccessorySlot();
}
void EquippedAccessoryController::SelectSlot(int32_t slot) {
    GameCore::TrainingCenter()->SelectAccessorySlot(slot);
}

std::vector<std::any> EquippedSkillsController::GetContents(const UserMonsterPreset& preset) const {
    return ToAny(preset.GetEquippedSkills());
}
int32_t EquippedSkillsController::GetSelectedSlot() const {
    return GameCore::TrainingCenter()->GetSelectedSkillSlot();
}
void EquippedSkillsController::SelectSlot(int32_t slot) {
    GameCore::TrainingCenter()->SelectSkillSlot(slot);
}

bool TrainingCenterEquipAccessoriesController::Filter(const std::any& item) {
    // The pointer form of any_cast gives null for another type instead of throwing, and such items
    // are filtered out too.
    const auto* const entry = std::any_cast<EquipItem>(&item);
    return entry && !entry->Equipped;
}

void TrainingCenterEquipAccessoriesController::OnSelectGridElement(const EquipItem* item, int32_t) {
    if (item) GameCore::TrainingCenter()->ReplaceAccessory(*item->UserItem);
}

void TrainingCenterEquipSkillController::MonoAwake() {
    TrainingCenterEquipSkillGridController::MonoAwake();
    _loadListener = GameCore::TrainingCenter()->OnInitialized.Subscribe([this](const TrainingCenterModule&) {
        InitializeGrid();
        Grid().KeepScrollPosition();
    });
}

void TrainingCenterEquipSkillController::OnSelectGridElement(const EquipSkillPtr* choice, int32_t) {
    // Button and card start hidden, and the branches below show what fits the choice. Without a
    // choice both stay hidden.
    _learnSkill->Owner().SetActive(false);
    _container->SetActive(false);
    if (!choice || !*choice) return;
    const EquipSkill& skill = **choice;
    // An entry without a key is passed on only when the slot now has a learned skill, and no card
    // is shown for it.
    if (skill.Key.empty()) {
        const EquipSkillPtr current = GetSelectedItem();
        if (current && current->Learned()) Equip(skill);
    } else if (!skill.Learned()) {
        ShowCard(skill, IActionButton::State::ExpandedDisabledUI);
        OfferToLearn(skill);
    } else {
        ShowCard(skill, IActionButton::State::ExpandedUI);
        Equip(skill);
    }
}

void TrainingCenterEquipSkillController::Equip(const EquipSkill& skill) const {
    std::string error;
    // ReplaceSkill reports a refusal through its result and the error text; the one about the
    // minimum count gets a popup.
    if (GameCore::TrainingCenter()->ReplaceSkill(skill, error) || error != "SkillMinCountError") return;
    Core::App()->ShowErrorPopup(LocalizationKeys::GetTrainingCenterTranslation("error_min_count_skill"));
}

void TrainingCenterEquipSkillController::ShowCard(const EquipSkill& skill, IActionButton::State state) {
    _container->SetActive(true);
    _skillCard->SetSkillData(skill);
    _skillCard->SetState(state);
    _skillCard->ShowDescriptionAbilities(true, 0);
}

void TrainingCenterEquipSkillController::OfferToLearn(const EquipSkill& skill) {
    // The first owned item with the skill's key is the one that would be spent. Without one, the
    // button stays hidden.
    const UserItems::ItemList& items = GameCore::User()->Items().GetItemsByKey(skill.Key);
    const UserMonsterPresetPtr& preset = GameCore::TrainingCenter()->GetSelectedPreset();
    if (items.empty() || !preset) return;
    _learnSkill->Owner().SetActive(true);
    // Preset and item are captured by value, so the click teaches the creature for which the
    // button was offered, even if the selection has changed meanwhile.
    _learnSkill->Setup([this, preset, item = items.front()] { OnLearnButtonClick(preset->Monster(), item); },
                       LocalizationKeys::GetButtonTranslation("add_to_learnset"));
}

void TrainingCenterEquipSkillController::OnLearnButtonClick(const MonsterData& ostrel, const UserItemPtr& item) {
    using namespace LocalizationKeys;
    if (ostrel.Id().empty()) return Logger::LogError("No monster selected", this);
    if (!item) return Logger::LogError("No item selected", this);
    App::ErrorPopup popup;
    popup.Message = GetTranslation("Inventory/learn_popup_description", {"monster", MonsterDataExt::GetName(ostrel)});
    popup.Title = GetTranslation("Inventory/learn_popup_title", {"itemName", item->Name()});
    popup.ConfirmText = GetConfirmButtonTranslation();
    popup.CancelText = GetCancelButtonTranslation();
    // The popup can outlive this screen and the ostrel reference, hence the checked Ref and the
    // copied id.
    popup.ConfirmAction = [self = Engine::Ref<TrainingCenterEquipSkillController>(this), key = ostrel.Id(), item] {
        if (self) self->Learn(key, item);
    };
    Core::App()->ShowErrorPopup(popup);
}

void TrainingCenterEquipSkillController::Learn(const std::string& ostrelKey, const UserItemPtr& item) {
    const auto request = TrainingCenterService::UnlockSkill(ostrelKey, item->Id);
    OnLearnSkillStarted.Raise();
    request->OnError.Add([](const ResponseHandle& answer) {
        Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation("error_learning_skill") + ": " +
                                    BackendService::ErrorTextOf(answer));
    });
    // What the player owns changes also when the screen has gone by then.
    request->OnComplete.Add([self = Engine::Ref<TrainingCenterEquipSkillController>(this),
                             preset = GameCore::TrainingCenter()->GetSelectedPreset(), ostrelKey,
                             item](const RequestHandle<UnlockSkill>& answer) {
        // Raised before the early returns, so listeners hear of the end after success and failure
        // alike.
        OnLearnSkillCompleted.Raise();
        if (answer.HasError() || !GameCore::User()) return;
        if (OutcomeOf(answer) == Outcome::Nonsense) return CoveredRequest::TellNonsense();
        GameCore::User()->Items().RemoveItem(item);
        GameCore::TrainingCenter()->UserMonsters().TeachMonsterSkill(ostrelKey, answer.Result);
        // If another preset was selected during the request, the creature still learns the skill,
        // but it is not put into that other preset.
        if (self && preset == GameCore::TrainingCenter()->GetSelectedPreset()) self->OnLearned(answer.Result);
    });
}

void TrainingCenterEquipSkillController::OnLearned(const UnlockSkill& learned) {
    const auto skill = std::make_shared<EquipSkill>();
    skill->Id = learned.SkillId;
    skill->Key = learned.SkillKey;
    std::string error;
    GameCore::TrainingCenter()->ReplaceSkill(*skill, error);
    // The grid may have been filled anew since the request.
    const int32_t index = Grid().GetGridElementIndex<EquipSkillPtr>(
        [&](const EquipSkillPtr& entry) { return entry->Key == learned.SkillKey; });
    // The index is negative when the grid no longer has an entry with this key.
    if (index >= 0) UpdateGridItem(index, skill);
    _learnSkill->Owner().SetActive(false);
    // Read back from the training center, as ReplaceSkill may have refused; the card changes only
    // when the selected skill is a learned one.
    if (const EquipSkillPtr shown = GetSelectedItem(); shown && shown->Learned()) {
        ShowCard(*shown, IActionButton::State::ExpandedUI);
    }
}

}  // namespace Ostrels
