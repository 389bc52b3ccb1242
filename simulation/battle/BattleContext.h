#pragma once
#include "simulation/battle/Signals.h"
#include "simulation/kit/MatchContext.h"
#include "simulation/schema/RuntimeConfig.h"

namespace Ostrels {

// What all frames of a battle share.
class BattleContext final : public SimKit::MatchContext {
public:
    // The initial assets are those of the game data; the static ones the authored timelines and animations.
    BattleContext(RuntimeConfig config, std::shared_ptr<const SimKit::AssetDatabase> staticAssets,
                  std::shared_ptr<const SimKit::AssetDatabase> initialAssets);

    std::unique_ptr<SimKit::Frame> CreateFrame() override;
    std::shared_ptr<SimKit::Asset> CreateAsset(std::string_view className) const override;

    const RuntimeConfig Config;

    const SimKit::Implementers<ISignalOnEndOfTurn> EndOfTurnSignal;
    const SimKit::Implementers<ISignalOnTimelineEvent> TimelineEventSignal;
    const SimKit::Implementers<ISignalOnTimelineAnimationEvent> TimelineAnimationEventSignal;
    const SimKit::Implementers<ISignalOnSkeletonAnimationEvent> SkeletonAnimationEventSignal;
};

}  // namespace Ostrels
