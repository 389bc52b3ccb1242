/*
 * Turns a row of buttons into a small navigation graph and drives it with a state machine. A click
 * or a toggle turned on calls Select, which picks the data for the page and passes the index to
 * GoToNextNode. Initialize builds the graph, the context and the listeners once, and MonoDestroy
 * takes the machine and the context down again. Swipes press the neighbouring button, and so take
 * the same path as a tap.
 */
#include "framework/ui/widgets/Tabs.h"

#include <algorithm>

#include "common/RandomId.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

// PivotNode is both a node of the root layer and the id of the layer of pages, which is how the
// pages hang below it. Page ids count up from FirstPage and must stay clear of the other two.
constexpr int32_t PivotNode = 3, AnyNode = 4, FirstPage = 5;
constexpr const char* PivotId = "pivot";

}  // namespace

// --- Pages

UIGraphData Tabs::GetGraphData() const {
    UIGraphLayer root, pages;
    UINodeData pivot;
    pivot.Id = PivotNode;
    pivot.Type = NodeType::Entry;
    pivot.AssetType = NodeAssetType::Reference;
    pivot.ContentMode = _contentMode;
    pivot.AssetId = PivotId;
    root.Nodes.push_back(pivot);

    pages.Id = PivotNode;
    UINodeData any;
    any.Id = AnyNode;
    any.ParentId = PivotNode;
    any.Type = NodeType::Any;
    pages.Nodes.push_back(any);
    for (const ButtonTab& tab : _buttons) {
        if (tab.Reference.empty()) {
            Logger::LogWarning("Button reference is empty", this);
            continue;
        }
        const auto place = static_cast<int32_t>(pages.Links.size());
        UINodeData page;
        page.Id = FirstPage + place;
        page.ParentId = PivotNode;
        // The first page is the entry of its layer. With three filled references the pages get the
        // ids 5, 6 and 7, linked from the Any node under 0, 1 and 2.
        page.Type = place == 0 ? NodeType::Entry : NodeType::None;
        page.AssetType = NodeAssetType::Content;
        page.AssetId = page.EditorAssetGUID = tab.Reference;
        page.EditorAssetName = tab.ReferenceEditorName;
        pages.Nodes.push_back(page);
        pages.Links.push_back({AnyNode, {place}, page.Id});
    }
    root.FindSpecialNodes();
    pages.FindSpecialNodes();
    UIGraphData graph;
    graph.AddLayer(std::move(root));
    graph.AddLayer(std::move(pages));
    graph.GenerateLinks();
    return graph;
}

void Tabs::Initialize() {
    if (std::exchange(_initialized, true)) return;
    _contextId = Common::RandomId();
    Core::MonoObjects()->AddContext<UnscaleContext>(_contextId);
    _graph = GetGraphData();
    // The pivot is no template to load: its id leads to the object of the tabs themselves, and any
    // other id gives null.
    _stateMachine = std::make_unique<UIStateMachine>(
        _graph, _contextId, 0,
        [this](const std::string& id) -> Engine::SceneObject* { return id == PivotId ? &Owner() : nullptr; });
    for (size_t i = 0; i < _buttons.size(); ++i) {
        Engine::Selectable* const widget = _buttons[i].Button.Get();
        if (!widget) continue;
        if (auto* const tab = widget->Get<ITabButton>()) {
            tab->OnSetupTabButton();
            if (i == 0) {
                // Data from the first tab replaces what the owner gave, and from then on also
                // serves the tabs that have none of their own.
                if (std::any data = tab->GetCustomData(); data.has_value()) _customData = std::move(data);
                _stateMachine->SetFirstNode(_customData);
            }
        }
        // Holds a Ref and tests it at each call, because the widget may still raise its event
        // after the tabs are gone.
        const auto select = [self = Engine::Ref<Tabs>(this), i] {
            if (self) self->Select(static_cast<int32_t>(i));
        };
        if (auto* const button = dynamic_cast<Engine::Button*>(widget)) {
            button->OnClick().Add(select);
        } else if (auto* const toggle = dynamic_cast<Engine::Toggle*>(widget)) {
            // A toggle also reports being turned off, which must not open its page.
            toggle->OnValueChanged.Add([select](bool isOn) {
                if (isOn) select();
            });
        }
    }
}

void Tabs::Select(int32_t i) {
    // A second tap on the same tab does nothing. As the index starts at -1, the first choice of
    // tab 0 still gets through.
    if (i == _lastIndex) return;
    _lastIndex = i;
    const Engine::Ref<Engine::Selectable>& widget = _buttons[static_cast<size_t>(i)].Button;
    auto* const tab = widget ? widget->Get<ITabButton>() : nullptr;
    const std::any data = tab ? tab->GetCustomData() : std::any();
    GoToNextNode(i, data.has_value() ? data : _customData);
}

void Tabs::GoToNextNode(int32_t i, const std::any& customData) {
    if (_stateMachine) _stateMachine->GoToNextNode(i, customData);
}

// --- Life

void Tabs::InitializeWithCustomData(const std::any& customData) {
    // Both values are read before they are overwritten below. Only two empty ones count as the
    // same, since the contents of std::any cannot be compared in general.
    const bool wasInitialized = _initialized, isSame = !customData.has_value() && !_customData.has_value();
    _customData = customData;
    Initialize();
    // On the first call Initialize has already used the new data, so only a later call reloads the
    // page.
    if (wasInitialized && !isSame) _stateMachine->ReloadNode(customData);
}

void Tabs::OnUIContentUpdateData(std::any& customData) {
    if (!_manualInitialization) InitializeWithCustomData(customData);
}

void Tabs::MonoAwake() {
    UIContainer::MonoAwake();
    if (!_manualInitialization) Initialize();
}

void Tabs::MonoDestroy() {
    // The pages are unloaded while their context still exists. The context is removed only if
    // Initialize added it.
    if (_stateMachine) _stateMachine->Unload(true);
    MonoObjects* const objects = Core::MonoObjects();
    if (_initialized && objects) objects->RemoveContext(_contextId);
    UIContainer::MonoDestroy();
}

// --- Swipes

void TabsSwipper::MonoAwake() {
    if (!_swipeDetector) return;
    const auto step = [self = Engine::Ref<TabsSwipper>(this)](int32_t way) {
        return [self, way] {
            if (self) self->Step(way);
        };
    };
    _swipeDetector->OnSwipeLeft.Add(step(1));
    _swipeDetector->OnSwipeRight.Add(step(-1));
}

void TabsSwipper::Step(int32_t step) {
    if (!_tabs || _tabs->Buttons().empty()) return;
    // The player may have tapped a tab since the last swipe.
    if (_tabs->CurrentIndex() >= 0) _currentIndex = _tabs->CurrentIndex();
    const std::vector<Tabs::ButtonTab>& buttons = _tabs->Buttons();
    // No wrapping around: with three tabs, a step of 1 from index 2 gives 3, which is clamped back
    // to 2.
    _currentIndex = std::clamp(_currentIndex + step, 0, static_cast<int32_t>(buttons.size()) - 1);
    Engine::Selectable* const widget = buttons[static_cast<size_t>(_currentIndex)].Button.Get();
    if (auto* const button = dynamic_cast<Engine::Button*>(widget)) {
        // Pressing the widget instead of calling the tabs lets its other listeners hear of the
        // change too.
        button->OnClick().Raise();
    } else if (auto* const toggle = dynamic_cast<Engine::Toggle*>(widget)) {
        toggle->SetIsOn(true);
    }
}

}  // namespace Ostrels
