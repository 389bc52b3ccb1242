#pragma once
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// The player's card: name, avatar and standing. Both name and avatar can be changed from it.
class HubProfileUI : public MonoObject {
    ENGINE_CLASS(HubProfileUI, MonoObject) {
        FIELD(_userName, Engine::Required);
        FIELD(_rank, Engine::Required);
        FIELD(_score, Engine::Required);
        FIELD(_editNameButton, Engine::Required);
        FIELD(_editAvatarButton, Engine::Required);
        FIELD(_avatar, Engine::Required);
        FIELD(_frame, Engine::Required);
        FIELD(_nodeId, Engine::Required);
        FIELD(_leaderboardName);
    }

public:
    void MonoAwake() override;
    void MonoOnEnable() override;

    void UpdateUserUI();
    void ChangeName();
    void ChangeAvatar();

private:
    void SetLeaderboardInfo();
    void OnNameConfirmed(const std::string& name);

    Engine::Ref<Engine::Text> _userName, _rank, _score;
    Engine::Ref<Engine::Button> _editNameButton, _editAvatarButton;
    Engine::Ref<Engine::Image> _avatar, _frame;
    int32_t _nodeId = 0;                      // tag of the link to the avatars
    std::string _leaderboardName = "ranked";  // empty: shows no standing
    RoutineRef _avatarRoutine, _frameRoutine;
    Engine::Subscription _infoListener, _nameListener, _languageListener;
};

}  // namespace Ostrels
