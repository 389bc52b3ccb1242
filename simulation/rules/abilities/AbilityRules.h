#pragma once
#include "simulation/data/AbilityData.h"
#include "simulation/rules/abilities/TriggerEvent.h"

namespace Ostrels {

// An ability that does something when a trigger fires, normally by adding steps.
class AbilityEffectData : public AbilityData {
public:
    // True: the effect finds its targets itself.
    virtual bool AutoCalculateTargets() const { return false; }
    virtual void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
                       const TriggerEvent& event) const = 0;
};

// An ability that takes part in the battle's computations by answering questions.
class AbilityPassiveData : public AbilityData {
public:
    bool PositiveForAllies() const final { return false; }
    virtual bool Stackable() const { return true; }
    virtual std::span<const AbilityPassiveTrigger> SupportedTriggers() const = 0;
    // A number, or 0 and 1 for no and yes. Asked only about supported triggers.
    virtual int Answer(SimFrame& f, PassiveQuestion& question) const = 0;
};

// An argument of an ability, conditional or target item.
template <class T>
struct Argument {
    T& Field;
    JSONFieldNotFound Policy;
};
template <class T>
Argument<T> Required(T& field) {
    return {field, JSONFieldNotFound::LogError};
}
template <class T>
Argument<T> Optional(T& field) {
    return {field, JSONFieldNotFound::None};
}

// Reads "arg1", "arg2", ... in turn.
template <class... T>
void ReadArguments(const Common::JsonNode& data, const Argument<T>&... arguments) {
    static constexpr std::string_view keys[] = {"arg1", "arg2", "arg3", "arg4", "arg5", "arg6"};
    static_assert(sizeof...(T) <= std::size(keys));
    size_t next = 0;
    (JSONUtils::GetField(data, arguments.Field, keys[next++], arguments.Policy), ...);
}

}  // namespace Ostrels
