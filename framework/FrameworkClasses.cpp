#include "framework/FrameworkClasses.h"

#include "framework/core/MonoObjects.h"
#include "framework/core/PauseManager.h"
#include "framework/core/ReflectionHelpers.h"
#include "framework/core/Routines.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/ui/LoadingScreenManager.h"
#include "framework/ui/SceneManager.h"
#include "framework/ui/UINavigation.h"

namespace Ostrels {
namespace {

template <class... Classes>
void RegisterModules() {
    (ReflectionHelpers::Register<Classes, IModule>(), ...);
}

}  // namespace

void RegisterFrameworkClasses() {
    // Constructors find the modules before them: every module may look up configurations, and App reads the language.
    RegisterModules<ConfigurationsManager>();
    RegisterModules<App>();
    RegisterModules<MonoObjects, CoreRoutine, PauseManager, LoadingScreenManager, SceneManager, UINavigation>();
}

}  // namespace Ostrels
