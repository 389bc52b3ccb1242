/*
 * Passes each navigation request to the state machine that is registered under its context. The
 * methods look the machine up through Find and return its own answer, so no state of the screens
 * is kept here. The map holds plain pointers, so a machine has to be removed before it is
 * destroyed.
 */
#include "framework/ui/UINavigation.h"

namespace Ostrels {

UIStateMachine* UINavigation::Find(const std::string& context) const {
    const auto found = _machines.find(context);
    // The index operator would insert a null machine for an unknown context, and Initialized would
    // then be true.
    return found == _machines.end() ? nullptr : found->second;
}

bool UINavigation::CanGoBack(const std::string& context) const {
    const UIStateMachine* machine = Find(context);
    return machine && machine->CanGoBack();
}

bool UINavigation::GoBack(const std::string& context, const std::any& customData) {
    UIStateMachine* machine = Find(context);
    return machine && machine->GoBack(customData);
}

bool UINavigation::GoNextNode(const std::string& context, int32_t nodeId, const std::any& customData) {
    UIStateMachine* machine = Find(context);
    return machine && machine->GoToNode(nodeId, customData);
}

bool UINavigation::GoNext(const std::string& context, int32_t tag, const std::any& customData) {
    UIStateMachine* machine = Find(context);
    return machine && machine->GoToNextNode(tag, customData);
}

bool UINavigation::GoBackBeforeNode(const std::string& context, int32_t nodeId) {
    UIStateMachine* machine = Find(context);
    return machine && machine->GoBackBeforeNode(nodeId);
}

bool UINavigation::IsCurrentNode(const std::string& context, int32_t nodeId) const {
    const UIStateMachine* machine = Find(context);
    return machine && machine->IsCurrentNode(nodeId);
}

}  // namespace Ostrels
