// What a screen asks of the backend while the player waits.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "client/api/services/ModifyItemsResponse.h"
#include "client/widgets/LoadingViewUI.h"
#include "framework/services/http/RequestHandle.h"

namespace Ostrels {

/// Covers a screen and keeps the player on it, as long as it lives.
class RequestCover {
public:
    explicit RequestCover(LoadingViewUI* view);
    ~RequestCover();
    RequestCover(const RequestCover&) = delete;
    RequestCover& operator=(const RequestCover&) = delete;

private:
    Engine::Ref<LoadingViewUI> _view;
    std::string _blocker;
};

namespace CoveredRequest {

/// Tells the player what went wrong, and why where the backend gives a reason.
void TellFailure(const std::string& what, const ResponseHandle& response);
/// Somebody else than the backend has answered, see Outcome.
void TellNonsense();

/// Covers the screen until the answer is there. `onSuccess` comes also when the screen has gone by then, so it reaches
/// the screen through a Ref only. `failure` is what a pop-up says after a failure; empty when somebody else tells it.
template <class T>
void Run(const RequestHandlePtr<T>& request, LoadingViewUI* view, const std::string& failure,
         std::function<void(const T&)> onSuccess) {
    auto cover = std::make_shared<std::unique_ptr<RequestCover>>(std::make_unique<RequestCover>(view));
    request->OnComplete.Add([cover, onSuccess = std::move(onSuccess)](const RequestHandle<T>& answer) {
        cover->reset();
        if (answer.HasError()) return;
        if (OutcomeOf(answer) == Outcome::Nonsense) return TellNonsense();
        onSuccess(answer.Result);
    });
    if (failure.empty()) return;
    request->OnError.Add([failure](const ResponseHandle& response) { TellFailure(failure, response); });
}

/// Brings the inventory up to date and shows what was given. False when nothing was given, or where no screen can show
/// it.
bool TakeIn(const ModifyItemsResponse& change, int32_t rewardsScreenTag);

}  // namespace CoveredRequest

}  // namespace Ostrels
