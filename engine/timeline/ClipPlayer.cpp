/*
 * Plays a template as a short film. ClipPlayer instantiates it below its own object when first
 * needed, moves `_time` on and has the AuthoredClip show that moment and play the sounds passed on
 * the way.
 */
#include "engine/timeline/ClipPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioMixer.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {

// --- Clip

void AuthoredClip::Show(float time) {
    // Not looping, so a time past the end holds the last picture.
    const ObjectAnimation all{.Name = "clip", .Length = Length, .Loop = false, .Values = Values};
    all.Apply(Owner(), time);
}

void AuthoredClip::PlaySounds(float from, float to) const {
    AudioMixer* const audio = GetWorld().Audio.get();
    if (!audio) return;
    for (const auto& sound : Sounds) {
        if (sound.Time >= from && sound.Time < to) audio->PlayOneShot(sound.Sound, "bus:/SFX");
    }
}

// --- Player

void ClipPlayer::OnStart() {
    if (_playOnStart) Play();
}

bool ClipPlayer::SetClip(const std::string& address) {
    Stop();
    _clip = address;
    return Length() > 0;
}

float ClipPlayer::Length() {
    return _clip.empty() || !TryShow() ? 0 : _shown->Length;
}

/// The clip tells its length itself, so it must be there for that.
bool ClipPlayer::TryShow() {
    if (_shown) return true;
    SceneObject* const made = GetWorld().Instantiate(_clip, &Owner());
    _shown = made ? made->Get<AuthoredClip>() : nullptr;
    if (_shown) {
        made->Stretch();
        _shown->Show(_time);
        // Made just to ask for its length, the clip stays hidden until Play.
        made->SetActive(_isPlaying);
        return true;
    }
    if (made) {
        made->Destroy();
        Log::Error("The template \"" + _clip + "\" is no clip", Describe());
    }
    // Forgets the address, so a bad one is not tried and logged again.
    _clip.clear();
    return false;
}

void ClipPlayer::Play() {
    if (_clip.empty() || !TryShow()) return;
    // After the end it starts anew; after a pause it goes on.
    if (_time >= _shown->Length) _time = 0;
    _isPlaying = true;
    _shown->Show(_time);
    _shown->Owner().SetActive(true);
}

void ClipPlayer::Stop() {
    _isPlaying = false;
    _time = 0;
    if (_shown) _shown->Owner().Destroy();
    _shown = nullptr;
}

void ClipPlayer::OnUpdate(float deltaTime) {
    if (!_isPlaying || !_shown) return;
    const float length = _shown->Length, next = _time + deltaTime;
    _shown->PlaySounds(_time, next);
    const bool isOver = next >= length;
    // At length 3, a `next` of 3.2 becomes 0.2 when looping and 3 otherwise.
    _time = !isOver ? next : _loops && length > 0 ? std::fmod(next, length) : length;
    _shown->Show(_time);
    if (!isOver || _loops) return;
    _isPlaying = false;
    OnFinished.Raise();
}

}  // namespace Engine
