#pragma once
#include "engine/ui/Selectable.h"
#include "engine/world/Event.h"

namespace Engine {

/// A value on a line. The fill reaches from the start of its parent to the value, the handle stands at it.
class Slider : public Selectable, public IDrag {
    ENGINE_CLASS(Slider, Selectable) {
        FIELD(_value);
        FIELD(_min);
        FIELD(_max);
        FIELD(_wholeNumbers);
        FIELD(_fill);
        FIELD(_handle);
    }

public:
    void OnCreate() override;

    float Value() const { return _value; }
    void SetValue(float value);
    /// Without telling OnValueChanged.
    void SetWithoutNotify(float value);
    float Min() const { return _min; }
    float Max() const { return _max; }
    void SetRange(float min, float max);
    /// 0 to 1.
    float Fraction() const;
    Event<float> OnValueChanged;

    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    std::string Summary() const override;

private:
    void Follow(glm::vec2 pixel);
    float Fitted(float value) const;
    void Show();

    float _value = 0, _min = 0, _max = 1;
    bool _wholeNumbers = false;
    Ref<SceneObject> _fill, _handle;
};

}  // namespace Engine
