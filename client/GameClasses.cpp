#include "client/GameClasses.h"

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "client/GameTables.h"
#include "client/GameUINodes.h"
#include "client/boot/FirstScreen.h"
#include "client/match/adapters/LocalizationTermSource.h"
#include "client/menu/EntryScreen.h"
#include "engine/world/ClassTable.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {
namespace {

template <class... Tables>
void RegisterTables(Engine::ClassTable& classes) {
    (ConfigurationsManager::RegisterType<Tables>(classes), ...);
}

}  // namespace

void RegisterGameClasses() {
    RegisterFrameworkClasses();
    ReflectionHelpers::Register<GameAppController, App::IAppController>();
    ReflectionHelpers::Register<LocalizationTermSource, ILocalizeSource>();
    ReflectionHelpers::Register<AppClose, IModule>();
    ReflectionHelpers::Register<FirstScreen, IModule>();
}

void RegisterGameComponents(Engine::World& world) {
    RegisterFrameworkComponents(world);
    world.Classes().Add<EntryScreen>();
}

void RegisterGameConfigurations(Engine::ClassTable& classes) {
    RegisterFrameworkConfigurations(classes);
    ConfigurationsManager::RegisterType<GameUINodes>(classes);
    RegisterTables<EventTypeTable, SkeletonAnimationTypeTable, TransformReferenceTable, WaitEventTable>(classes);
    RegisterTables<ElementTypes, ItemKeys, ItemTypes>(classes);
    RegisterTables<SkillTargets, SkillTypes, Tiers, TrainingTypes>(classes);
}

}  // namespace Ostrels
