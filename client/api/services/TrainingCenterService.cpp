#include "client/api/services/TrainingCenterService.h"

#include "client/api/services/CountsForMissions.h"

namespace Ostrels {
namespace {

UserMonsterPresetPtr ReadPreset(const ResponseHandle& response) {
    auto preset = std::make_shared<UserMonsterPreset>();
    if (const JsonNode* json = response.JsonMessage().Find("preset")) preset->Deserialize(*json);
    return preset;
}

}  // namespace

BackendService::Handle<TrainingCenterResponse> TrainingCenterService::GetTrainingCenter() {
    return Get<TrainingCenterResponse>("/training-center", Whole<TrainingCenterResponse>);
}

BackendService::Handle<UnlockSkill> TrainingCenterService::UnlockSkill(const std::string& monsterKey,
                                                                       const std::string& skillId) {
    return CountsForMissions(PostDeed<Ostrels::UnlockSkill>(
        "/training-center/unlock/skill", MakeObject({{"ostrelKey", monsterKey}, {"skillId", skillId}}),
        Whole<Ostrels::UnlockSkill>));
}

BackendService::Handle<UserMonsterPresetPtr> TrainingCenterService::CreatePreset(const UserMonsterPresetPtr& preset) {
    return PostDeed<UserMonsterPresetPtr>("/training-center/preset", preset->Serialize(), ReadPreset);
}

BackendService::Handle<UserMonsterPresetPtr> TrainingCenterService::CreatePreset(
    const std::string& name, const std::string& monsterKey, const std::string& skinId, bool isFavorite,
    const std::vector<std::string>& skills, const std::vector<std::string>& accessories) {
    return PostDeed<UserMonsterPresetPtr>("/training-center/preset",
                                          MakeObject({{"ostrelKey", monsterKey},
                                                      {"skinId", skinId},
                                                      {"isFavorite", isFavorite},
                                                      {"accessoriesIds", MakeArray(accessories)},
                                                      {"skills", MakeArray(skills)},
                                                      {"name", name}}),
                                          ReadPreset);
}

BackendService::Handle<UserMonsterPresetPtr> TrainingCenterService::UpdatePreset(
    const UserMonsterPresetPtr& presetToUpdate) {
    return Put<UserMonsterPresetPtr>(
        "/training-center/preset", presetToUpdate->Serialize(), [presetToUpdate](const ResponseHandle& response) {
            return response.JsonMessage().Find("preset") ? ReadPreset(response) : presetToUpdate;
        });
}

}  // namespace Ostrels
