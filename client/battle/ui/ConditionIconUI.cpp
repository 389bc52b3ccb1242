/*
 * Keeps at most one icon as the current one and exchanges it when the condition changes, hiding
 * the old before the new is made from its template.
 */
#include "client/battle/ui/ConditionIconUI.h"

#include <algorithm>

#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void ConditionIconUI::SetCondition(const std::string& status) {
    // Callers may repeat the same condition freely without the icon starting over.
    if (status == _lastStatusType) return;
    _lastStatusType = status;
    if (_iconInstance) _iconInstance->HideIcon(true, false);
    _iconInstance = nullptr;
    const auto icon = std::ranges::find(_icons, status, &MonsterConditionController::Icon::Status);
    Engine::SceneObject* made =
        icon == _icons.end() ? nullptr : ObjectsUtils::AddStretched(icon->Template, *_container);
    if (!made) return;
    _iconInstance = made->Get<MonsterConditionIcon>();
    if (_iconInstance) return _iconInstance->ShowIcon();
    Logger::LogError("MonsterConditionIcon not found on " + made->Name());
    // An object without the icon component could not be hidden later, so it is not left in the
    // container.
    made->Destroy();
}

}  // namespace Ostrels
