/*
 * Takes the code for a private match and passes it to the room. The input starts with the code
 * from the matchmaking state, each change of the text decides whether the confirm button can be
 * pressed, and a press sends the code to the private matchmaking state.
 */
#include "client/menu/matchmaking/MatchmakingPrivateUI.h"

#include "client/GameCore.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/MatchmakingState.h"
#include "client/match/room/RoomPhases.h"
#include "client/menu/matchmaking/MatchmakingContainerUI.h"
#include "engine/text/Characters.h"

namespace Ostrels {

void MatchmakingPrivateUI::MonoAwake() {
    _codeInput->SetText(GameCore::BattleRoom()->GetRoomState<MatchmakingState>().UniqueCode());
    _codeInput->SetCharacterLimit(_codeLengthRange.y);
    _codeInput->SetValidation(Engine::InputValidation::LettersAndDigits);
    _codeInput->OnValueChanged.Add([this](const std::string& text) { OnInputValueChange(text); });
    _confirmButton->OnClick().Add([this] { SelectCode(); });
    if (_typeButton) _typeButton->OnClick().Add([this] { _codeInput->Activate(); });
}

void MatchmakingPrivateUI::OnUIInitialized(const InitializationData&) {
    MatchmakingContainerUI::SetBackButtonVisibility(Owner(), true);
}

void MatchmakingPrivateUI::OnUIUpdateCustomData(std::any& customData) {
    // The pointer form of any_cast gives null for another type instead of throwing, and the team
    // id then becomes empty.
    const auto* const teamId = std::any_cast<std::string>(&customData);
    _teamId = teamId ? *teamId : "";
}

bool MatchmakingPrivateUI::IsValidCode(const std::string& code) const {
    // With the default range of 4 to 12, "abc" is refused and "abcd" accepted.
    const auto length = static_cast<int>(Engine::Characters::Count(code));
    return _codeLengthRange.x <= length && length <= _codeLengthRange.y;
}

void MatchmakingPrivateUI::OnInputValueChange(const std::string& text) {
    _confirmButton->SetInteractable(IsValidCode(text));
}

void MatchmakingPrivateUI::SelectCode() {
    const std::string& code = _codeInput->GetText();
    // This method is public and can be called without the button, so the length is tested again.
    if (IsValidCode(code)) GameCore::BattleRoom()->GetRoomState<PrivateMatchmakingState>().SelectCode(code);
}

}  // namespace Ostrels
