#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <unordered_set>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// A loading object whose progress the loading screen shows.
class ILoadingScreenProgress {
public:
    virtual ~ILoadingScreenProgress() = default;
    /// Its share of the bar.
    virtual int32_t GetLoadingWeight() = 0;
    /// From 0 up to the weight.
    virtual int32_t GetLoadingProgress() = 0;
};

/// Keeps the loading screen up while anybody has work to finish.
class LoadingScreenManager : public IModule {
public:
    struct Popup {
        std::string Message;
        std::string Title;
        std::function<void()> ConfirmAction;
        std::function<void()> CancelAction;
        bool HideCancel = false;
        std::optional<std::string> ConfirmText;
        std::optional<std::string> CancelText;
    };

    /// The object is told apart by its address and must be removed before it goes.
    void AddLoadingObject(const void* object) { _loadingObjects.insert(object); }
    void RemoveLoadingObject(const void* object, float /*delay*/) { _loadingObjects.erase(object); }
    bool IsActive() const { return !_loadingObjects.empty(); }

    /// Shows a question or an error while the screens of the game cannot; it takes the place of an earlier one.
    void ShowPopup(Popup popup);
    void HidePopup() { _popup.reset(); }
    /// The pop-up that is open, or null.
    const Popup* OpenPopup() const { return _popup ? &*_popup : nullptr; }

    void OnCreate() override {}
    void Dispose() override {
        _loadingObjects.clear();
        _popup.reset();
    }

private:
    std::unordered_set<const void*> _loadingObjects;
    std::optional<Popup> _popup;
};

}  // namespace Ostrels
