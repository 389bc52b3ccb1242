#pragma once
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "framework/services/SessionInformation.h"

namespace Ostrels {

/// Knows what this run is, tells the modules what the system does with the application, and shows the game's pop-ups
/// for them.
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

    /// Of a program that ended because the player may not or will not go on.
    static constexpr int RefusedExitCode = 123;

    App();
    ~App() override { Dispose(); }

    SessionInformation& SessionInfo() { return _sessionInfo; }
    const SessionInformation& SessionInfo() const { return _sessionInfo; }

    Engine::Event<bool> OnApplicationPause;
    Engine::Event<bool> OnApplicationFocus;
    Engine::Event<> OnMemoryLow;
    void InvokeOnApplicationPause(bool paused) { OnApplicationPause.Raise(paused); }
    void InvokeOnApplicationFocus(bool focused) { OnApplicationFocus.Raise(focused); }
    void InvokeMemoryLow();

    // Without a controller these do nothing. Once start-up has failed, its pop-up stays: nothing else may take its
    // place.
    void ShowErrorPopup(const ErrorPopup& popup);
    /// Without a way to cancel.
    void ShowErrorPopup(const std::string& message, std::function<void()> confirmAction = {},
                        std::optional<std::string> confirmText = {});
    void ShowErrorOnInitializationPopup(const std::string& message);
    void ShowInputPopup(const InputPopup& popup);

    void OnCreate() override {}
    void Dispose() override;
    int32_t GetPriority() override { return std::numeric_limits<int32_t>::max(); }

private:
    SessionInformation _sessionInfo;
    bool CanShowPopup() const { return _controller && !_hasStartFailed; }

    std::unique_ptr<IAppController> _controller;
    bool _hasStartFailed = false;
    Engine::Subscription _lowMemoryListener;
};

}  // namespace Ostrels
