#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/timeline/Timeline.h"
#include "engine/world/Component.h"
#include "engine/world/Event.h"

namespace Engine {

/// Plays one timeline.
///
/// A clip is active from its start up to, but not at, its end. Each evaluation first pauses the clips that the playhead
/// has left, then processes those under it, both in the order of the tracks.
class Director final : public Component {
    ENGINE_CLASS(Director, Component) {
        FIELD(_timeline);
        FIELD(PlaysOnStart);
        FIELD(UpdatesByItself);
        FIELD(Loops);
    }

public:
    bool PlaysOnStart = false;
    /// Off: the playhead moves only through SetTime, and clips act only in Evaluate.
    bool UpdatesByItself = false;
    bool Loops = false;  // only while it updates by itself

    void OnStart() override;
    void OnUpdate(float deltaTime) override;
    void OnDestroy() override;

    const std::shared_ptr<const Timeline>& Asset() const { return _timeline; }
    /// Stops first; all bindings are forgotten. A clip that calls it stops its director once all have acted.
    void SetAsset(std::shared_ptr<const Timeline> timeline);
    /// What the clips of a track act on; null takes it away.
    void Bind(size_t track, Object* target);
    Object* Binding(size_t track) const;

    double Time() const { return _time; }  // seconds
    void SetTime(double seconds) { _time = seconds; }
    double Duration() const { return _timeline ? _timeline->Duration : 0; }

    /// Makes the instances of the clips, unless there are some, and counts as playing. Evaluates nothing.
    void Play();
    /// Counts as not playing until the next Play; instances and playhead stay.
    void Pause() { _isPlaying = false; }
    /// Pauses all active clips, then drops their instances. The playhead stays.
    void Stop();
    bool IsPlaying() const { return _isPlaying; }
    /// Lets the clips act for the present time.
    void Evaluate();
    Event<Director&> OnStopped;

private:
    struct Instance {
        std::shared_ptr<const Timeline> Source;  // a clip may give its director another one
        const TimelineClip* Clip;
        size_t Track;
        std::unique_ptr<ClipBehaviour> Behaviour;
        bool IsActive = false;
    };
    void Pass(Instance& instance, const char* what, const std::function<void(ClipBehaviour&)>& call);
    ClipFrame FrameOf(const Instance& instance) const;

    std::shared_ptr<const Timeline> _timeline;
    std::vector<Ref<Object>> _bindings;
    std::vector<Instance> _instances;
    double _time = 0, _lastTime = 0;
    bool _isPlaying = false;
    bool _isEvaluating = false;
    bool _stopsAfterwards = false;
};

}  // namespace Engine
