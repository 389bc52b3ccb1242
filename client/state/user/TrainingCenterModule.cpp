#include "client/state/user/TrainingCenterModule.h"

#include "client/api/services/TrainingCenterService.h"

namespace Ostrels {

Engine::Task<> TrainingCenterModule::InternalInitialize(Engine::CancellationToken token) {
    const auto request = TrainingCenterService::GetTrainingCenter();
    co_await request->Task;
    if (!BackendService::Tells(request, "user_presets"))
        throw std::runtime_error("Failed to get training center data " + request->Message());
    token.ThrowIfCancelled();
    _presets->Deserialize(request->Result.Presets);
    _userMonsters->Deserialize(request->Result.Ostrels);
    token.ThrowIfCancelled();
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*this); });
}

void TrainingCenterModule::SetSelectedPreset(const UserMonsterPresetPtr& preset) {
    _selected.Preset = preset;
    _selected.UpdatePreset();
}

void TrainingCenterModule::TakeBackEdits(const UserMonsterPresetPtr& preset, const UserMonsterPreset& before) {
    preset->TakeBuild(before);
    _selected.OnPresetUpdated.Raise(preset);
}

void TrainingCenterModule::SelectAccessorySlot(int32_t slot) {
    Logger::Log("Selected Accessory slot " + std::to_string(slot));
    _selected.AccessorySlot = slot;
    _selected.OnSelectAccessorySlot.Raise(slot);
}

void TrainingCenterModule::SelectSkillSlot(int32_t slot) {
    Logger::Log("Selected skill slot " + std::to_string(slot));
    _selected.SkillSlot = slot;
    _selected.OnSelectSkillSlot.Raise(slot);
}

UserItemPtr TrainingCenterModule::GetSelectedAccessory() const {
    UserItemPtr item;
    if (_selected.Preset) _selected.Preset->TryGetAccessory(_selected.AccessorySlot, item);
    return item;
}

UserItemPtr TrainingCenterModule::GetSelectedSkin() const {
    UserItemPtr skin;
    return _selected.Preset && _selected.Preset->TryGetSkin(skin) ? skin : nullptr;
}

EquipSkillPtr TrainingCenterModule::GetSelectedSkill() const {
    EquipSkillPtr skill;
    if (_selected.Preset) _selected.Preset->TryGetSkill(_selected.SkillSlot, skill);
    return skill;
}

void TrainingCenterModule::ReplaceAccessory(const UserItem& accessory) {
    if (!_selected.Preset) return;
    UserMonsterPreset& preset = *_selected.Preset;
    if (accessory.IsValid()) {
        if (accessory.Category() != "Accessories") {
            Logger::LogError("Item " + accessory.Name() + " is not an accessory");
            return;
        }
        const UserItemPtr current = GetSelectedAccessory();
        if (current && current->Id == accessory.Id) return;
        int32_t otherSlot = -1;
        UserItemPtr other;
        if (preset.TryGetAccessorySlot(accessory.Id, otherSlot, other)) {
            preset.SetAccessory(otherSlot, current ? current->Id : "");
        }
    }
    preset.SetAccessory(_selected.AccessorySlot, accessory.Id);
    _selected.UpdatePreset();
}

void TrainingCenterModule::ReplaceSkin(const UserItem& skin) {
    if (!_selected.Preset) return;
    _selected.Preset->SetSkin(skin.Id);
    _selected.UpdatePreset();
}

bool TrainingCenterModule::ReplaceSkill(const EquipSkill& skill, std::string& error) {
    error.clear();
    if (!_selected.Preset) return false;
    UserMonsterPreset& preset = *_selected.Preset;
    if (!skill.Learned()) {
        if (preset.ValidSkillsCount() < 2) {
            error = "SkillMinCountError";
            return false;
        }
    } else {
        const EquipSkillPtr current = GetSelectedSkill();
        if (current && current->Id == skill.Id) return false;
        int32_t otherSlot = -1;
        EquipSkillPtr other;
        if (preset.TryGetSkillSlot(skill, otherSlot, other)) preset.SetSkill(otherSlot, current ? current->Id : "");
    }
    preset.SetSkill(_selected.SkillSlot, skill.Id);
    _selected.UpdatePreset();
    return true;
}

}  // namespace Ostrels
