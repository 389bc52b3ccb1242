#pragma once
#include "engine/ui/Selectable.h"
#include "engine/world/Event.h"

namespace Engine {

enum class ScrollDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
constexpr std::pair<const char*, ScrollDirection> ScrollDirectionNames[] = {
    {"LeftToRight", ScrollDirection::LeftToRight},
    {"RightToLeft", ScrollDirection::RightToLeft},
    {"BottomToTop", ScrollDirection::BottomToTop},
    {"TopToBottom", ScrollDirection::TopToBottom}};
constexpr auto& NamesOf(ScrollDirection) {
    return ScrollDirectionNames;
}

/// Shows which part of something long is visible, and moves it. The handle covers `Size` of its parent.
class ScrollBar : public Selectable, public IDrag {
    ENGINE_CLASS(ScrollBar, Selectable) {
        FIELD(_handle);
        FIELD(_direction);
        FIELD(_value);
        FIELD(_size);
    }

public:
    void OnUpdate(float deltaTime) override;

    /// 0 to 1, along the direction.
    float Value() const { return _value; }
    void SetValue(float value);
    void SetWithoutNotify(float value);
    /// Visible part, 0 to 1.
    float Size() const { return _size; }
    void SetSize(float size);
    ScrollDirection Direction() const { return _direction; }
    SceneObject* Handle() const { return _handle.Get(); }
    Event<float> OnValueChanged;

    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

protected:
    /// The handle's anchors along the track, which a derived class may change.
    virtual void AdjustHandle(glm::vec2& /*low*/, glm::vec2& /*high*/) const {}
    bool IsHorizontal() const { return _direction <= ScrollDirection::RightToLeft; }
    bool IsReversed() const {
        return _direction == ScrollDirection::RightToLeft || _direction == ScrollDirection::TopToBottom;
    }

private:
    Ref<SceneObject> _handle;
    ScrollDirection _direction = ScrollDirection::TopToBottom;
    float _value = 0, _size = 1;
    float _valueAtPress = 0;
};

}  // namespace Engine
