#pragma once
#include <functional>
#include <string>

#include "engine/timeline/ClipPlayer.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/sequences/Sequence.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Plays a film once and destroys itself. After a moment the player may skip the rest.
class VideoPlayer : public MonoObject {
    ENGINE_CLASS(VideoPlayer, MonoObject) {
        FIELD(_videoPlayer, Engine::Required);
        FIELD(_closeButton, Engine::Required);
        FIELD(_hideOnComplete);
        FIELD(_hideSequence);
        FIELD(_canSkipDelay);
        FIELD(_lingers);
    }

public:
    /// Called once, when the film is over or skipped.
    std::function<void()> OnCompleteVideo;

    void PlayVideo(std::function<void()> onCompleteVideo);
    void TrySkipVideo();
    void CompleteAndDestroy();

    void StopVideo() { _videoPlayer->Stop(); }
    void PauseVideo() { _videoPlayer->Pause(); }
    void SetVideoClip(const std::string& clip) { _videoPlayer->SetClip(clip); }

private:
    void After(float seconds, std::function<void()> action);
    void Hide();

    Engine::Ref<Engine::ClipPlayer> _videoPlayer;
    Engine::Ref<UIButton> _closeButton;
    bool _hideOnComplete = true;  // else it waits for the player
    Engine::Ref<Sequence> _hideSequence;
    float _canSkipDelay = 0;  // seconds
    float _lingers = 0;       // seconds for which the last picture stays, until the next screen has faded in
    bool _canSkip = false;
};

}  // namespace Ostrels
