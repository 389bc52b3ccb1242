#pragma once
#include "simulation/kit/MatchContext.h"
#include "simulation/rules/battlefield/Signals.h"
#include "simulation/rules/setup/RuntimeConfig.h"

namespace Ostrels {

class AnimationsAsset;
class TimelinesAsset;

// What all frames of a battle share.
class BattleContext final : public SimKit::MatchContext {
public:
    using Assets = std::shared_ptr<const SimKit::AssetDatabase>;

    // The authored assets are the timelines and the animations; the data assets are those of the game data. Both may
    // serve any number of battles. The player count is that of the slots that people play in.
    BattleContext(RuntimeConfig config, int playerCount, Assets authoredAssets, Assets dataAssets);

    std::unique_ptr<SimKit::Frame> CreateFrame() override;
    std::shared_ptr<SimKit::Asset> CreateAsset(std::string_view className) const override;
    std::vector<uint8_t> WriteConfiguration() const override { return RuntimeConfig::ToByteArray(Config); }

    const RuntimeConfig Config;
    const TimelinesAsset* const Timelines;    // null when there is none
    const AnimationsAsset* const Animations;  // null when there is none

    const SimKit::Implementers<ISignalOnEndOfTurn> EndOfTurnSignal;
    const SimKit::Implementers<ISignalOnTimelineEvent> TimelineEventSignal;
    const SimKit::Implementers<ISignalOnTimelineAnimationEvent> TimelineAnimationEventSignal;
    const SimKit::Implementers<ISignalOnSkeletonAnimationEvent> SkeletonAnimationEventSignal;
};

// The systems of a battle in the order in which they run; fresh ones on each call.
std::vector<std::unique_ptr<SimKit::System>> CreateSystems();

}  // namespace Ostrels
