#pragma once
#include "engine/drawing/Look.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvents.h"

namespace Engine {

enum class SelectableState { Normal, Highlighted, Pressed, Selected, Disabled };

/// Something that a player can use. Shows its state on a graphic: a tint, another sprite while pressed, a content that
/// goes down with the press, and a change of size.
class Selectable : public Component,
                   public IPointerEnter,
                   public IPointerExit,
                   public IPointerDown,
                   public IPointerUp,
                   public ISelect {
    ENGINE_CLASS(Selectable, Component) {
        FIELD(_interactable);
        FIELD(_targetGraphic);
        FIELD(_highlightedTint);
        FIELD(_pressedTint);
        FIELD(_selectedColor);
        FIELD(_disabledColor);
        FIELD(_dimmed);
        FIELD(_pressedSprite);
        FIELD(_content);
        FIELD(_pressedOffset);
        FIELD(_pressedScale);
    }

public:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate(float deltaTime) override;

    /// Its own flag, and that of every group around it.
    bool IsInteractable() const;
    void SetInteractable(bool interactable);
    SelectableState State() const { return _state; }
    /// Makes it the object that keys go to.
    void Select();

    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;

    /// Finds the state anew; after a change around it.
    void RefreshState();
    std::string Summary() const override { return IsInteractable() ? "" : "not interactable"; }

protected:
    bool IsSelected() const { return _isSelected; }
    /// For looks of a derived class.
    virtual void OnStateChanged(SelectableState) {}

private:
    struct Look {
        Graphic::Shade Shade;
        float Press = 0;  // 0 to 1
        float Dim = 0;
    };
    void Show(const Look& look);

    bool _interactable = true;
    Ref<Graphic> _targetGraphic;
    Color _highlightedTint;
    Color _pressedTint{0.9f, 0.88f, 0.94f};
    // In place of the graphic's own colour; a transparent one leaves it.
    Color _selectedColor{0, 0, 0, 0};
    Color _disabledColor = Palette::Disabled;
    Ref<CanvasGroup> _dimmed;  // half transparent while disabled
    SpriteRef _pressedSprite;
    Ref<SceneObject> _content;
    glm::vec2 _pressedOffset{0};
    float _pressedScale = 1;

    SelectableState _state = SelectableState::Normal;
    bool _isHovered = false, _isPressed = false, _isSelected = false;
    SpriteRef _normalSprite;
    Look _from, _shown, _to;
    float _progress = 1;
};

}  // namespace Engine
