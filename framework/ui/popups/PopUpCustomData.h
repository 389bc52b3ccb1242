#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace Ostrels {

/// What a pop-up of the navigation shows and does.
struct BasePopUpCustomData {
    std::string Title;
    std::string Message;
    std::function<void()> ConfirmAction;
    /// Also when the pop-up goes without an answer.
    std::function<void()> CancelAction;
    bool HideCancel = false;
    std::optional<std::string> ConfirmText;  // "Yes"
    std::optional<std::string> CancelText;   // "No"
};

/// The same with a field for text, which the confirmation receives.
struct InputPopUpCustomData : BasePopUpCustomData {
    std::function<void(const std::string& text)> ConfirmAction;
    std::string InputText;
    std::string InputPlaceHolder;
    int32_t CharacterLimit = 0;  // 0 is no limit
};

}  // namespace Ostrels
