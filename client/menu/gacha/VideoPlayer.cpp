/*
 * Plays a film, lets the player skip it after a delay, and then runs the action it was given. The
 * skip and the hiding at the film's end meet in CompleteAndDestroy, which runs that action once
 * and destroys the object a little later.
 */
#include "client/menu/gacha/VideoPlayer.h"

#include <utility>

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void VideoPlayer::After(float seconds, std::function<void()> action) {
    const auto wait = Engine::Sequence::Make();
    wait->AppendInterval(seconds);
    wait->OnComplete(std::move(action));
    TweenExt::Run(wait, this, UpdateMode::Any);
}

void VideoPlayer::PlayVideo(std::function<void()> onCompleteVideo) {
    OnCompleteVideo = std::move(onCompleteVideo);
    _closeButton->Setup([this] {
        TrySkipVideo();
        _closeButton->Setup({});
    });
    _closeButton->SetInteractable(false);
    After(_canSkipDelay, [this] {
        _canSkip = true;
        _closeButton->SetInteractable(true);
    });
    _videoPlayer->Play();
    // Without _hideOnComplete no end is timed here, and the film is left to the skip button.
    if (_hideOnComplete) After(_videoPlayer->Length(), [this] { Hide(); });
}

void VideoPlayer::Hide() {
    if (!_hideSequence) return CompleteAndDestroy();
    _hideSequence->SubscribeToOnFinish(
        this, [](Sequence&, Engine::Object* self) { static_cast<VideoPlayer*>(self)->CompleteAndDestroy(); });
    _hideSequence->Run();
}

void VideoPlayer::TrySkipVideo() {
    if (!_canSkip) return;
    PauseVideo();
    CompleteAndDestroy();
}

void VideoPlayer::CompleteAndDestroy() {
    // The film may be skipped while it hides.
    const auto onComplete = std::exchange(OnCompleteVideo, nullptr);
    // Empty when the other path was faster, so neither the action nor the destruction is started
    // twice.
    if (!onComplete) return;
    onComplete();
    // The object stays for _lingers seconds after the action, which in GachaUI opens the rewards
    // screen, instead of vanishing at the same moment.
    After(_lingers, [this] { Owner().Destroy(); });
}

}  // namespace Ostrels
