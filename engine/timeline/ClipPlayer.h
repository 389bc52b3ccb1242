// Short films that the game draws by itself.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/timeline/AnimationPlayer.h"
#include "engine/world/Event.h"

namespace Engine {

/// Makes its template a clip: what is below it moves along the curves from the start to the length.
///
///     { "rect": "stretch", "AuthoredClip": { "Length": 3,
///         "Values": [{ "Target": "egg", "Value": "scale", "Keys": [[0, 0], [0.5, 1]] }],
///         "Sounds": [{ "Time": 0.4, "Sound": "ui/reward" }] }, "kids": [ ... ] }
class AuthoredClip final : public Component {
    ENGINE_CLASS(AuthoredClip, Component) {
        FIELD(Length, Required);
        FIELD(Values);
        FIELD(Sounds);
    }

public:
    struct Sound {
        ENGINE_RECORD(Sound) {
            FIELD(Time);
            FIELD(Sound);
        }

    public:
        float Time = 0;
        std::string Sound;
    };

    float Length = 0;  // seconds
    std::vector<AnimatedValue> Values;
    std::vector<struct Sound> Sounds;

    /// Shows one moment.
    void Show(float time);
    /// Plays the sounds from one moment up to, but not at, another.
    void PlaySounds(float from, float to) const;
};

/// Shows one clip at a time, over the whole of its own rectangle.
class ClipPlayer final : public Component {
    ENGINE_CLASS(ClipPlayer, Component) {
        FIELD(_clip);
        FIELD(_playOnStart);
        FIELD(_loops);
    }

public:
    /// Once for each Play, when the clip has come to its end by itself. Its last picture stays.
    Event<> OnFinished;

    void OnStart() override;
    void OnUpdate(float deltaTime) override;

    /// From the start, or on from where it was paused.
    void Play();
    void Pause() { _isPlaying = false; }
    /// Takes the picture away; the next Play starts anew.
    void Stop();
    bool IsPlaying() const { return _isPlaying; }

    /// By the address of its template; what was shown goes. False, and told in the log, for what is no clip.
    bool SetClip(const std::string& address);
    bool HasClip() const { return !_clip.empty(); }
    /// Seconds; 0 without a clip.
    float Length();
    float Time() const { return _time; }
    void SetLoops(bool loops) { _loops = loops; }

private:
    bool TryShow();

    std::string _clip;
    bool _playOnStart = false;
    bool _loops = false;
    Ref<AuthoredClip> _shown;
    float _time = 0;
    bool _isPlaying = false;
};

}  // namespace Engine
