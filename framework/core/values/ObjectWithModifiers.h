// A number of the presentation that several effects raise and lower without knowing of each other: each takes back
// exactly what it added, at once or gradually.
#pragma once
#include <cstdint>
#include <glm/vec2.hpp>
#include <string>
#include <vector>

#include "engine/world/Event.h"
#include "engine/world/Object.h"
#include "framework/core/objects/ContextObjects.h"

namespace Ostrels {

/// A multiplier adds that fraction of the base value, so multipliers do not compound. Other values have no effect.
enum class ModifierType : int32_t { Additive = 0, Multiplier = 1 };

class IObjectWithModifiers;

/// Names one modifier. It may outlive the value that it belongs to; the empty one names nothing.
struct ModifierReference {
    int32_t Id = 0;
    int32_t FrameStamp = 0;
    Engine::Ref<IObjectWithModifiers> ObjectModifiers;

    void Remove() const;
    /// Seconds.
    void RemoveOverTime(float time) const;
    bool operator==(const ModifierReference&) const = default;
};

class IObjectWithModifiers : public Engine::Object {
public:
    virtual void RemoveModifier(const ModifierReference& reference) = 0;
    virtual void RemoveModifierOverTime(const ModifierReference& reference, float time) = 0;
};

/// T is float or glm::vec2. Changes over time run with the clock of the object's context; one that takes 0 seconds or
/// less is done at the next update. Listeners may change the value again.
template <class T>
class ObjectWithModifiers : public IObjectWithModifiers, public IUpdate {
public:
    /// Told the current value after every change of the modifiers. A new base value is not announced.
    Engine::Event<T> OnObjectModified;
    /// The same, with ContextObject.
    Engine::Event<T, Engine::Object*> OnObjectModifiedWithContext;
    // Free for the owner.
    int32_t ObjectId = 0;
    Engine::Ref<Engine::Object> ContextObject;

    explicit ObjectWithModifiers(T baseValue, std::string contextId = {})
        : _baseValue(baseValue), _contextId(std::move(contextId)) {}
    ~ObjectWithModifiers() override { Clean(); }

    T BaseValue() const { return _baseValue; }
    void SetBaseValue(T baseValue) { _baseValue = baseValue; }
    /// The base value with all modifiers.
    T CurrentValue() const;

    ModifierReference AddModifier(T amount, ModifierType type);
    /// Goes from the initial to the target amount and stays there.
    ModifierReference AddModifierOverTime(T initialAmount, T targetAmount, ModifierType type, float time);
    void RemoveModifier(const ModifierReference& reference) override;
    /// At a rate that takes the full amount away in that time. An earlier removal keeps its own time.
    void RemoveModifierOverTime(const ModifierReference& reference, float time) override;
    void RemoveAllModifiers();
    void RemoveAllModifiersOverTime(float time);

    /// Counts from the next change over time on.
    void SetContextId(std::string contextId) { _contextId = std::move(contextId); }
    std::string GetInitialContextId() override { return _contextId; }
    void MonoUpdate(float deltaTime) override;
    /// Takes it out of the updates; it does so itself when nothing changes any more.
    void Clean();

protected:
    virtual T ClampValue(T value) const { return value; }

private:
    enum class Change { None, Adding, Removing };
    struct Modifier {
        ModifierReference Reference;
        ModifierType Type;
        T Value;
        T FullAmount;
        Change Pending = Change::None;
        float Time = 0;
    };

    Modifier* Find(const ModifierReference& reference);
    ModifierReference Store(T value, T fullAmount, ModifierType type, Change change, float time);
    bool HasPending() const;
    void Register();
    void Notify();

    T _baseValue;
    std::vector<Modifier> _modifiers;
    std::string _contextId;
};

extern template class ObjectWithModifiers<float>;
extern template class ObjectWithModifiers<glm::vec2>;

using Vector2WithModifiers = ObjectWithModifiers<glm::vec2>;

class FloatWithModifiers : public ObjectWithModifiers<float> {
public:
    FloatWithModifiers(std::string contextId, float baseValue, float minValue, float maxValue)
        : ObjectWithModifiers(baseValue, std::move(contextId)), _minValue(minValue), _maxValue(maxValue) {}

protected:
    float ClampValue(float value) const override {
        return value < _minValue ? _minValue : value > _maxValue ? _maxValue : value;
    }

private:
    float _minValue;
    float _maxValue;
};

}  // namespace Ostrels
