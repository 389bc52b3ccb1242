// Buttons that need no code of their own: they open a screen or go back.
#pragma once
#include <cstdint>
#include <functional>

#include "engine/ui/Button.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Does something when its button is clicked; by default the one on the same object.
class UIActionOnClick : public MonoObject {
    ENGINE_CLASS(UIActionOnClick, MonoObject) { FIELD(_button); }

public:
    void MonoAwake() override;

protected:
    virtual void OnClickAction() = 0;

    Engine::Ref<Engine::Button> _button;
};

class UIGoBackButton : public UIActionOnClick, public IUpdate {
    ENGINE_CLASS(UIGoBackButton, UIActionOnClick) {
        FIELD(_setInteractable);
        FIELD(_cooldownDuration);
        FIELD(_disableButtonDuringCooldown);
    }

public:
    void MonoUpdate(float deltaTime) override;

protected:
    void OnClickAction() override;

private:
    /// Shows by itself whether there is a way back.
    bool _setInteractable = true;
    float _cooldownDuration = 1;  // seconds without a second click
    bool _disableButtonDuringCooldown = true;
    float _lastClickTime = -1;
    bool _isInCooldown = false;
};

/// Stands on the back arrow of a screen. The navigation connects it where the screen's node says "goBack" and hides it
/// elsewhere; a button with an action of its own keeps that.
class UIBackArrow : public Engine::Component {
    ENGINE_CLASS(UIBackArrow, Component) {}

public:
    /// Null when there is no way back.
    void Connect(const std::function<void()>& leave);
};

/// Base of those that may act in the game's main context instead of their own.
class UINavigationActionButton : public UIActionOnClick {
    ENGINE_CLASS(UINavigationActionButton, UIActionOnClick) { FIELD(_useMainContext); }

protected:
    std::string ContextToUse() const;

private:
    bool _useMainContext = false;
};

class UIGoBackToTagButton : public UINavigationActionButton {
    ENGINE_CLASS(UIGoBackToTagButton, UINavigationActionButton) { FIELD(_tag); }

protected:
    void OnClickAction() override;

private:
    int32_t _tag = 0;
};

class UIGoToNextNodeButton : public UINavigationActionButton {
    ENGINE_CLASS(UIGoToNextNodeButton, UINavigationActionButton) { FIELD(_nodeId); }

protected:
    void OnClickAction() override;

private:
    int32_t _nodeId = 0;
};

class UIGoToNextTagButton : public UINavigationActionButton {
    ENGINE_CLASS(UIGoToNextTagButton, UINavigationActionButton) { FIELD(_tag); }

protected:
    void OnClickAction() override;

private:
    int32_t _tag = 0;
};

/// Takes a single click; for buttons whose screen goes with it.
class UINavigationButtonOneClick : public UIActionOnClick {
    ENGINE_CLASS(UINavigationButtonOneClick, UIActionOnClick) {}

protected:
    void OnClickAction() override { _button->SetInteractable(false); }
};

}  // namespace Ostrels
