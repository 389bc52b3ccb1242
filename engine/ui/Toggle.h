#pragma once
#include "engine/ui/Selectable.h"
#include "engine/world/Event.h"

namespace Engine {

class Toggle;

/// At most one of its toggles is on.
class ToggleGroup final : public Component {
    ENGINE_CLASS(ToggleGroup, Component) { FIELD(_allowSwitchOff); }

public:
    /// Whether a click on the one that is on may leave none.
    bool AllowsSwitchOff() const { return _allowSwitchOff; }
    Toggle* ActiveToggle() const;

private:
    friend class Toggle;
    void SwitchOffOthers(const Toggle& toggle);

    bool _allowSwitchOff = false;
    std::vector<Ref<Toggle>> _members;
};

/// On or off. Shows it by fading groups in and out and by moving a knob.
class Toggle : public Selectable, public IPointerClick, public ISubmit {
    ENGINE_CLASS(Toggle, Selectable) {
        FIELD(_isOn);
        FIELD(_toggleGroup);
        FIELD(_onLook);
        FIELD(_offLook);
        FIELD(_knob);
        FIELD(_knobTravel);
    }

public:
    void OnCreate() override;
    void OnUpdate(float deltaTime) override;
    void OnDestroy() override;

    bool IsOn() const { return _isOn; }
    /// In a group without AllowSwitchOff the one that is on stays on.
    void SetIsOn(bool isOn);
    /// Without telling OnValueChanged.
    void SetWithoutNotify(bool isOn);
    Event<bool> OnValueChanged;

    ToggleGroup* Group() const { return _toggleGroup.Get(); }
    void SetGroup(ToggleGroup* group);

    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override;
    std::string Summary() const override;

private:
    friend class ToggleGroup;
    void Activate();
    bool TryChange(bool isOn);
    void JoinGroup();
    void ShowLook();

    bool _isOn = false;
    Ref<ToggleGroup> _toggleGroup;
    Ref<CanvasGroup> _onLook, _offLook;
    Ref<SceneObject> _knob;
    glm::vec2 _knobTravel{0};  // from off to on
    float _look = 0;           // 0 off to 1 on
};

}  // namespace Engine
