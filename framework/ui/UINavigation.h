#pragma once
#include <any>
#include <cstdint>
#include <string>
#include <unordered_map>

#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Moves between the screens of one context.
class UIStateMachine {
public:
    virtual ~UIStateMachine() = default;
    virtual bool CanGoBack() const = 0;
    virtual bool GoBack(const std::any& customData) = 0;
    /// Opens a node.
    virtual bool GoToNode(int32_t nodeId, const std::any& customData) = 0;
    /// Follows the link with that tag from the current node.
    virtual bool GoToNextNode(int32_t tag, const std::any& customData) = 0;
    /// Back to the screen before that node.
    virtual bool GoBackBeforeNode(int32_t nodeId) = 0;
    virtual bool IsCurrentNode(int32_t nodeId) const = 0;
};

/// Opens and closes screens by context and by the ids and tags of the navigation graph. An unknown context answers
/// false.
class UINavigation : public IModule {
public:
    static UINavigation* Instance() { return Core::GetModule<UINavigation>(); }

    /// The machine belongs to the caller, who removes it in time.
    void AddUIStateMachine(const std::string& context, UIStateMachine& machine) {
        _machines.emplace(context, &machine);
    }
    void RemoveUIStateMachine(const std::string& context) { _machines.erase(context); }
    /// Whether screens can be shown.
    bool Initialized() const { return !_machines.empty(); }

    bool CanGoBack(const std::string& context) const;
    bool GoBack(const std::string& context, const std::any& customData = {});
    bool GoNextNode(const std::string& context, int32_t nodeId, const std::any& customData = {});
    bool GoNext(const std::string& context, int32_t tag, const std::any& customData = {});
    bool GoBackBeforeNode(const std::string& context, int32_t nodeId);
    bool IsCurrentNode(const std::string& context, int32_t nodeId) const;

    void OnCreate() override {}
    void Dispose() override { _machines.clear(); }

private:
    UIStateMachine* Find(const std::string& context) const;

    std::unordered_map<std::string, UIStateMachine*> _machines;
};

}  // namespace Ostrels
