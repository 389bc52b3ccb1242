/*
 * Turns paths and text commands into simulated player input and into text about the tree. Execute
 * reads one command and hands it to the same methods that tests can call directly. Gestures go
 * through TryReach, which finds the object and the pixel to touch, or leaves a reason in _problem
 * and feeds no input. After that they alternate between feeding World's input and running frames,
 * so a call returns when its frames are done. Tree and Fields just read and leave _problem alone.
 */
#include "engine/world/Inspector.h"

#include <iomanip>
#include <sstream>

#include "engine/world/World.h"

namespace Engine {
namespace {

// Began, Moved and Ended must carry the same id to count as one touch.
constexpr int Finger = 0;
// Execute casts a position in this list to Key, so the order must be that of the enum. The
// assertion below notices a missing name but not two swapped ones.
constexpr const char* KeyNames[] = {"Enter", "Escape", "Tab", "Space", "Backspace", "Delete", "Left", "Right", "Up",
                                    "Down",  "Home",   "End", "A",     "C",         "V",      "X",    "Z"};
static_assert(std::size(KeyNames) == static_cast<size_t>(Key::Count));

std::string NameOf(const Component& component) {
    return component.Class() ? component.Class()->Name : ReadableTypeName(typeid(component));
}

// The last "off" reflects the object's own switch: a child that is inactive just because of its
// parent shows none.
void Write(const SceneObject& object, int depth, std::string& text) {
    text.append(static_cast<size_t>(depth) * 2, ' ');
    text += object.Name();
    std::string names, notes;
    for (const auto& component : object.Components()) {
        names += (names.empty() ? " (" : ", ") + NameOf(*component) + (component->IsEnabled() ? "" : " off");
        const std::string note = component->Summary();
        if (!note.empty()) notes += " " + note;
    }
    text += names + (names.empty() ? "" : ")") + notes + (object.IsActiveSelf() ? "\n" : " off\n");
    for (const SceneObject* child : object.Children()) Write(*child, depth + 1, text);
}

}  // namespace

// An unknown path gives an empty text, not a problem.
std::string Inspector::Tree(std::string_view path) const {
    std::string text;
    if (path.empty()) {
        for (const SceneObject* root : _world.Roots()) Write(*root, 0, text);
    } else if (const SceneObject* object = _world.Find(path)) {
        Write(*object, 0, text);
    }
    return text;
}

std::string Inspector::Fields(std::string_view path) const {
    std::string text;
    const SceneObject* object = _world.Find(path);
    for (size_t i = 0; object && i < object->Components().size(); ++i) {
        Component& component = *object->Components()[i];
        text += NameOf(component) + "\n";
        // Without a class there is no field list, so such a component shows its name alone.
        if (!component.Class()) continue;
        for (const FieldInfo& field : component.Class()->Fields) {
            text +=
                "  " + field.Name + ": " + field.Type->ToText(field.Member(static_cast<Object*>(&component))) + "\n";
        }
    }
    return text;
}

// Also empties _problem on success, so that an earlier refusal does not stick to this call.
SceneObject* Inspector::Find(std::string_view path) {
    SceneObject* const object = _world.Find(path);
    _problem = object ? "" : "there is no " + std::string(path);
    return object;
}

// The checks run from cheap to specific, and the first that fails words the problem. Both Picking
// callbacks are optional: without ToScreen, world x and y serve as the pixel, and without ObjectAt
// nothing is tested for lying on top.
bool Inspector::TryReach(std::string_view path, glm::vec2& pixel) {
    SceneObject* const object = Find(path);
    if (!object) return false;
    if (!object->IsActive()) {
        _problem = object->Path() + " is not active";
        return false;
    }
    const Rect rect = object->LocalRect();
    const glm::vec3 center = object->PointToWorld({rect.Center(), 0});
    if (!_world.Picking.ToScreen) {
        pixel = center;
    } else if (!_world.Picking.ToScreen(*object, center, pixel)) {
        _problem = object->Path() + " is not drawn anywhere";
        return false;
    }
    if (!Rect{0, 0, static_cast<float>(_world.Screen.Size.x), static_cast<float>(_world.Screen.Size.y)}.Contains(
            pixel)) {
        _problem = object->Path() + " is outside of the screen";
        return false;
    }
    if (!_world.Picking.ObjectAt) return true;
    const SceneObject* const hit = _world.Picking.ObjectAt(pixel);
    // A hit on a descendant counts, such as the label of a button, and so does a hit on an
    // ancestor, when the object itself is not what picking reports.
    if (hit && (hit == object || hit->IsChildOf(*object) || object->IsChildOf(*hit))) return true;
    _problem = object->Path() + (hit ? " lies below " + hit->Path() : " does not react to touches");
    return false;
}

bool Inspector::Tap(std::string_view path) {
    glm::vec2 pixel{0};
    if (!TryReach(path, pixel)) return false;
    _world.Input.FeedTouch(Finger, TouchPhase::Began, pixel);
    // A frame between the two phases lets the world see the press before the release.
    _world.RunFrame();
    _world.Input.FeedTouch(Finger, TouchPhase::Ended, pixel);
    _world.RunFrames(2);
    return true;
}

bool Inspector::Drag(std::string_view path, glm::vec2 pixels, int frames) {
    glm::vec2 pixel{0};
    if (!TryReach(path, pixel)) return false;
    _world.Input.FeedTouch(Finger, TouchPhase::Began, pixel);
    _world.RunFrame();
    for (int i = 1; i <= frames; ++i) {
        // With 10 frames and pixels of (100, 0) the finger moves to 10, 20 and so on up to 100.
        // With 0 frames the loop is skipped and the touch ends at the goal directly.
        const float part = static_cast<float>(i) / static_cast<float>(frames);
        _world.Input.FeedTouch(Finger, TouchPhase::Moved, pixel + pixels * part);
        _world.RunFrame();
    }
    _world.Input.FeedTouch(Finger, TouchPhase::Ended, pixel + pixels);
    _world.RunFrames(2);
    return true;
}

bool Inspector::DragTo(std::string_view path, std::string_view targetPath, int frames) {
    glm::vec2 from{0}, to{0};
    // Both ends must be reachable before any touch is fed. No frame runs in between, so Drag
    // starts from the same pixel that the distance was measured from.
    return TryReach(targetPath, to) && TryReach(path, from) && Drag(path, to - from, frames);
}

bool Inspector::Scroll(std::string_view path, glm::vec2 wheel) {
    glm::vec2 pixel{0};
    if (!TryReach(path, pixel)) return false;
    _world.Input.FeedMouseMove(pixel);
    // The pointer has a frame to arrive over the object before the wheel turns.
    _world.RunFrame();
    _world.Input.FeedScroll(wheel);
    _world.RunFrames(2);
    return true;
}

void Inspector::Type(std::string_view text) {
    _world.Input.FeedText(text);
    _world.RunFrames(2);
}

void Inspector::Press(Key key) {
    _world.Input.FeedKey(key, true);
    _world.RunFrame();
    _world.Input.FeedKey(key, false);
    _world.RunFrame();
}

std::string Inspector::Execute(std::string_view command) {
    std::istringstream words{std::string(command)};
    std::string verb, path, target;
    glm::vec2 numbers{0};
    words >> verb;
    // "type", "key" and "wait" do not set _problem, so an old one would otherwise become their
    // answer.
    _problem.clear();
    if (verb == "type") {
        std::string text;
        // Skips the blanks after the verb and keeps those inside the text.
        std::getline(words >> std::ws, text);
        Type(text);
    } else if (verb == "key") {
        words >> path;
        const auto key = std::find(std::begin(KeyNames), std::end(KeyNames), path);
        if (key == std::end(KeyNames)) return "there is no key " + path;
        Press(static_cast<Key>(key - std::begin(KeyNames)));
    } else if (verb == "wait") {
        float seconds = 0;
        words >> seconds;
        // Counts 60 frames a second: 2.5 gives 150. The cap of an hour, 216000 frames, keeps a
        // huge number within int.
        _world.RunFrames(static_cast<int>(std::min(seconds, 3600.0f) * 60));
    } else {
        words >> std::quoted(path);
        if (verb == "tree") return Tree(path);
        // Fields returns an empty text for an unknown path, so Find goes first to word the reason.
        if (verb == "fields") return Find(path) ? Fields(path) : _problem;
        if (verb == "tap") {
            // The result can be dropped, because the final return reads the outcome from _problem.
            Tap(path);
        } else if (verb == "dragto" && words >> std::quoted(target)) {
            DragTo(path, target);
        } else if ((verb == "drag" || verb == "scroll") && words >> numbers.x >> numbers.y) {
            // Missing or unreadable numbers fail the condition above and end in "not understood".
            verb == "drag" ? Drag(path, numbers) : Scroll(path, numbers);
        } else {
            return "not understood: " + std::string(command);
        }
    }
    return _problem.empty() ? "done" : _problem;
}

}  // namespace Engine
