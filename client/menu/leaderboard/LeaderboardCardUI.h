/*
 * Declares the ladder's row, a scroll view cell that can be filled by the scroll view or directly
 * through SetContent. It remembers whether it currently shows the player or somebody else, so the
 * highlight is switched only when that changes.
 */
#pragma once
#include "client/api/services/LeaderboardService.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/ScrollView.h"

namespace Ostrels {

/// One player of the ladder.
class LeaderboardCardUI : public ScrollViewCell {
    ENGINE_CLASS(LeaderboardCardUI, ScrollViewCell) {
        FIELD(_nickname, Engine::Required);
        FIELD(_score, Engine::Required);
        FIELD(_rank, Engine::Required);
        FIELD(_tamerImage, Engine::Required);
        FIELD(_backgroundImage);
        FIELD(_frameImage, Engine::Required);
        FIELD(_button, Engine::Required);
        FIELD(_currentUserContainer, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
    }

public:
    // None stands for a card that has had no content yet.
    enum class CurrentUserState { None = 0, CurrentUser = 1, OtherUser = 2 };

    void Initialize(bool show);
    // The index is the position in the ladder counted from 0; the card derives the shown place
    // from it.
    void SetContent(const LeaderboardDataItem& item, int32_t index);

    void InitialSetup() override;

protected:
    void OnUpdateContent(const ScrollViewItemData& itemData) override;

private:
    void SetCurrentUserState(CurrentUserState state);

    Engine::Ref<Engine::Text> _nickname, _score, _rank;
    Engine::Ref<Engine::Image> _tamerImage, _backgroundImage, _frameImage;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::SceneObject> _currentUserContainer;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;

    CurrentUserState _currentUserState = CurrentUserState::None;
};

}  // namespace Ostrels
