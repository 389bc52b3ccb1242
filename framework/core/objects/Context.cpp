/*
 * Answers each context's questions from the clock behind Core::Time(), asked anew at every call.
 * The custom speed is kept in that clock and not in the context, so SetSpeed on one
 * CustomSpeedContext changes the speed of the others too.
 */
#include "framework/core/objects/Context.h"

#include "framework/core/modules/Core.h"

namespace Ostrels {

float DefaultContext::GetDeltaTime() const {
    return Core::Time()->DeltaTime();
}
float DefaultContext::GetFixedDeltaTime() const {
    return Core::Time()->FixedDeltaTime();
}

float UnscaleContext::GetDeltaTime() const {
    return Core::Time()->UnscaledDeltaTime();
}
float UnscaleContext::GetFixedDeltaTime() const {
    return Core::Time()->UnscaledFixedDeltaTime();
}

float CustomSpeedContext::GetDeltaTime() const {
    return Core::Time()->CustomDeltaTime();
}
float CustomSpeedContext::GetFixedDeltaTime() const {
    return Core::Time()->FixedDeltaTime() * Core::Time()->CustomTimeScale();
}
void CustomSpeedContext::SetSpeed(float speed) {
    Core::Time()->SetCustomTimeScale(speed);
}

}  // namespace Ostrels
