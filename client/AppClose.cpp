#include "client/AppClose.h"

#include "client/NodeIds.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {

void AppClose::ModuleUpdate(float) {
    UINavigation* navigation = UINavigation::Instance();
    if (_blockEscape || !navigation || !Core::World()->Input.WentDown(Engine::Key::Escape)) return;
    const std::string context = Context::DefaultContextId;
    if (navigation->Close(context, NodeIds::ExitQuestion)) return;  // it lies over everything
    if (navigation->CanGoBack(context)) {
        navigation->GoBack(context);
    } else {
        AskWhetherToLeave();
    }
}

void AppClose::AskWhetherToLeave() {
    if (UINavigation::Instance()->IsOpen(Context::DefaultContextId, NodeIds::ExitQuestion)) return;
    BasePopUpCustomData question;
    question.Message = "Are you sure you want to exit the game?";
    question.ConfirmText = "Yes";
    question.CancelText = "No";
    question.ConfirmAction = [] { Core::World()->Application.Quit(); };
    UINavigation::Instance()->GoNextNode(Context::DefaultContextId, NodeIds::ExitQuestion, question);
}

}  // namespace Ostrels
