#include "framework/services/App.h"

#include "engine/world/Log.h"
#include "framework/core/ReflectionHelpers.h"

namespace Ostrels {

App::App() {
    ReflectionHelpers::InstantiateClassOfType<IAppController>(
        [this](std::unique_ptr<IAppController> controller) { _controller = std::move(controller); });
    if (!_controller) Engine::Log::Error("AppController not found, error popups will not be shown.");
}

}  // namespace Ostrels
