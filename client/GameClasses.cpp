#include "client/GameClasses.h"

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/ReflectionHelpers.h"

namespace Ostrels {

void RegisterGameClasses() {
    RegisterFrameworkClasses();
    ReflectionHelpers::Register<GameAppController, App::IAppController>();
    ReflectionHelpers::Register<AppClose, IModule>();
}

}  // namespace Ostrels
