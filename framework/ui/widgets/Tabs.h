#pragma once
#include <any>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Selectable.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/navigation/UIStateMachine.h"
#include "framework/ui/widgets/ITabButton.h"
#include "framework/ui/widgets/SwipeDetector.h"
#include "framework/ui/widgets/UIToggle.h"

namespace Ostrels {

/// The usual button of a tab.
class UIToggleTab : public UIToggle, public ITabButton {
    ENGINE_CLASS(UIToggleTab, UIToggle) {}

public:
    std::any GetCustomData() override { return {}; }
    void OnSetupTabButton() override {}
};

/// A container whose pages are templates that a row of buttons opens. Pages are loaded, shown and unloaded as the
/// game's screens are, by a small navigation of their own that goes on while the game is paused.
class Tabs : public UIContainer {
public:
    struct ButtonTab {
        ENGINE_RECORD(ButtonTab) {
            FIELD(Button);
            FIELD(Reference);
            FIELD(ReferenceEditorName);
        }

    public:
        Engine::Ref<Engine::Selectable> Button;  // a button or a toggle
        std::string Reference;                   // address of the page's template
        std::string ReferenceEditorName;
    };

private:
    ENGINE_CLASS(Tabs, UIContainer) {
        FIELD(_buttons);
        FIELD(_contentMode);
        FIELD(_manualInitialization);
    }

public:
    const std::vector<ButtonTab>& Buttons() const { return _buttons; }
    /// The tab that was chosen last; -1 before the first choice.
    int32_t CurrentIndex() const { return _lastIndex; }

    /// Starts the tabs, or gives the page that is open new data. The owner calls it, unless the template says
    /// otherwise.
    void InitializeWithCustomData(const std::any& customData);
    void GoToNextNode(int32_t i, const std::any& customData);

    void MonoAwake() override;
    void MonoDestroy() override;
    bool CanExecuteStartSequence(LoadingState) override { return true; }

protected:
    void OnUIContentUpdateData(std::any& customData) override;

private:
    void Initialize();
    UIGraphData GetGraphData() const;
    void Select(int32_t i);

    std::vector<ButtonTab> _buttons;
    NodeContentMode _contentMode = NodeContentMode::Replace;
    bool _manualInitialization = true;
    UIGraphData _graph;
    std::unique_ptr<UIStateMachine> _stateMachine;
    std::string _contextId;
    std::any _customData;
    int32_t _lastIndex = -1;
    bool _initialized = false;
};

/// Leads to the next tab by a swipe to the left, and back by one to the right.
class TabsSwipper : public MonoObject {
    ENGINE_CLASS(TabsSwipper, MonoObject) {
        FIELD(_swipeDetector);
        FIELD(_tabs);
    }

public:
    void MonoAwake() override;

private:
    void Step(int32_t step);

    Engine::Ref<SwipeDetector> _swipeDetector;
    Engine::Ref<Tabs> _tabs;
    int32_t _currentIndex = 0;
};

}  // namespace Ostrels
