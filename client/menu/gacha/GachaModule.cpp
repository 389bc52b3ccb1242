/*
 * Loads the player's gachas into records keyed by id, and sends draws and milestone claims to the
 * backend. Both kinds of request run alike: a completion handler is added that touches the local
 * counters and raises an event only on success, an error text is arranged, and the handle goes
 * back to the caller. A load clears the records first, so a claim finds its track again by id when
 * the answer arrives.
 */
#include "client/menu/gacha/GachaModule.h"

#include <algorithm>
#include <stdexcept>

#include "client/state/user/User.h"
#include "client/state/user/UserMissions.h"
#include "framework/services/Logger.h"

namespace Ostrels {
// --- Loading ---

Engine::Task<> GachaModule::LoadForPlayer(Engine::CancellationToken token) {
    const auto request = GachaService::GetGachas();
    co_await request->Task;
    // Cancellation and a malformed answer are both dealt with before the clear below, so either
    // one leaves the old records as they were.
    token.ThrowIfCancelled();
    if (!request->JsonMessage().Find("gachas")) throw std::runtime_error("No gachas: " + request->Message());
    _gachasById.Clear();
    for (const GachaPtr& gacha : request->Result) {
        // An id that is refused is only logged, and the load goes on with the next gacha.
        if (!_gachasById.Add(gacha->Id, gacha)) Logger::LogError("Duplicate gacha id " + gacha->Id);
    }
    // GachaUI refills its grid in answer to this event, so it has to be raised on the main thread.
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*this); });
}

GachaPtr GachaModule::GetFirstOpenGacha() const {
    const auto found = std::ranges::find_if(Gachas(), &Gacha::Enabled);
    return found == Gachas().end() ? nullptr : *found;
}

GachaMilestone* GachaModule::FindMilestone(const std::string& id) const {
    for (const GachaPtr& gacha : Gachas()) {
        const auto found = std::ranges::find(gacha->Milestones, id, &GachaMilestone::Id);
        // The pointer leads into the stored gacha, so whoever changes the track through it changes
        // the module's own record.
        if (found != gacha->Milestones.end()) return &*found;
    }
    return nullptr;
}

// --- Drawing and claiming ---

RequestHandlePtr<OpenGachaResult> GachaModule::OpenGacha(const GachaPtr& gacha, int32_t times) {
    const RequestHandlePtr<OpenGachaResult> request = GachaService::OpenGacha(gacha->Id, times);
    request->OnComplete.Add([this, gacha, times](const RequestHandle<OpenGachaResult>& answer) {
        if (!BackendService::HasSucceeded(answer)) return;
        // The counters go up before the event, since GachaUI redraws its milestone notice and
        // background from them while handling it.
        gacha->UpdateCount(times);
        OnGachaOpened.Raise(gacha);
        GameCore::User()->Missions().UpdateMissions();
    });
    BackendService::TellError(*request, "Error opening gacha");
    return request;
}

RequestHandlePtr<ClaimGachaStepResult> GachaModule::ClaimMilestone(const GachaMilestone& milestone) {
    const RequestHandlePtr<ClaimGachaStepResult> request = GachaService::ClaimMilestone(milestone.Id);
    // A load may replace the track before the answer comes.
    request->OnComplete.Add([this, id = milestone.Id](const RequestHandle<ClaimGachaStepResult>& answer) {
        GachaMilestone* const claimed = FindMilestone(id);
        if (BackendService::HasSucceeded(answer) && claimed)
            OnMilestoneClaimed(*claimed, answer.Result.LastCountClaimed);
    });
    BackendService::TellError(*request, "Error claiming milestone");
    return request;
}

void GachaModule::OnMilestoneClaimed(GachaMilestone& milestone, int32_t lastClaimed) {
    const std::vector<GachaMilestoneStep>& steps = milestone.Milestones;
    // With steps at 10, 20 and 50 draws, a refreshable track starts over once lastClaimed is 50,
    // while 20 is only recorded. The test for empty must come before back(), which needs at least
    // one step.
    if (milestone.IsRefreshable && !steps.empty() && lastClaimed >= steps.back().Quantity) {
        milestone.ResetMilestone();
    } else {
        milestone.UpdateLastClaimedCount(lastClaimed);
        // The argument is the number of new draws, as in OpenGacha, and a claim brings none.
        milestone.UpdateCount(0);
    }
    OnGachaMilestoneStepClaimed.Raise(milestone, lastClaimed);
}

}  // namespace Ostrels
