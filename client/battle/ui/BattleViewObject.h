#pragma once
#include <string>

#include "client/match/session/ISimulationViewUpdate.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/kit/FixedPoint.h"
#include "simulation/kit/References.h"

namespace Ostrels {

class BattleViewController;
class SimFrame;
enum class BattlePhase : int32_t;

/// Base of what shows the running battle on the screen: told of each view frame, after the mirror of the battle.
class BattleViewObject : public MonoObject, public ISimulationViewUpdate {
    ENGINE_CLASS(BattleViewObject, MonoObject) {}

public:
    std::string SimulationRunnerId() override;
};

/// What the parts of the battle's screens have in common.
namespace BattleUIUtils {

/// A copy of the predicted frame, which bears any question; good until the next call or view update.
bool TryGetFrame(SimFrame*& frame);
/// The view of the battle once it has a mirror; else null.
BattleViewController* View();
/// Whether the battle stands still for want of a line, which takes no choice.
bool IsLineLost();
/// Whether players choose their actions.
bool IsChoosing(BattlePhase phase);

float ToSeconds(SimKit::FP time);
/// What a bar shows on its way to the seconds that are left.
float FollowTimer(float shown, float seconds, float deltaTime);

}  // namespace BattleUIUtils

}  // namespace Ostrels
