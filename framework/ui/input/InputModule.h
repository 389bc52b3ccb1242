#pragma once
#include <cstdint>
#include <glm/vec2.hpp>
#include <string>
#include <vector>

#include "engine/ui/EventSystem.h"
#include "engine/world/Input.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class InputConfig {
    ENGINE_RECORD(InputConfig) { FIELD(InputManagerResourcePath); }

public:
    /// The template with what the game changes about input.
    std::string InputManagerResourcePath = "Input/InputManager";
};

/// Lets the wheel scroll faster.
class BaseInputOverride : public Engine::Component, public Engine::IInputOverride {
    ENGINE_CLASS(BaseInputOverride, Component) { FIELD(_scrollSpeed); }

public:
    glm::vec2 MouseScrollDelta(const Engine::Input& input) const override { return input.MouseScroll() * _scrollSpeed; }

private:
    float _scrollSpeed = 4;
};

/// Touches on every device: where there are none, the mouse is one. Lists that it gives are good until the next call.
class InputModule : public IModule {
public:
    /// The pointer ids of the mouse buttons.
    enum class MouseClick : int32_t { Right = -2, Left = -1 };

    const std::vector<Engine::Touch>& Touches();
    /// Whether there are real ones.
    bool UseTouch() const;
    /// By finger id, and by place in the list when no finger has that id. Without touches a mouse button: 0 or -1 is
    /// the left one, 1 the right one.
    bool TryGetTouch(int32_t index, Engine::Touch& touch) const;
    int32_t TouchCount() const;
    /// What takes touches there, front to back. Pixels from the lower-left corner.
    bool IsPointerOverUIElement(glm::vec2 position, const std::vector<Engine::PointerHit>*& hits);

    void OnCreate() override;
    void ModuleUpdate(float deltaTime) override;
    void Dispose() override;
    int32_t GetPriority() override { return INT32_MAX; }

private:
    bool TryGetMouseTouch(int32_t index, Engine::Touch& touch) const;

    Engine::Ref<Engine::SceneObject> _manager;
    glm::vec2 _lastMousePosition{0}, _mouseDelta{0};
    std::vector<Engine::Touch> _touches;
    std::vector<Engine::PointerHit> _uiRaycastResults;
};

}  // namespace Ostrels
