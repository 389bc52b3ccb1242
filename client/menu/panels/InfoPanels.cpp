/*
 * Fills the panels that describe an accessory, a creature, a skin, a tamer or a tamer skill. The
 * skin, tamer and skill panels get their data by two roads, a std::any given to the screen or a
 * listener registered in MonoAwake, and both roads end in the same update method. The creature
 * panel passes its data to the stats and to the description, then lets a derived class read the
 * same std::any through a hook. The accessory panel is driven through Setup alone.
 */
#include "client/menu/panels/InfoPanels.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/Teams.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

// Skips an unset label, so a scene may leave out those that are written through here.
void Write(const Engine::Ref<Engine::Text>& label, const std::string& text) {
    if (label) label->SetText(text);
}

}  // namespace

// --- An accessory ---

void AccessoryInfoUI::Setup(const AccessoryData* accessoryData) {
    // Keeps the pointer and no copy: the data must live for as long as UpdateUI may be called.
    _accessoryData = accessoryData;
    UpdateUI();
}

void AccessoryInfoUI::UpdateUI() {
    if (!_accessoryData) return Reset();
    Write(_name, LocalizationKeys::GetAccessoryTranslation(_accessoryData->Id()));
    UpdatePortrait();
}

void AccessoryInfoUI::Reset() {
    Write(_name, "");
    Write(_description, "");
    if (!_icon) return;
    _icon->SetEnabled(false);
    ObjectsUtils::DestroyAllChildrenImmediate(_icon->Owner());
}

void AccessoryInfoUI::UpdatePortrait() {
    if (!_icon) return;
    // The old portrait goes before the new one is looked up. Portraits therefore never pile up,
    // and a failed lookup leaves the icon without one.
    ObjectsUtils::DestroyAllChildrenImmediate(_icon->Owner());
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    std::shared_ptr<const Engine::Template> portrait;
    if (!assets || !assets->TryGetAccessoryPortrait(_accessoryData->Id(), portrait)) return;
    if (Engine::SceneObject* const made = GetWorld().Instantiate(portrait, &_icon->Owner())) made->Stretch();
}

// --- A creature ---

void OstrelInfoUI::SetOstrelInfo(const MonsterData& monsterData) {
    // Keeps the address of the caller's object, which must outlive its use here. UpdateText and
    // UpdatePortrait read through it unchecked, so this method has to run before either of them.
    _monsterData = &monsterData;
    UpdateText();
    UpdatePortrait();
}

void OstrelInfoUI::UpdateText() const {
    Write(_name, MonsterDataExt::GetName(*_monsterData));
    Write(_description, MonsterDataExt::GetDescription(*_monsterData));
}

void OstrelInfoUI::UpdatePortrait() const {
    if (_monsterLoader) _monsterLoader->LoadMonsterUIModel(*_monsterData);
}

// Both the stats container and the description keep a pointer to this data, so a temporary must
// not be passed.
void OstrelInfoController::UpdateMonster(const MonsterData& monsterData) {
    if (_statsContainer) _statsContainer->UpdateMonster(&monsterData);
    _ostrelInfo.SetOstrelInfo(monsterData);
}

void OstrelInfoController::UpdateMonsterWithPreset(const UserMonsterPresetPtr& preset) {
    if (_statsContainer) _statsContainer->UpdatePreset(preset);
    // Reads the creature out of the preset, so the preset must not be null;
    // OnUIContentUpdateCustomData checks that before it calls.
    _ostrelInfo.SetOstrelInfo(preset->Monster());
}

void OstrelInfoController::OnUIContentUpdateCustomData(std::any& customData) {
    // The pointer form of any_cast gives null for another type instead of throwing. The type must
    // match exactly: a MonsterData* without const is not found. As a std::any holds one type, at
    // most one of the two branches runs.
    const auto* const monster = std::any_cast<const MonsterData*>(&customData);
    const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData);
    if (monster && *monster) UpdateMonster(**monster);
    if (preset && *preset) UpdateMonsterWithPreset(*preset);
    // Called whatever the data held, so an override has to test the type again, as the training
    // center does.
    OnUIContentUpdateData(customData);
}

void OstrelInfoControllerTrainingCenter::OnUIContentUpdateData(const std::any& customData) {
    const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData);
    if (preset && *preset) UpdatePresetInfo(*preset);
}

void OstrelInfoControllerTrainingCenter::UpdatePresetInfo(const UserMonsterPresetPtr& preset) {
    ShowName(*preset);
    // The button's action holds its own copy of the preset pointer, so each call ties the button
    // to the preset now shown.
    if (_editPresetButton) _editPresetButton->Setup([this, preset] { AskForName(preset); });
}

void OstrelInfoControllerTrainingCenter::ShowName(const UserMonsterPreset& preset) {
    // A preset without a name is shown by its number: Order 3 passes "3" as the number of the
    // translated text.
    Write(_presetName, preset.Name.empty() ? LocalizationKeys::GetTrainingCenterTranslation(
                                                 "preset_number", {"number", std::to_string(preset.Order)})
                                           : preset.Name);
}

