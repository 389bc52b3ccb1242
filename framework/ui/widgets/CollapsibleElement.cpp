/*
 * Slides an object between its open place and one shifted along a single axis. OnSetupTabButton
 * records the open place and connects the button or toggle; Collapse starts a tween unless one is
 * under way, and the end of that tween admits the next.
 */
#include "framework/ui/widgets/CollapsibleElement.h"

#include "engine/ui/Button.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void CollapsibleElement::OnSetupTabButton() {
    // A second setup would connect the handlers twice and could take a shifted place for the open
    // one.
    if (std::exchange(_initialized, true)) return;
    _startPosition = Owner().AnchoredPosition();
    const Engine::Ref<CollapsibleElement> self = this;
    if (auto* const button = dynamic_cast<Engine::Button*>(_button.Get())) {
        button->OnClick().Add([self] {
            if (self) self->Collapse(!self->_collapsed);
        });
    } else if (auto* const toggle = dynamic_cast<Engine::Toggle*>(_button.Get())) {
        toggle->OnValueChanged.Add([self](bool isOn) {
            if (self) self->Collapse(isOn);
        });
        Collapse(toggle->IsOn());
    } else {
        Logger::LogError("Button type not supported.", this);
    }
}

void CollapsibleElement::Collapse(bool collapse) {
    if (!_animating) Animate(collapse);
}

void CollapsibleElement::Animate(bool collapse) {
    _animating = true;
    _collapsed = collapse;
    glm::vec2 target = _startPosition;
    // The direction's value is the index into the vector: with Y and an offset of 50, (10, 20)
    // becomes (10, 70).
    if (collapse) target[static_cast<int>(_collapseDirection)] += _collapsedOffset;
    TweenExt::Run(Engine::Tween::AnchoredPosition(&Owner(), target, _animationDuration)->OnComplete([this] {
        _animating = false;
    }),
                  this, UpdateMode::Any);
}

void CollapsibleToggleElement::MonoAwake() {
    if (!_toggle) return;
    const Engine::Ref<CollapsibleToggleElement> self = this;
    _toggle->OnValueChanged.Add([self](bool isOn) {
        if (self) self->Collapse(isOn);
    });
    OnSetupTabButton();
    Collapse(_toggle->IsOn());
}

}  // namespace Ostrels
