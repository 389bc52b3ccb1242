/*
 * Holds the lines and options of a debug panel and shows them on demand. Update watches the input
 * and opens or destroys the panel; opening runs OnOpening, creates the panel from its template and
 * has it build its text and rows from the console's lists. The rows are built once for each
 * opening, so later changes to the lists appear only in the next panel.
 */
#include "client/device/DebugConsole.h"

#include <algorithm>
#include <charconv>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

void DebugConsole::AddInfo(const std::string& category, const std::string& title, const std::string& value) {
    _infos.push_back({category, title, value});
}
void DebugConsole::RemoveInfo(const std::string& category) {
    std::erase_if(_infos, [&](const Info& info) { return info.Category == category; });
}

void DebugConsole::AddOption(Option option) {
    _options.push_back(std::move(option));
}
void DebugConsole::RemoveOption(const std::string& name) {
    std::erase_if(_options, [&](const Option& option) { return option.Name == name; });
}

void DebugConsole::Update() {
    if (!_isTriggerEnabled) return;
    const Engine::Input& input = Core::World()->Input;
    const auto& keys = input.KeyPresses();
    const bool wantsKey = std::ranges::any_of(
        keys, [](const Engine::KeyPress& press) { return press.Control && press.Code == Engine::Key::Tab; });
    const auto began = [](const Engine::Touch& touch) { return touch.Phase == Engine::TouchPhase::Began; };
    // One of exactly three fingers must have come down in this frame. Three resting fingers would
    // otherwise toggle the panel every frame.
    const bool wantsTouch = input.Touches().size() == 3 && std::ranges::any_of(input.Touches(), began);
    if (!wantsKey && !wantsTouch) return;
    _panel ? DestroyPanel() : OpenPanel();
}

void DebugConsole::OpenPanel() {
    if (OnOpening) OnOpening();
    _panel = Core::World()->Instantiate("debug/console");
    // If the template gives no object, _panel stays null and the next trigger tries again.
    if (!_panel) return;
    _panel->SurviveSceneLoads();
    if (auto* const panel = _panel->Get<DebugConsolePanel>()) panel->Show(*this);
}

void DebugConsole::DestroyPanel() {
    if (_panel) _panel->Destroy();
    _panel = nullptr;
}

void DebugConsolePanel::Show(const DebugConsole& console) {
    std::string text, category;
    for (const DebugConsole::Info& info : console.Infos()) {
        // Only neighbours share a heading: the categories A, A, B, A give three blocks, A, B and
        // A.
        if (info.Category != category) text += (text.empty() ? "" : "\n") + info.Category + "\n";
        category = info.Category;
        text += "    " + info.Title + ": " + info.Value + "\n";
    }
    _info->SetText(text);
    _close->Setup([self = Engine::Ref<DebugConsolePanel>(this)] { self->Owner().Destroy(); });

    std::vector<DebugConsole::Option> options = console.Options();
    // A category's place is the index of its first option. It is looked up in the console's own
    // list, since the copy is being reordered.
    const auto placeOf = [&](const std::string& name) {
        return std::ranges::find(console.Options(), name, &DebugConsole::Option::Category) - console.Options().begin();
    };
    // Options with categories X, Y, X and priorities 0, 0, 5 get the keys (0, 0), (1, 0), (0, -5),
    // so the third comes first, then the first, then the second. Equal keys keep the order in
    // which they were added.
    std::ranges::stable_sort(options, {}, [&](const DebugConsole::Option& option) {
        return std::pair(placeOf(option.Category), -option.SortPriority);
    });
    category.clear();
    for (const DebugConsole::Option& option : options) {
        if (option.Category != category)
            if (Engine::Text* const heading = GetWorld().Instantiate(_category, _options.Get()))
                heading->SetText(option.Category);
        category = option.Category;
        if (const auto* const action = std::get_if<std::function<void()>>(&option.Effect)) {
            if (UIButton* const button = GetWorld().Instantiate(_action, _options.Get()))
                button->Setup(*action, option.Name);
            continue;
        }
        // An input field has no label of its own, so the name goes above it in a text made from
        // the heading's prototype.
        if (Engine::Text* const title = GetWorld().Instantiate(_category, _options.Get())) title->SetText(option.Name);
        Engine::InputField* const field = GetWorld().Instantiate(_value, _options.Get());
        if (!field) continue;
        if (const auto* const value = std::get_if<DebugConsole::Value<std::string>>(&option.Effect)) {
            field->SetText(value->Get());
            field->OnEndEdit.Add(value->Set);
        } else if (const auto* const number = std::get_if<DebugConsole::Value<int32_t>>(&option.Effect)) {
            field->SetText(std::to_string(number->Get()));
            field->OnEndEdit.Add([set = number->Set](const std::string& typed) {
                int32_t value = 0;
                const char* const end = typed.data() + typed.size();
                // The whole text must be a number: "12" is set, "12a" is ignored. Empty text needs
                // its own check, because parsing also stops at its end.
                if (std::from_chars(typed.data(), end, value).ptr == end && !typed.empty()) set(value);
            });
        }
    }
}

}  // namespace Ostrels