void OstrelInfoControllerTrainingCenter::AskForName(const UserMonsterPresetPtr& preset) {
    App::InputPopup popup;
    popup.Title = LocalizationKeys::GetTrainingCenterTranslation("rename_title");
    popup.MaxCharacterLimit = 16;
    popup.ConfirmText = LocalizationKeys::GetChangeButtonTranslation();
    popup.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    popup.InputPlaceholder = LocalizationKeys::GetTrainingCenterTranslation("rename_placeholder");
    // Starts from the stored name, so an unnamed preset gives an empty field and not the numbered
    // title from ShowName.
    popup.InputText = preset->Name;
    // The popup may be answered after this panel is gone. The preset is held by the action and
    // gets its name in either case, while the label is updated only if the panel still exists.
    popup.ConfirmAction = [self = Engine::Ref<OstrelInfoControllerTrainingCenter>(this),
                           preset](const std::string& name) {
        preset->SetName(name, false);
        if (self) self->ShowName(*preset);
    };
    Core::App()->ShowInputPopup(popup);
}

// --- A skin ---

void OstrelSkinInfoUI::MonoAwake() {
    if (auto* const trainingCenter = GameCore::TrainingCenter()) {
        // Whichever preset is reported becomes the one shown; null is dropped in UpdatePresetInfo.
        _editListener = trainingCenter->RegisterOnUpdatePreset(
            [this](const UserMonsterPresetPtr& preset) { UpdatePresetInfo(preset); });
    }
}

void OstrelSkinInfoUI::OnUIContentUpdateCustomData(std::any& customData) {
    if (const auto* const preset = std::any_cast<UserMonsterPresetPtr>(&customData)) UpdatePresetInfo(*preset);
}

void OstrelSkinInfoUI::UpdatePresetInfo(const UserMonsterPresetPtr& preset) {
    if (!preset) return;
    UserItemPtr skin;
    // The skin may be read only when this returns true; otherwise name, description and portrait
    // come from the creature.
    const bool hasSkin = preset->TryGetSkin(skin);
    Write(_name, hasSkin ? skin->Name() : MonsterDataExt::GetName(preset->Monster()));
    Write(_description, hasSkin ? skin->Description() : MonsterDataExt::GetDescription(preset->Monster()));
    // Both choices are wrapped in std::any because an item pointer and a preset pointer are
    // different types, and the conditional needs one.
    if (_portrait) _portrait->UpdateContent(0, {hasSkin ? std::any(skin) : std::any(preset), 0});
}

// --- The tamer and what the tamer can do ---

void TamerInfoController::MonoAwake() {
    _tamerListener =
        GameCore::User()->Teams().RegisterOnChangeTamer([this](const UserTamerPtr& tamer) { OnChangeTamer(tamer); });
}

void TamerInfoController::OnUIUpdateCustomData(std::any& customData) {
    if (const auto* const tamer = std::any_cast<UserTamerPtr>(&customData)) OnChangeTamer(*tamer);
}

void TamerInfoController::OnChangeTamer(const UserTamerPtr& tamer) {
    if (!tamer) return;
    Write(_name, tamer->Name());
    Write(_description, tamer->Description());
}

void TamerSkillController::MonoAwake() {
    _skillListener =
        GameCore::User()->Teams().RegisterOnChangeSkill([this](const UserItemPtr& item) { OnChangeTamerSkill(item); });
}

void TamerSkillController::OnUIUpdateCustomData(std::any& customData) {
    // Accepts a skill item or a whole team. A null item clears the panel, whereas a null team
    // changes nothing.
    if (const auto* const item = std::any_cast<UserItemPtr>(&customData)) OnChangeTamerSkill(*item);
    const auto* const team = std::any_cast<TeamPtr>(&customData);
    if (team && *team) OnChangeTamerSkill((*team)->GetSkill());
}

void TamerSkillController::OnChangeTamerSkill(const UserItemPtr& item) {
    const TamerSkillData* skill = nullptr;
    // A null item simply means no skill and is not logged; an item whose skill data can't be found
    // is an error.
    if (item && !UserItemExtensions::TryGetTamerSkillData(*item, skill)) {
        Logger::LogError(
            "Couldn't find tamer skill data for user item: '" + item->Id + "' with key '" + item->ItemId + "'", this);
    }
    Write(_name, skill ? TamerSkillExt::GetName(*skill) : "");
    Write(_description, skill ? TamerSkillExt::GetDescription(*skill) : "");
    if (!_portrait) return;
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef sprite;
    const bool hasSprite = skill && assets && assets->TryGetTamerSkillSprite(skill->Id(), sprite);
    if (hasSprite) _portrait->SetSprite(sprite);
    // Without a skill, the asset loader or a sprite the image is switched off, so the sprite of
    // the former skill can't remain visible.
    _portrait->SetEnabled(hasSprite);
}

}  // namespace Ostrels
