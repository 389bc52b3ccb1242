// The hub's buttons that do more than follow a link.
#pragma once
#include "engine/ui/Button.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Leads to the choice of a game mode.
class HubBattleButtonUI : public MonoObject {
    ENGINE_CLASS(HubBattleButtonUI, MonoObject) { FIELD(_battleButton, Engine::Required); }

public:
    void MonoAwake() override;

private:
    Engine::Ref<Engine::Button> _battleButton;
};

/// Opens the marketplace on the web. The page knows the player by the access token at the end of its address.
class HubStoreButtonUI : public MonoObject {
    ENGINE_CLASS(HubStoreButtonUI, MonoObject) { FIELD(_shopButton, Engine::Required); }

public:
    void MonoStart() override;
    static void OpenShopWebView();

private:
    Engine::Ref<Engine::Button> _shopButton;
};

}  // namespace Ostrels
