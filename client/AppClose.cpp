/*
 * Gives a press of Escape one meaning per update. ModuleUpdate tries the possible meanings from
 * the topmost thing on the screen downwards and stops at the first that applies, so one press
 * never closes two things. AskWhetherToLeave is the last resort.
 */
#include "client/AppClose.h"

#include <algorithm>

#include "client/NodeIds.h"
#include "engine/ui/Dropdown.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {
namespace {

/// False when none is open on the current screen.
bool CloseDropdown(const UINavigation& navigation) {
    // Only the current screen is searched, and only the first open list is closed.
    const Engine::SceneObject* const screen = navigation.LastHistorySceneObject(Context::DefaultContextId);
    if (!screen) return false;
    const auto lists = screen->GetAllInChildren<Engine::Dropdown>();
    const auto open = std::ranges::find_if(lists, &Engine::Dropdown::IsOpen);
    if (open == lists.end()) return false;
    (*open)->Close();
    return true;
}

}  // namespace

void AppClose::ModuleUpdate(float) {
    UINavigation* navigation = UINavigation::Instance();
    if (_blockEscape || !navigation || !Core::World()->Input.WentDown(Engine::Key::Escape)) return;
    const std::string context = Context::DefaultContextId;
    if (navigation->Close(context, NodeIds::ExitQuestion)) return;  // it lies over everything
    // The block is checked first, so a screen that keeps the player also keeps its lists open.
    if (navigation->IsGoBackBlocked(context) || CloseDropdown(*navigation)) return;
    if (navigation->CanGoBack(context)) {
        navigation->GoBack(context);
    } else {
        AskWhetherToLeave();
    }
}

void AppClose::AskWhetherToLeave() {
    // Keeps a second call from stacking another question on the first.
    if (UINavigation::Instance()->IsOpen(Context::DefaultContextId, NodeIds::ExitQuestion)) return;
    BasePopUpCustomData question;
    question.Message = "Are you sure you want to exit the game?";
    question.ConfirmText = "Yes";
    question.CancelText = "No";
    // Runs only on a yes; a no has no action of its own.
    question.ConfirmAction = [] { Core::World()->Application.Quit(); };
    UINavigation::Instance()->GoNextNode(Context::DefaultContextId, NodeIds::ExitQuestion, question);
}

}  // namespace Ostrels
