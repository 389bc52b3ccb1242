#pragma once
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Starts the game anew when the backend no longer accepts the player's sign-in. Every other failure is left to whoever
/// sent the request.
class MenuErrorHandler : public MonoObject {
    ENGINE_CLASS(MenuErrorHandler, MonoObject) {}

public:
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    uint32_t _backendListener = 0, _socketListener = 0;
};

}  // namespace Ostrels
