#include "simulation/rules/timelines/TimelinesAsset.h"

#include "common/json/JsonNode.h"
#include "simulation/kit/Frame.h"

namespace Ostrels {

namespace {

using Common::JsonNode;

struct ReadingError {
    std::string Problem;
};

FixedString64 ReadName(const JsonNode& data, std::string_view key) {
    const std::string name = data.GetText(key);
    if (!FixedString64::CanHold(name)) throw ReadingError{"the name \"" + name + "\" is longer than 62 bytes"};
    return name;
}

int ReadTime(const JsonNode& data, std::string_view key) {
    const int64_t milliseconds = data.GetLong(key);
    if (milliseconds < 0 || milliseconds > 3600'000)
        throw ReadingError{"\"" + std::string(key) + "\" must be 0 to 3600000 milliseconds"};
    return static_cast<int>(milliseconds) * (SimTimelineAsset::DURATION_MULTIPLIER / 1000);
}

FP ReadSeconds(const JsonNode& data, std::string_view key) {
    return SimTimelineAsset::ToSeconds(ReadTime(data, key));
}

template <class T, class Read>
void ReadList(const JsonNode& data, std::string_view key, std::vector<T>& list, Read&& read) {
    if (const JsonNode* elements = data.Find(key))
        for (const JsonNode& element : elements->Children()) read(element, list.emplace_back());
}

AnimationMode ReadMode(const std::string& word) {
    if (word.empty() || word == "set") return AnimationMode::Set;
    if (word == "add") return AnimationMode::Add;
    if (word == "pause") return AnimationMode::Pause;
    if (word == "unpause") return AnimationMode::Unpause;
    throw ReadingError{"the animation mode \"" + word + "\" is unknown"};
}

void ReadAnimation(const JsonNode& data, SimTimelineAsset::SkeletonAnimation& clip) {
    const std::string target = data.GetText("target", "source");
    if (target != "source" && target != "target")
        throw ReadingError{"the animation target \"" + target + "\" is unknown"};
    clip.Target =
        target == "source" ? SimTimelineAsset::AnimationTarget::Source : SimTimelineAsset::AnimationTarget::Target;
    clip.StartTime = ReadTime(data, "time");
    clip.FallbackAnimationName = ReadName(data, "fallback");
    clip.Animation.Mode = ReadMode(data.GetText("mode"));
    clip.Animation.Loop = data.GetBool("loop");
    clip.Animation.Name = ReadName(data, "name");
    clip.AnimationOnEnd = {data.GetBool("endLoop"), ReadName(data, "endName")};
}

void ReadTimeline(const JsonNode& data, SimTimelineAsset& timeline) {
    timeline.Name = ReadName(data, "name");
    timeline.FrameRate = data.GetInt("frameRate", 60);
    if (timeline.FrameRate < 1 || timeline.FrameRate > 65536) throw ReadingError{"\"frameRate\" must be 1 to 65536"};
    timeline.IntDuration = ReadTime(data, "length");
    ReadList(data, "events", timeline.Events, [](const JsonNode& element, SimTimelineAsset::Event& event) {
        event = {ReadName(element, "name"), ReadTime(element, "time")};
    });
    ReadList(data, "waiters", timeline.Waiters, [](const JsonNode& element, SimTimelineAsset::Waiter& waiter) {
        waiter = {ReadName(element, "name"), ReadTime(element, "time"), ReadTime(element, "timeOut")};
    });
    ReadList(data, "loops", timeline.Loops, [](const JsonNode& element, SimTimelineAsset::Loop& loop) {
        loop = {ReadName(element, "id"), ReadTime(element, "start"), ReadTime(element, "end")};
        if (loop.IntEndTime <= loop.IntStartTime) throw ReadingError{"a loop ends before it starts"};
    });
    ReadList(data, "animations", timeline.Animations, ReadAnimation);
    // What has begun is remembered by 8-bit indexes.
    if (std::max({timeline.Events.size(), timeline.Waiters.size(), timeline.Loops.size(), timeline.Animations.size()}) >
        254)
        throw ReadingError{"it has more than 254 entries of one kind"};
    const auto byStart = [](const auto& a, const auto& b) { return a.IntStartTime < b.IntStartTime; };
    std::stable_sort(timeline.Waiters.begin(), timeline.Waiters.end(), byStart);
    std::stable_sort(timeline.Loops.begin(), timeline.Loops.end(), byStart);
}

void ReadModel(const JsonNode& data, AnimationsAsset::Model& model) {
    model.Name = data.GetText("name");
    ReadList(data, "animations", model.Animations, [](const JsonNode& element, AnimationData& animation) {
        animation.Name = element.GetText("name");
        animation.Duration = ReadSeconds(element, "length");
        ReadList(element, "events", animation.Events, [](const JsonNode& eventData, AnimationData::Event& event) {
            event = {ReadName(eventData, "name"), ReadSeconds(eventData, "time")};
        });
        if (animation.Events.size() > 255) throw ReadingError{"an animation has more than 255 events"};
    });
}

uint64_t ChecksumOf(const JsonNode& data) {
    const std::string text = data.ToText();
    return SimKit::Frame::ChecksumOf({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

// Reads a list of named things. On failure the list is empty and the problem names the one that is wrong.
template <class T>
bool TryReadAll(const JsonNode& data, std::string_view key, std::vector<T>& items, PlacesByName& byName,
                std::string& problem, void (*read)(const JsonNode&, T&)) {
    items.clear();
    byName.clear();
    std::string name;
    try {
        const JsonNode* list = data.Find(key);
        if (!list || !list->IsArray()) throw ReadingError{"there is no list \"" + std::string(key) + "\""};
        for (const JsonNode& element : list->Children()) {
            name = element.GetText("name");
            if (name.empty()) throw ReadingError{"an entry of \"" + std::string(key) + "\" has no name"};
            read(element, items.emplace_back());
            if (!byName.emplace(name, items.size() - 1).second) throw ReadingError{"the name occurs twice"};
        }
        return true;
    } catch (const ReadingError& error) {
        problem = name.empty() ? error.Problem : "\"" + name + "\": " + error.Problem;
        items.clear();
        byName.clear();
        return false;
    }
}

}  // namespace

bool TimelinesAsset::TryRead(const JsonNode& data, std::string& problem) {
    _checksum = ChecksumOf(data);
    return TryReadAll(data, "timelines", _timelines, _byName, problem, &ReadTimeline);
}

const SimTimelineAsset* TimelinesAsset::Find(const FixedString64& name) const {
    const auto found = _byName.find(name.View());
    return found == _byName.end() ? nullptr : &_timelines[found->second];
}

bool AnimationsAsset::TryRead(const JsonNode& data, std::string& problem) {
    _checksum = ChecksumOf(data);
    return TryReadAll(data, "models", _models, _byName, problem, &ReadModel);
}

const AnimationsAsset::Model* AnimationsAsset::Find(std::string_view modelName) const {
    const auto found = _byName.find(modelName);
    return found == _byName.end() ? nullptr : &_models[found->second];
}

const AnimationData* AnimationsAsset::Model::Find(std::string_view animationName) const {
    for (const AnimationData& animation : Animations)
        if (animation.Name == animationName) return &animation;
    return nullptr;
}

}  // namespace Ostrels
