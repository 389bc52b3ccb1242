#pragma once
#include <memory>

#include "engine/ui/PointerEvents.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/widgets/IButtonGroup.h"
#include "framework/ui/widgets/PressAnimation.h"
#include "framework/ui/widgets/UIButtonSettings.h"

namespace Ostrels {

/// What the framework adds to a widget of the toolkit that is clicked: a group in which one click at a time may be
/// pending, a delay between the click and what it does, and a movement that answers the finger. While the group of a
/// widget has a click pending, the widget neither lights up nor can it be pressed, clicked or selected.
template <class Widget>
class PressableOn : public MonoObjectOn<Widget>, public IButtonGroup {
    ENGINE_CLASS(PressableOn, MonoObjectOn<Widget>) {
        FIELD(_collider);
        FIELD(_setup);
        FIELD(_group);
        FIELD(_clickActionDelay);
        FIELD(_animation);
        FIELD(_minScale);
        FIELD(_maxScale);
        FIELD(_pointerEnterDuration);
        FIELD(_pointerExitDuration);
        FIELD(_clickDuration);
    }

public:
    using Animation = PressAnimation::Kind;

    /// Raised by every click, even while the widget is not interactable; what the toolkit's own event tells is not.
    Engine::Event<> OnClick;

    int32_t Group() const override { return _group; }

    void OnStart() override {
        Widget::OnStart();
        // For a widget that woke before the framework was there.
        MonoObjectUtils::InternalAwake(*this);
    }
    void OnDisable() override {
        MonoObjectOn<Widget>::OnDisable();
        _press.Release();
    }
    void OnDestroy() override {
        _press.Kill();
        _clickRoutine.Kill();
        MonoObjectOn<Widget>::OnDestroy();
    }
    void InitialSetup() override {
        if (_setup) {
            _group = _setup->Group();
            _clickActionDelay = _setup->ClickActionDelay();
        }
        if (_animation) {
            _minScale = _animation->MinScale();
            _maxScale = _animation->MaxScale();
            _pointerEnterDuration = _animation->PointerEnterDuration();
            _pointerExitDuration = _animation->PointerExitDuration();
            _clickDuration = _animation->ClickDuration();
        }
    }
    void MonoAwake() override { _enabled = true; }
    void MonoDestroy() override { Unlock(); }

    void OnPointerEnter(const Engine::PointerEvent& event) override {
        if (!IsLocked()) Widget::OnPointerEnter(event);
    }
    void OnPointerDown(const Engine::PointerEvent& event) override {
        if (IsLocked()) return;
        Widget::OnPointerDown(event);
        if (event.IsPrimary()) SetAnimation(Animation::PointerEnter);
    }
    void OnPointerUp(const Engine::PointerEvent& event) override {
        Widget::OnPointerUp(event);
        if (event.IsPrimary()) SetAnimation(Animation::PointerExit);
    }
    void OnPointerClick(const Engine::PointerEvent& event) override {
        if (!event.IsPrimary() || IsLocked()) return;
        if (UINavigation* const navigation = UINavigation::Instance()) navigation->AddActiveButtonInGroup(*this);
        if (_clickActionDelay > 0) {
            _clickRoutine.Kill();
            _clickRoutine = ContextObjectUtils::AddRoutine(
                this, _clickActionDelay, [this, event] { Click(event); }, UpdateMode::Any);
        } else {
            Click(event);
        }
        SetAnimation(Animation::Click);
    }
    void OnSubmit() override {
        if (!IsLocked()) Widget::OnSubmit();
    }
    void OnSelect() override {
        if (!IsLocked()) Widget::OnSelect();
    }

protected:
    bool IsLocked() const {
        const UINavigation* const navigation = UINavigation::Instance();
        return navigation && navigation->IsActiveButtonInGroup(_group);
    }
    virtual void SetAnimation(Animation animation) { Animate(animation, this->Owner()); }
    void Animate(Animation animation, Engine::SceneObject& pivot) {
        if (!_enabled) return;
        _press.Play(animation, {_minScale, _maxScale, _pointerEnterDuration, _pointerExitDuration, _clickDuration},
                    pivot, _collider.Get(), *this);
    }

private:
    /// What the click does, at once or after the delay.
    void Click(const Engine::PointerEvent& event) {
        // A listener that throws must not leave the group locked.
        struct Unlocker {
            PressableOn& Button;
            ~Unlocker() { Button.Unlock(); }
        } const unlocker{*this};
        Widget::OnPointerClick(event);
        OnClick.Raise();
    }
    void Unlock() {
        if (UINavigation* const navigation = UINavigation::Instance()) navigation->RemoveActiveButtonFromGroup(*this);
    }

    Engine::Ref<Engine::SceneObject> _collider;
    std::shared_ptr<const UIButtonSetup> _setup;
    int32_t _group = 0;
    float _clickActionDelay = 0;  // seconds
    std::shared_ptr<const UIButtonAnimation> _animation;
    float _minScale = 0.9f, _maxScale = 1.1f;
    float _pointerEnterDuration = 0.25f, _pointerExitDuration = 0.25f, _clickDuration = 0.35f;

    PressAnimation _press;
    bool _enabled = false;  // nothing moves before the framework has taken it over
    RoutineRef _clickRoutine;
};

}  // namespace Ostrels
