#include "client/GameClasses.h"

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "client/match/adapters/LocalizationTermSource.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/ReflectionHelpers.h"

namespace Ostrels {

void RegisterGameClasses() {
    RegisterFrameworkClasses();
    ReflectionHelpers::Register<GameAppController, App::IAppController>();
    ReflectionHelpers::Register<LocalizationTermSource, ILocalizeSource>();
    ReflectionHelpers::Register<AppClose, IModule>();
}

}  // namespace Ostrels
