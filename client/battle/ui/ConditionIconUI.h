#pragma once
#include <string>
#include <vector>

#include "client/battle/creatures/MonsterStatuses.h"

namespace Ostrels {

/// The icon of a creature's condition, for screens.
class ConditionIconUI : public MonoObject {
    ENGINE_CLASS(ConditionIconUI, MonoObject) {
        FIELD(_icons);
        FIELD(_container, Engine::Required);
    }

public:
    /// One without an icon shows none.
    void SetCondition(const std::string& status);

private:
    std::vector<MonsterConditionController::Icon> _icons;
    Engine::Ref<Engine::SceneObject> _container;
    Engine::Ref<MonsterConditionIcon> _iconInstance;
    std::string _lastStatusType;
};

}  // namespace Ostrels
