/*
 * Loads the tutorial templates, runs one tutorial at a time and moves it through its stages.
 * Initialize must have been called and IsInitialized be true before StartTutorial can find a
 * template. The new tutorial is put on its stage before it becomes the active one. From there
 * GoToNextStage leads on until Stop raises OnStopped and destroys the object.
 */
#include "client/menu/tutorial/TutorialRunner.h"

#include <algorithm>

#include "engine/ui/UserInterface.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

Engine::Ref<TutorialManager> manager;

}  // namespace

// --- Tutorial

void Tutorial::Show(size_t index) {
    const std::vector<Engine::Ref<Engine::SceneObject>> before = _stages[_current].Objects;
    _current = index;
    const auto& now = _stages[index].Objects;
    for (const auto& object : before) {
        // Going from a stage with a panel and an arrow to one with the arrow and a text switches
        // off just the panel. Objects of other stages are not touched, so they have to be inactive
        // in the template.
        if (object && std::ranges::find(now, object) == now.end()) object->SetActive(false);
    }
    for (const auto& object : now) {
        if (object) object->SetActive(true);
    }
}

bool Tutorial::GoToStage(const std::string& name) {
    // Without stages, begin equals end even for an empty name, so Show never indexes an empty
    // list.
    const auto stage = name.empty() ? _stages.begin() : std::ranges::find(_stages, name, &Stage::Name);
    if (stage == _stages.end()) return false;
    Show(static_cast<size_t>(stage - _stages.begin()));
    return true;
}

void Tutorial::GoToNextStage() {
    if (_stopped) return;
    // With three stages, index 2 is the last: 2 + 1 equals 3, and the tutorial stops.
    if (_current + 1 == _stages.size()) return Stop();
    Show(_current + 1);
}

void Tutorial::Stop() {
    if (_stopped) return;
    // Set before the event, so that a listener calling Stop or GoToNextStage returns at once.
    _stopped = true;
    GetWorld().Ui->Events.DropSecondClick();
    // Listeners get the tutorial while its object has not yet been told to destroy itself.
    OnStopped.Raise(*this);
    Owner().Destroy();
}

// --- TutorialManager

TutorialManager* TutorialManager::Instance() {
    return manager.Get();
}

void TutorialManager::MonoAwake() {
    manager = this;
}

void TutorialManager::Initialize() {
    if (!_templates.empty()) return;
    for (const Entry& tutorial : _tutorials) {
        // Handles are added in the order of _tutorials, as StartTutorial uses one index for both
        // lists.
        _templates.push_back(GetWorld().Assets().Load(tutorial.Address, typeid(Engine::Template)));
    }
}

bool TutorialManager::IsInitialized() const {
    // The sizes are compared because all_of is true for an empty list, which would pass for ready
    // before Initialize.
    return _templates.size() == _tutorials.size() && std::ranges::all_of(_templates, &Engine::AssetHandle::IsDone);
}

Tutorial* TutorialManager::StartTutorial(const std::string& name, const std::string& stage) {
    if (_active) _active->Stop();
    _active = nullptr;
    const auto entry = std::ranges::find(_tutorials, name, &Entry::Name);
    const size_t index = static_cast<size_t>(entry - _tutorials.begin());
    // An unknown name gives the index past the end: with two tutorials that is 2, which fails the
    // check and yields null. The same check covers a call before Initialize.
    const auto source = index < _templates.size() ? _templates[index].Result<Engine::Template>() : nullptr;
    Engine::SceneObject* const object = source ? GetWorld().Instantiate(source) : nullptr;
    Tutorial* const tutorial = object ? object->Get<Tutorial>() : nullptr;
    if (tutorial && tutorial->GoToStage(stage)) {
        _active = tutorial;
    } else {
        Logger::LogError("There is no tutorial \"" + name + "\" with a stage \"" + stage + "\"");
        // Destroyed without Stop, so OnStopped is not raised for a tutorial that never ran.
        if (object) object->Destroy();
    }
    return _active.Get();
}

}  // namespace Ostrels
