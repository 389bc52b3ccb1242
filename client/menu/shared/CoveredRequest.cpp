#include "client/menu/shared/CoveredRequest.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/api/BackendService.h"
#include "client/state/user/User.h"
#include "common/RandomId.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

RequestCover::RequestCover(LoadingViewUI* view) : _view(view), _blocker(Common::RandomId()) {
    if (view) view->Show();
    if (UINavigation* const navigation = UINavigation::Instance()) {
        navigation->BlockGoBack(Context::DefaultContextId, _blocker);
    }
}

RequestCover::~RequestCover() {
    if (_view) _view->Hide();
    if (UINavigation* const navigation = UINavigation::Instance()) {
        navigation->UnBlockGoBack(Context::DefaultContextId, _blocker);
    }
}

void CoveredRequest::TellFailure(const std::string& what, const ResponseHandle& response) {
    const std::string reason = BackendService::ErrorTextOf(response);
    Core::App()->ShowErrorPopup(reason.empty() ? what : what + ": " + reason);
}

void CoveredRequest::TellNonsense() {
    Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation("error_unclear_answer"));
}

bool CoveredRequest::TakeIn(const ModifyItemsResponse& change, int32_t rewardsScreenTag) {
    GameCore::User()->TakeIn(change);
    return !change.Rewards().empty() &&
           UINavigation::Instance()->GoNext(Context::DefaultContextId, rewardsScreenTag, change);
}

}  // namespace Ostrels
