#pragma once
#include <map>

#include "simulation/kit/Asset.h"
#include "simulation/schema/Timelines.h"

namespace Common {
class JsonNode;
}

// The authored timelines and skeletal animations, as far as the simulation needs them. Both are read from JSON whose
// times are whole milliseconds.
namespace Ostrels {

// Where things stand in a list, by name. Shorter names come first: this is asked every tick, and lengths differ
// soonest.
struct ByLengthAndText {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        return a.size() != b.size() ? a.size() < b.size() : a < b;
    }
};
using PlacesByName = std::map<std::string, size_t, ByLengthAndText>;

// A fixed sequence that paces the battle. Times are in 1/100000 second.
struct SimTimelineAsset {
    static constexpr int DURATION_MULTIPLIER = 100000;
    static FP ToSeconds(int time) { return FP::FromRatio(time, DURATION_MULTIPLIER); }

    // The play stops here until an event of that name was called for the timeline, or the time-out has run.
    struct Waiter {
        FixedString64 Name;
        int IntStartTime = 0;
        int IntTimeOut = 0;
        FP GetStartTime() const { return ToSeconds(IntStartTime); }
        FP GetTimeOut() const { return IntTimeOut == 0 ? FP(5) : ToSeconds(IntTimeOut); }
    };
    struct Event {
        FixedString64 Name;
        int IntStartTime = 0;
        FP GetStartTime() const { return ToSeconds(IntStartTime); }
    };
    // Plays as many times as the timeline's loop information says for the id.
    struct Loop {
        FixedString64 Id;
        int IntStartTime = 0;
        int IntEndTime = 0;
        FP GetStartTime() const { return ToSeconds(IntStartTime); }
        FP GetEndTime() const { return ToSeconds(IntEndTime); }
    };
    enum class AnimationTarget : int32_t { Source = 0, Target = 1 };
    struct SkeletonAnimation {
        AnimationTarget Target = AnimationTarget::Source;
        int StartTime = 0;
        FixedString64 FallbackAnimationName;
        SkeletonAnimationInfo Animation;  // as it is asked for
        SkeletonAnimationEndInfo AnimationOnEnd;
        FP GetStartTime() const { return ToSeconds(StartTime); }
    };

    FixedString64 Name;
    int FrameRate = 60;  // play steps a second
    int IntDuration = 0;
    std::vector<Waiter> Waiters;  // by start time, as are the loops
    std::vector<Event> Events;
    std::vector<SkeletonAnimation> Animations;
    std::vector<Loop> Loops;

    FP GetDuration() const { return ToSeconds(IntDuration); }

    // Plays one tick. True once the timeline has ended.
    bool Update(SimFrame& f, EntityRef timelineRef) const;

private:
    void Evaluate(SimFrame& f, EntityRef timelineRef, const TimelineAnimator& animator) const;
    void ResetConsumeClipsOnLoop(SimFrame& f, const Loop& loop, TimelineAnimator& animator) const;
};

// What every peer reads from its own files. Peers with other content would not stay in step.
class AuthoredAsset : public SimKit::Asset {
public:
    uint64_t Checksum() const { return _checksum; }

protected:
    uint64_t _checksum = 0;  // of all that was read
};

class TimelinesAsset final : public AuthoredAsset {
public:
    static constexpr std::string_view AssetPath = "Fennick/Prefabs/Battle/Timelines/TimelineAssets";
    TimelinesAsset() { Path = AssetPath; }

    // {"timelines":[{"name":…,"frameRate":60,"length":900,"events":[{"name":…,"time":0}], …}]}
    // Empties the asset and tells what is wrong when the timelines can't be played.
    bool TryRead(const Common::JsonNode& data, std::string& problem);
    const SimTimelineAsset* Find(const FixedString64& name) const;
    const std::vector<SimTimelineAsset>& Timelines() const { return _timelines; }

private:
    std::vector<SimTimelineAsset> _timelines;
    PlacesByName _byName;
};

// One skeletal animation of one creature.
struct AnimationData {
    struct Event {
        FixedString64 Name;
        FP Time;  // seconds
    };
    std::string Name;
    FP Duration;  // seconds
    std::vector<Event> Events;
};

class AnimationsAsset final : public AuthoredAsset {
public:
    static constexpr std::string_view AssetPath = "Fennick/Prefabs/Monsters/SkeletonAnimations";
    AnimationsAsset() { Path = AssetPath; }

    struct Model {
        std::string Name;  // the data id of a creature
        std::vector<AnimationData> Animations;
        const AnimationData* Find(std::string_view animationName) const;
    };

    // {"models":[{"name":…,"animations":[{"name":"idle","length":1000,"events":[{"name":…,"time":0}]}]}]}
    bool TryRead(const Common::JsonNode& data, std::string& problem);
    const Model* Find(std::string_view modelName) const;

private:
    std::vector<Model> _models;
    PlacesByName _byName;
};

}  // namespace Ostrels
