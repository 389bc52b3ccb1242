#pragma once
#include <cstdint>
#include <functional>
#include <string>

namespace Ostrels {

/// What a pop-up of the navigation shows and does.
struct BasePopUpCustomData {
    std::string Title;
    std::string Message;
    std::function<void()> ConfirmAction;
    std::function<void()> CancelAction;
    bool HideCancel = false;
    std::string ConfirmText;
    std::string CancelText;
};

/// The same with a field for text, which the confirmation receives.
struct InputPopUpCustomData {
    std::string Title;
    std::string Message;
    std::function<void(const std::string& text)> ConfirmAction;
    std::function<void()> CancelAction;
    bool HideCancel = false;
    std::string ConfirmText;
    std::string CancelText;
    std::string InputText;
    std::string InputPlaceHolder;
    int32_t CharacterLimit = 0;
};

}  // namespace Ostrels
