#pragma once
#include <any>

#include "engine/ui/Toggle.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/ITabButton.h"

namespace Ostrels {

/// A panel that its button slides aside and back. It can be the button of a tab.
class CollapsibleElement : public MonoObject, public ITabButton {
public:
    enum class EDirection : int32_t { X = 0, Y = 1 };

private:
    ENGINE_CLASS(CollapsibleElement, MonoObject) {
        FIELD(_button);
        FIELD(_collapsedOffset);
        FIELD(_collapseDirection);
        FIELD(_animationDuration);
    }

public:
    /// Ignored while it slides.
    void Collapse(bool collapse);

    std::any GetCustomData() override { return _customData; }
    void SetCustomData(std::any customData) { _customData = std::move(customData); }
    /// Starts it; where it stands now is its open place.
    void OnSetupTabButton() override;

private:
    void Animate(bool collapse);

    Engine::Ref<Engine::Selectable> _button;  // a button or a toggle
    float _collapsedOffset = 0;
    EDirection _collapseDirection = EDirection::X;
    float _animationDuration = 0.2f;
    bool _collapsed = false, _animating = false, _initialized = false;
    glm::vec2 _startPosition{0};
    std::any _customData;
};
constexpr std::pair<const char*, CollapsibleElement::EDirection> CollapseDirectionNames[] = {
    {"X", CollapsibleElement::EDirection::X}, {"Y", CollapsibleElement::EDirection::Y}};
constexpr auto& NamesOf(CollapsibleElement::EDirection) {
    return CollapseDirectionNames;
}

/// The same without tabs: its toggle slides it from the start.
class CollapsibleToggleElement : public CollapsibleElement {
    ENGINE_CLASS(CollapsibleToggleElement, CollapsibleElement) { FIELD(_toggle); }

public:
    void MonoAwake() override;

private:
    Engine::Ref<Engine::Toggle> _toggle;
};

}  // namespace Ostrels
