/*
 * Puts the framework's classes into the registries a program starts from: modules, components and
 * configurations. Modules are registered by type alone, with no world in hand, while components
 * and configurations go into the class table the caller provides. The full module list includes
 * the core list, so a program calls one of the two; calling both would register the core modules
 * twice. Components and configurations need their own calls in either case.
 */
#include "framework/FrameworkClasses.h"

#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/World.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/core/modules/PreloadShaders.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/core/objects/FollowTransform.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/core/objects/SortingLayerSetter.h"
#include "framework/core/objects/Tags.h"
#include "framework/core/objects/TextLinkHandler.h"
#include "framework/core/routines/Routines.h"
#include "framework/services/App.h"
#include "framework/services/AppReset.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/MyIpModule.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/TermsAndConditionsModule.h"
#include "framework/services/analytics/Analytics.h"
#include "framework/services/analytics/AnalyticsModule.h"
#include "framework/services/analytics/AnalyticsServicesController.h"
#include "framework/services/analytics/OrvaneModule.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"
#include "framework/services/backend/TessikModule.h"
#include "framework/services/backend/VessoryModule.h"
#include "framework/services/http/HttpRequests.h"
#include "framework/services/logs/APILogger.h"
#include "framework/services/logs/RemoteLoggers.h"
#include "framework/ui/Localization.h"
#include "framework/ui/LocalizeComponent.h"
#include "framework/ui/audio/AudioController.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/loaders/AssetBundlesManager.h"
#include "framework/ui/loading/LoadingScreenConfig.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/NavigationClasses.h"
#include "framework/ui/navigation/UIGraphSource.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/navigation/UINavigationSettings.h"
#include "framework/ui/scenes/SceneManager.h"
#include "framework/ui/sequences/TweenManager.h"
#include "framework/ui/widgets/ScreenModule.h"
#include "framework/ui/widgets/WidgetClasses.h"

namespace Ostrels {
namespace {

// The fold over the comma operator runs strictly from left to right:
// RegisterModules<ConfigurationsManager, Localization> registers ConfigurationsManager first.
// Sorting such a list by name would therefore change the order of registration.
template <class... Classes>
void RegisterModules() {
    (ReflectionHelpers::Register<Classes, IModule>(), ...);
}

}  // namespace

// A module added here reaches both kinds of application, so it has to cope with
// ConfigurationsManager and Localization not being registered.
void RegisterCoreClasses() {
    RegisterModules<App, MonoObjects, CoreRoutine, PauseManager, LoadingScreenManager, SceneManager, TweenManager>();
}

void RegisterFrameworkClasses() {
    // Constructors find the modules before them: every module may look up configurations, and App reads the language.
    RegisterModules<ConfigurationsManager, Localization>();
    // App is the first module in this call, so it lands directly behind Localization. Moving the
    // call up would register App before the language it reads.
    RegisterCoreClasses();
    // From here on each call continues the same sequence, and the split into lines has no effect
    // of its own. A module whose constructor looks up another belongs behind it.
    RegisterModules<InputModule, CameraManager, AudioController, ScreenModule>();
    RegisterModules<HttpRequests, RemoteConfig, AssetBundlesManager, UINavigation>();
    RegisterModules<LoggerModule, APILogger, LogglyLogger, NewRelicLogger>();
    RegisterModules<MyIpModule, MaintenanceModule, TermsAndConditionsModule, AppReset>();
    RegisterModules<PreloadShaders>();
    RegisterModules<AnalyticsServicesController, AnalyticsModule, OrvaneModule, Analytics>();
    RegisterModules<TessikHttpRequestsModule, TessikModule, VessoryModule>();
}

// Fills two parts of the world: component classes go into its class table, symbols into its asset
// catalogue.
void RegisterFrameworkComponents(Engine::World& world) {
    AddWidgetClasses(world.Classes());
    AddNavigationClasses(world.Classes());
    world.Classes().Add<FollowTransform>();
    world.Classes().Add<LocalizeComponent>();
    world.Classes().Add<SortingLayerSetter>();
    world.Classes().Add<TagComponent>();
    world.Classes().Add<TextLinkHandler>();
    // These names are plain strings, so renaming LocalizeComponent in C++ leaves them unchanged
    // and the compiler does not point here.
    world.Classes().AddCaretaker({"term", "Text", "_text", "LocalizeComponent", "_term"});
    // Any other field would show the term itself.
    world.Assets().AddSymbols("term", [](std::string_view, Common::JsonNode&) { return false; });
    TagExt::AddSymbols(world.Assets());
    UIGraphSource::AddTo(world.Assets());
}

// Needs only the class table, not a whole world. Each type is named explicitly, so a new
// configuration takes one more line here.
void RegisterFrameworkConfigurations(Engine::ClassTable& classes) {
    ConfigurationsManager::RegisterType<TagsSettings>(classes);
    ConfigurationsManager::RegisterType<CoreSettings>(classes);
    ConfigurationsManager::RegisterType<BuildPipelineSettings>(classes);
    ConfigurationsManager::RegisterType<ShaderVariantCollection>(classes);
    ConfigurationsManager::RegisterType<RemoteConfigSettings>(classes);
    ConfigurationsManager::RegisterType<MyIpSettings>(classes);
    ConfigurationsManager::RegisterType<InputConfig>(classes);
    ConfigurationsManager::RegisterType<LoadingScreenConfig>(classes);
    ConfigurationsManager::RegisterType<UINavigationSettings>(classes);
}

}  // namespace Ostrels
