/*
 * Runs the screen shown while the player waits in the queue. What it shows comes from the
 * matchmaking state: the start data give the code and the team, state changes set the texts and
 * the button, and the start time of the queue feeds the clock on each update. The button only asks
 * that state to cancel; the texts change when a new step is reported.
 */
#include "client/menu/matchmaking/MatchmakingSearchUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/match/room/BattleRoom.h"
#include "client/menu/matchmaking/MatchmakingContainerUI.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "client/widgets/ClockText.h"
#include "engine/world/World.h"

namespace Ostrels {
namespace {

MatchmakingState& Search() {
    return GameCore::BattleRoom()->GetRoomState<MatchmakingState>();
}

}  // namespace

void MatchmakingSearchUI::MonoAwake() {
    _stateListener =
        Search().OnChangeState.Subscribe([this](MatchmakingStep state, const StateInfo&) { OnStateChanged(state); });
    const std::string& code = Search().StartData().Code;
    // Without a code the whole container is hidden.
    _codeContainer->SetActive(!code.empty());
    _codeText->SetText(code);
    // The qualified name picks the click event of the base class Engine::Button.
    _button->Engine::Button::OnClick().Add([] { Search().CancelSearch(false); });
    _copyCodeButton->OnClick().Add([this] { GetWorld().Application.Copy(_codeText->GetText()); });
}

void MatchmakingSearchUI::OnUIInitialized(const InitializationData&) {
    MatchmakingContainerUI::SetBackButtonVisibility(Owner(), false);
    TeamPtr team;
    // The models are optional, and a team id that is not found leaves them as they were.
    if (_models && GameCore::User()->Teams().TryGetTeam(Search().StartData().TeamId, team)) _models->Initialize(team);
}

void MatchmakingSearchUI::OnStateChanged(MatchmakingStep state) {
    const char* term = nullptr;
    switch (state) {
        case MatchmakingStep::StartSearch:
        case MatchmakingStep::Searching:
            term = "search_message";
            break;
        case MatchmakingStep::CancelingSearch:
            term = "cancel_search_message";
            break;
        case MatchmakingStep::MatchFound:
            term = "match_found_message";
            break;
        default:
            // Other steps return before any text is set, so the last message stays.
            return;
    }
    _searchText->SetText(LocalizationKeys::GetMatchmakingTranslation(term));
    _buttonText->SetText(LocalizationKeys::GetMatchmakingTranslation("cancel_search_button"));
    // Once a match is found, the search can no longer be cancelled from here.
    _button->SetInteractable(state != MatchmakingStep::MatchFound);
}

void MatchmakingSearchUI::MonoUpdate(float) {
    const MatchmakingState& search = Search();
    if (search.CurrentState() != MatchmakingStep::StartSearch && search.CurrentState() != MatchmakingStep::Searching)
        return;
    const auto waited =
        std::chrono::duration_cast<std::chrono::seconds>(MatchmakingState::Clock::now() - search.QueueStartTime());
    // Whole hours are dropped, so after 3700 seconds the clock shows 100 seconds' worth.
    _timeInQueueText->SetText(ClockText(waited % std::chrono::hours(1)));
}

}  // namespace Ostrels
