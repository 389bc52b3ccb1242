#pragma once
#include <any>

namespace Ostrels {

/// A button of a row of tabs that has something to say about its page.
class ITabButton {
public:
    virtual ~ITabButton() = default;
    /// For the page, in place of what the tabs were given; empty leaves that.
    virtual std::any GetCustomData() = 0;
    /// Once, when the tabs start.
    virtual void OnSetupTabButton() = 0;
};

}  // namespace Ostrels
