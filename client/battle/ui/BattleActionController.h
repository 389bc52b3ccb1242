#pragma once
#include <vector>

#include "client/battle/view/BattleInterface.h"
#include "client/widgets/IActionButton.h"
#include "engine/world/Object.h"
#include "framework/ui/widgets/UIDragButton.h"

namespace Ostrels {

/// Turns taps and drags on the cards into choices: a tapped card waits for a tap on a creature, a dragged one is
/// dropped there. Each view frame it shows on the cards what the battle has made of it.
class BattleActionController : public IBattleActionController, public IDragManager, public Engine::Object {
public:
    using ActiveButton = IActionButton::ActiveButton;

    /// In place of earlier buttons. The threshold is in pixels.
    void Initialize(const std::vector<IActionButton*>& buttons, float dragThreshold);
    void Dispose() override;
    void UpdateView(SimFrame& frame, float deltaTime) override;
    int32_t CurrentDragFingerId() const override { return _currentDragFingerId; }
    const ActiveButton& Active() const { return _activeButton; }

    UIDragButton* Current() const override { return _current.Get(); }
    void SetCurrent(UIDragButton* button) override { _current = button; }
    float DragThreshold() const override { return _dragThreshold; }

private:
    void OnClick(IActionButton& button);
    void OnStartDrag(const Engine::Touch& touch, IActionButton& button);
    void OnEndDrag(const Engine::Touch& touch, IActionButton& button);

    /// With `isTap`, what lies on another button is left to that button.
    void TryExecuteAction(glm::vec2 position, bool isTap);
    void SelectButton(IActionButton& button, bool isDragged);
    void Deselect();
    void SetActiveButtonState(IActionButton::State state);
    bool IsDisabled(IActionButton& button) const;
    bool IsDisabled(IActionButton& button, SimFrame& frame) const;
    IActionButton* Find(const ActiveButton& wanted) const;
    IActionButton* FindActive() const { return Find(_activeButton); }

    ActiveButton _activeButton;
    std::vector<Engine::Ref<IActionButton>> _buttons;
    float _dragThreshold = 1;
    Engine::Ref<UIDragButton> _current;
    int32_t _currentDragFingerId = -1;
    int32_t _skipUpdateFrame = 0;  // until then a choice is on its way to the battle and back
};

}  // namespace Ostrels
