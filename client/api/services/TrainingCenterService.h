#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/state/user/UserMonsterPreset.h"

namespace Ostrels {

/// The training center's whole state; parts that the answer lacks are null nodes.
class TrainingCenterResponse : public AnswerRecord<TrainingCenterResponse> {
public:
    JsonNode Presets;
    JsonNode Contracts;
    JsonNode Ostrels;
    JsonNode Tamers;
    JsonNode Learnset;
    JsonNode Skills;
    JsonNode Skins;

    static constexpr std::tuple Fields{AnswerField{"user_presets", &TrainingCenterResponse::Presets},
                                       AnswerField{"user_contracts", &TrainingCenterResponse::Contracts},
                                       AnswerField{"ostrels", &TrainingCenterResponse::Ostrels},
                                       AnswerField{"tamers", &TrainingCenterResponse::Tamers},
                                       AnswerField{"learnset", &TrainingCenterResponse::Learnset},
                                       AnswerField{"skills", &TrainingCenterResponse::Skills},
                                       AnswerField{"skins", &TrainingCenterResponse::Skins}};
};

class TrainingCenterService : public BackendService {
public:
    static Handle<TrainingCenterResponse> GetTrainingCenter();
    /// By the inventory entry of the skill's card.
    static Handle<Ostrels::UnlockSkill> UnlockSkill(const std::string& monsterKey, const std::string& skillId);
    /// The backend's preset, or an empty one.
    static Handle<UserMonsterPresetPtr> CreatePreset(const UserMonsterPresetPtr& preset);
    static Handle<UserMonsterPresetPtr> CreatePreset(const std::string& name, const std::string& monsterKey,
                                                     const std::string& skinId, bool isFavorite,
                                                     const std::vector<std::string>& skills,
                                                     const std::vector<std::string>& accessories);
    /// The backend's preset, or the given one.
    static Handle<UserMonsterPresetPtr> UpdatePreset(const UserMonsterPresetPtr& presetToUpdate);
};

}  // namespace Ostrels
