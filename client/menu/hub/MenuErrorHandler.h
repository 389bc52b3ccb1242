#pragma once
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Starts the game anew when the backend no longer accepts the player's sign-in. Every other failure is left to whoever
/// sent the request.
class MenuErrorHandler : public MonoObject {
    ENGINE_CLASS(MenuErrorHandler, MonoObject) {}

public:
    void MonoAwake() override;

private:
    Engine::Subscription _backendListener, _socketListener;
};

}  // namespace Ostrels
