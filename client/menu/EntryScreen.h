#pragma once
#include <functional>
#include <string>

#include "engine/ui/Button.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// The first screen of the menu: battles to start at once, a button for every screen beside it that carries the tag
/// "door", and one to leave.
class EntryScreen : public UIContent, public IUpdate {
    ENGINE_CLASS(EntryScreen, UIContent) {
        FIELD(_door, Engine::Required);
        FIELD(_doors, Engine::Required);
        FIELD(_leave, Engine::Required);
        FIELD(_doorTag, Engine::Required);
    }

public:
    void MonoUpdate(float deltaTime) override;

protected:
    void OnUIInitialized(const InitializationData& initData) override;

private:
    Engine::Button& AddButton(const std::string& name, const std::string& text, std::function<void()> action);
    void AddDoor(const UINodeData& node);
    void AddBattles();
    void SearchOrStop();
    void SetSearching(bool isSearching);

    Engine::Prototype<Engine::Button> _door;
    Engine::Ref<Engine::SceneObject> _doors;
    Engine::Ref<Engine::Button> _leave;
    Engine::Ref<Engine::Button> _quickMatch;
    bool _isSearching = false;
    int32_t _doorTag = 0;
};

}  // namespace Ostrels
