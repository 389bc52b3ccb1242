#pragma once
#include "engine/ui/Selectable.h"
#include "engine/world/Event.h"

namespace Engine {

class Button : public Selectable, public IPointerClick, public ISubmit {
    ENGINE_CLASS(Button, Selectable) {
        FIELD(_onClick);
        FIELD(_costs);
    }

public:
    /// Raised by a click or by a key, and only while the button is active and interactable.
    Event<>& OnClick() { return _onClick; }

    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override;

private:
    void Activate();

    Event<> _onClick;
    bool _costs = false;  // the player pays at once: nobody does by tapping on from another screen
};

}  // namespace Engine
