#pragma once
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>

#include "engine/world/Event.h"
#include "framework/core/IModule.h"

namespace Ostrels {

/// Tells the modules what the system does with the application, and shows the game's pop-ups for them.
class App : public IModule {
public:
    struct ErrorPopup {
        std::string Message;
        std::string Title;
        std::function<void()> ConfirmAction;
        std::optional<std::string> ConfirmText;
        std::function<void()> OnCancel;
        std::optional<std::string> CancelText;
        bool HideCancel = false;
    };
    struct InputPopup {
        std::string Message;
        std::string Title;
        int32_t MaxCharacterLimit = 0;
        std::function<void(const std::string& text)> ConfirmAction;
        std::optional<std::string> ConfirmText;
        std::function<void()> OnCancel;
        std::optional<std::string> CancelText;
        bool HideCancel = false;
        std::string InputPlaceholder;
        std::string InputText;
    };

    /// Shows pop-ups; the game has one registered implementation.
    class IAppController {
    public:
        virtual ~IAppController() = default;
        virtual void ShowErrorPopup(const ErrorPopup& popup) = 0;
        /// The only way on is a restart.
        virtual void ShowErrorOnInitializationPopup(const std::string& message) = 0;
        virtual void ShowInputPopup(const InputPopup& popup) = 0;
    };

    App();

    Engine::Event<bool> OnApplicationPause;
    Engine::Event<bool> OnApplicationFocus;
    void InvokeOnApplicationPause(bool paused) { OnApplicationPause.Raise(paused); }
    void InvokeOnApplicationFocus(bool focused) { OnApplicationFocus.Raise(focused); }

    // Without a controller these do nothing.
    void ShowErrorPopup(const ErrorPopup& popup) {
        if (_controller) _controller->ShowErrorPopup(popup);
    }
    void ShowErrorOnInitializationPopup(const std::string& message) {
        if (_controller) _controller->ShowErrorOnInitializationPopup(message);
    }
    void ShowInputPopup(const InputPopup& popup) {
        if (_controller) _controller->ShowInputPopup(popup);
    }

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return std::numeric_limits<int32_t>::max(); }

private:
    std::unique_ptr<IAppController> _controller;
};

}  // namespace Ostrels
