#pragma once
#include <memory>

#include "client/assets/AssetLoaderComponents.h"
#include "engine/ui/Button.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// One of the player's creatures at home. It looks around now and then, and is glad when it is touched.
class HubFriendUI : public MonoObject, public IUpdate {
    ENGINE_CLASS(HubFriendUI, MonoObject) {
        FIELD(_model, Engine::Required);
        FIELD(_button, Engine::Required);
    }

public:
    void Show(const UserMonsterPreset& preset);

    void MonoAwake() override;
    void MonoUpdate(float deltaTime) override;

private:
    void Play(const char* movement);

    Engine::Ref<MonsterUIModelAssetLoaderComponent> _model;
    Engine::Ref<Engine::Button> _button;
    float _untilLookingAround = 0;  // seconds
};

/// The creatures of the player's first team, at home.
class HubFriendsUI : public MonoObject {
    ENGINE_CLASS(HubFriendsUI, MonoObject) { FIELD(_friends, Engine::Required); }

public:
    void MonoAwake() override;

private:
    void Refresh();

    std::vector<Engine::Ref<HubFriendUI>> _friends;  // the leader first
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels
