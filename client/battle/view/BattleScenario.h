/*
 * Keeps named places of a scene in two layers: one set for the whole scene and one for each side
 * of the field. Both use the same name map, which holds references to scene objects and builds a
 * transform only when asked. The maps are empty until the module is created, so lookups before
 * that find nothing.
 */
#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/battle/creatures/Providers.h"
#include "client/battle/view/BattleSlots.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// The direct children of an object as places by their names.
class NamedPlaces : public ITransformReferenceProvider {
public:
    void Create(const Engine::SceneObject* parent);
    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override;

private:
    // The transparent comparison lets a string_view be looked up without building a string first.
    std::map<std::string, Engine::Ref<Engine::SceneObject>, std::less<>> _places;
};

/// The places on one side of the field.
class BattleTeamTransforms : public ITransformReferenceProvider {
    ENGINE_RECORD(BattleTeamTransforms) {
        FIELD(TeamCategory);
        FIELD(_referenceTransforms);
    }

public:
    Client::BattleSlot::Category TeamCategory = Client::BattleSlot::Category::LocalTeam;

    // Must run after the record's fields are filled in, since it reads the parent object from
    // them.
    void Create() { _places.Create(_referenceTransforms.Get()); }
    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override {
        return _places.TryGetTransformReference(name, reference);
    }

private:
    Engine::Ref<Engine::SceneObject> _referenceTransforms;
    NamedPlaces _places;
};

/// The named places of a battle scene, for effects, texts and cameras.
class BattleScenario : public MonoModule, public ITransformReferenceProvider {
    ENGINE_CLASS(BattleScenario, MonoModule) {
        FIELD(_referenceTransforms);
        FIELD(_teamTransforms);
    }

public:
    // Searches the scene-wide places only; a name under one side is found through
    // TryGetTeamTransformReference.
    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override {
        return _places.TryGetTransformReference(name, reference);
    }
    bool TryGetTeamTransformReference(Client::BattleSlot::Category team, std::string_view name,
                                      TransformReference& reference);
    void OnModuleCreate() override;

private:
    Engine::Ref<Engine::SceneObject> _referenceTransforms;
    std::vector<BattleTeamTransforms> _teamTransforms;
    NamedPlaces _places;
};

}  // namespace Ostrels
