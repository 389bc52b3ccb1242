/*
 * Assembles what the frames of one battle share: the component registry, the systems in their
 * order, the configuration and the asset databases. The constructor hands registry and systems to
 * the base class, then looks up the authored assets and builds the signal lists from those
 * systems. Frames made later get a reference to this context, and assets are created from it by
 * class name.
 */
#include "simulation/rules/setup/BattleContext.h"

#include "simulation/kit/View.h"
#include "simulation/rules/abilities/AbilitySystem.h"
#include "simulation/rules/battlefield/BattleMonsterSystem.h"
#include "simulation/rules/bot/BotAsset.h"
#include "simulation/rules/setup/BattleInitializationSystem.h"
#include "simulation/rules/steps/BattleStepAsset.h"
#include "simulation/rules/steps/BattleStepsSystem.h"
#include "simulation/rules/timelines/TimelineSystems.h"
#include "simulation/rules/timelines/TimelinesAsset.h"
#include "simulation/rules/turns/ActionSystems.h"
#include "simulation/rules/turns/BattleSystem.h"
#include "simulation/rules/turns/Commands.h"
#include "simulation/schema/Components.h"

namespace Ostrels {

namespace {

// The static local is filled by the first call and shared by every later context, so registration
// runs once per process.
const ComponentRegistry& Components() {
    static const ComponentRegistry registry = [] {
        ComponentRegistry components;
        components.Add<View>("View");
        AddGameComponents(components);
        return components;
    }();
    return registry;
}

// Gives null without a database, so a battle can be set up with no authored assets.
template <class T>
const T* FindAuthored(const BattleContext::Assets& assets) {
    return assets ? AssetCast<T>(assets->FindByPath(T::AssetPath)) : nullptr;
}

// Keeps a place that systems of the kit have in the order.
class EmptySystem final : public System {
    void Update(Frame&) override {}
};

}  // namespace

std::vector<std::unique_ptr<System>> CreateSystems() {
    std::vector<std::unique_ptr<System>> systems;
    // The comma fold pushes from left to right, so the order of the arguments below is the order
    // of the vector. The make_unique calls themselves may run in any order.
    const auto add = [&]<class... T>(std::unique_ptr<T>... system) { (systems.push_back(std::move(system)), ...); };
    add(std::make_unique<BattleInitializationSystem>(),
        std::make_unique<EmptySystem>(),              // debug commands
        std::make_unique<EmptySystem>(),              // player connections
        std::make_unique<AbilitySystem>(),            // before everything that asks abilities
        std::make_unique<BattleMonsterSystem>(),      //
        std::make_unique<TimerSystem>(),              //
        std::make_unique<SkeletonAnimationSystem>(),  // its events are there when the timelines play
        std::make_unique<TimelineSystem>(),           // before the steps that wait for timelines
        std::make_unique<BattleSystem>(),             // a root step that it adds runs in the same tick
        std::make_unique<BattleStepsSystem>(),        //
        std::make_unique<BotSystem>(),                //
        std::make_unique<ActionSystem>(),             //
        std::make_unique<MonsterSelectionSystem>(),   //
        std::make_unique<IdleAnimationSystem>());
    return systems;
}

// Both lookups need authoredAssets before the body moves it away. The signal lists read Systems,
// which the base class has filled by then. The body reads Config because the parameter config has
// been moved from.
BattleContext::BattleContext(RuntimeConfig config, int playerCount, Assets authoredAssets, Assets dataAssets)
    : MatchContext(Components(), CreateSystems()),
      Config(std::move(config)),
      Timelines(FindAuthored<TimelinesAsset>(authoredAssets)),
      Animations(FindAuthored<AnimationsAsset>(authoredAssets)),
      EndOfTurnSignal(Systems),
      TimelineEventSignal(Systems),
      TimelineAnimationEventSignal(Systems),
      SkeletonAnimationEventSignal(Systems) {
    PlayerCount = playerCount;
    Seed = Config.Seed;
    Map = Config.Map;
    // A null database leaves the member as the base class made it.
    if (authoredAssets) StaticAssets = std::move(authoredAssets);
    if (dataAssets) InitialAssets = std::move(dataAssets);
    CommandFactories.push_back(std::make_unique<SurrenderCommand>());
    CommandFactories.push_back(std::make_unique<EmoteCommand>());
}

std::unique_ptr<Frame> BattleContext::CreateFrame() {
    return std::make_unique<SimFrame>(*this);
}

// Tries the bot first, then the flow and effect steps by their class name; an unknown name gives
// null.
std::shared_ptr<Asset> BattleContext::CreateAsset(std::string_view className) const {
    if (className == ClassName<SimpleBot>()) return std::make_shared<SimpleBot>();
    for (const auto& steps : {FlowSteps(), EffectSteps()})
        for (const StepClass& step : steps)
            if (step.Name == className) return step.Create();
    return nullptr;
}

}  // namespace Ostrels
