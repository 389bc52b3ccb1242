/*
 * Answers lookups by name with a position, a rotation and one scale, from maps filled when the
 * module is created.
 */
#include "client/battle/view/BattleScenario.h"

#include <algorithm>

#include "framework/services/Logger.h"

namespace Ostrels {

void NamedPlaces::Create(const Engine::SceneObject* parent) {
    _places.clear();
    if (!parent) return;
    // The first child keeps a name that occurs twice; the later one is only logged and cannot be
    // found.
    for (Engine::SceneObject* child : parent->Children())
        if (!_places.try_emplace(child->Name(), child).second)
            Logger::LogError("Two places have the name " + child->Name(), child);
}

bool NamedPlaces::TryGetTransformReference(std::string_view name, TransformReference& reference) {
    reference = {};
    const auto found = _places.find(name);
    if (found == _places.end() || !found->second) return false;
    const Engine::SceneObject& place = *found->second;
    // One number stands for the whole scale: a place scaled (2, 3, 1) gives 2.
    reference = {place.Position(), place.Rotation(), place.LocalScale().x, false};
    return true;
}

void BattleScenario::OnModuleCreate() {
    _places.Create(_referenceTransforms.Get());
    for (BattleTeamTransforms& team : _teamTransforms) team.Create();
}

// An unknown side and an unknown name both give false and a default reference.
bool BattleScenario::TryGetTeamTransformReference(Client::BattleSlot::Category team, std::string_view name,
                                                  TransformReference& reference) {
    reference = {};
    const auto side = std::ranges::find(_teamTransforms, team, &BattleTeamTransforms::TeamCategory);
    return side != _teamTransforms.end() && side->TryGetTransformReference(name, reference);
}

}  // namespace Ostrels
