#pragma once
#include <functional>

#include "engine/world/Input.h"
#include "simulation/kit/References.h"

namespace Ostrels {

class SimFrame;
class UIDragButton;
struct BattleStepSourceData;

/// A button that stands for one thing that a creature can do. BattleActionController tells it its state.
class IActionButton {
public:
    enum class Type : int32_t { None = 0, Skill = 1, Switch = 2 };
    enum class State : int32_t {
        None = 0,
        Enabled = 1,
        Disabled = 2,
        Selected = 3,
        Queued = 4,
        // Outside battles.
        UI = 5,
        ExpandedUI = 6,
        ExpandedDisabledUI = 7
    };
    /// Names a button; the default names none.
    struct ActiveButton {
        int32_t Index = 0;
        Type ButtonType = Type::None;
        bool operator==(const ActiveButton&) const = default;
    };
    using TouchCallback = std::function<void(const Engine::Touch&, IActionButton&)>;

    virtual ~IActionButton() = default;

    // Empty ones are not called.
    TouchCallback OnClickEvent, OnStartDragEvent, OnEndDragEvent;
    std::function<void(IActionButton&)> OnCancelDragEvent;

    virtual State CurrentState() const = 0;
    virtual int32_t ButtonIndex() const = 0;
    virtual int32_t TouchId() const = 0;
    virtual Type ButtonType() const = 0;
    virtual void SetState(State state) = 0;
    /// Tells the battle that this is chosen for the selected creature.
    virtual void SelectSkill() = 0;
    /// Takes the choice back, also one that is queued.
    virtual void DeselectSkill() = 0;
    /// Whether the selected creature can do it now; else why not.
    virtual bool CanExecute(SimFrame& frame, BattleStepSourceData& sourceReason) = 0;
    /// Aims the choice at a creature.
    virtual void Execute(SimKit::EntityRef targetMonster) = 0;
    virtual UIDragButton* DragButton() const = 0;
};

}  // namespace Ostrels
