#pragma once
#include "engine/world/SceneObject.h"

namespace Engine {

/// What takes part in drawing a canvas.
class CanvasElement : public Component {
    ENGINE_CLASS(CanvasElement, Component) {}

public:
    enum class Role { Canvas, Group, Clip, Graphic };
    virtual Role ElementRole() const = 0;
};

/// Fades and locks everything below it.
class CanvasGroup final : public CanvasElement {
    ENGINE_CLASS(CanvasGroup, CanvasElement) {
        FIELD(_alpha);
        FIELD(_interactable);
        FIELD(_blocksRaycasts);
    }

public:
    Role ElementRole() const override { return Role::Group; }

    /// Multiplies with the groups above. What is transparent still takes touches, unless BlocksRaycasts is off.
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    /// When off, nothing below it can be used; it shows as disabled.
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    /// When off, touches go through to what lies behind.
    bool BlocksRaycasts() const { return _blocksRaycasts; }
    void SetBlocksRaycasts(bool blocks) { _blocksRaycasts = blocks; }

    std::string Summary() const override;

private:
    float _alpha = 1;
    bool _interactable = true;
    bool _blocksRaycasts = true;
};

/// Cuts everything below it to its rectangle, for the eye and for touches. The edges stay upright.
class ClipMask final : public CanvasElement {
    ENGINE_CLASS(ClipMask, CanvasElement) {
        FIELD(_margin);
        FIELD(_softness);
    }

public:
    Role ElementRole() const override { return Role::Clip; }
    /// The rectangle grown by the margin, in its own space.
    Rect Area() const;
    /// How far from the upper and lower edge its content fades.
    float Softness() const { return _softness; }

private:
    glm::vec4 _margin{0};  // left, bottom, right, top
    float _softness = 0;
};

}  // namespace Engine
