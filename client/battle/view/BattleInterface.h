// What the battle's view needs of the user interface on top of it.
#pragma once
#include <cstdint>

#include "engine/world/Component.h"

namespace Ostrels {

class SimFrame;

/// Drags cards and buttons onto creatures. The view makes one for each battle: register the class with
/// ReflectionHelpers as this interface.
class IBattleActionController {
public:
    virtual ~IBattleActionController() = default;
    virtual void UpdateView(SimFrame& frame, float deltaTime) = 0;
    virtual void Dispose() = 0;
    /// -1 after a drag, 0 before the first one.
    virtual int32_t CurrentDragFingerId() const = 0;
};

/// Decides which screens a battle shows. A component of the battle scene, named by its BattleViewController.
class IBattleUIController {
public:
    virtual ~IBattleUIController() = default;
    virtual void OnBattleCreate() = 0;
    virtual void OnBattleDispose() = 0;
    /// Each view frame.
    virtual void Update() = 0;
    virtual void OpenSurrenderUI() = 0;
    virtual void OpenStopSpectatingUI() = 0;
};

/// Keeps touches on a part of the user interface from reaching the creatures behind it.
class TouchMonsterUIBlocker : public Engine::Component {
    ENGINE_CLASS(TouchMonsterUIBlocker, Component) {}
};

}  // namespace Ostrels
