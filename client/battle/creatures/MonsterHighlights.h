// What tells the player about a creature while actions are chosen, and what its defeat does to its place.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/battle/creatures/MonsterMaterial.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/stage/BoxCollider.h"
#include "engine/stage/OutlineRenderer.h"
#include "engine/tween/Tween.h"

namespace Ostrels {

/// A line around the creature that gets its orders, or that a skill would reach.
class MonsterHighlight : public MonoObject, public ILateUpdate, public IMonsterModelPart {
    ENGINE_CLASS(MonsterHighlight, MonoObject) {
        FIELD(_renderer, Engine::Required);
        FIELD(_renderExistingMesh, Engine::Required);
        FIELD(_highlightMaterial, Engine::Required);
        FIELD(_highlightAnimDuration);
        FIELD(_outlineWidth);
        FIELD(_outlineWidthTargetFactor);
        FIELD(_outlineColor);
        FIELD(_outlineColorTarget);
    }

public:
    /// One that shows already keeps its colour.
    void EnableHighlight(const Engine::Color& color, float outlineFactor);
    void DisableHighlight();
    void SetEntityRef(SimKit::EntityRef entity) override { _entityRef = entity; }

    void MonoStart() override;
    void MonoDestroy() override;
    void MonoLateUpdate(float deltaTime) override;

private:
    Engine::TweenRef ToOutline(const std::shared_ptr<Engine::Material>& material, const Engine::Color& color,
                               float width) const;
    void Run(std::shared_ptr<Engine::Sequence> sequence);

    Engine::Ref<Engine::WorldRenderer> _renderer;
    Engine::Ref<Engine::OutlineRenderer> _renderExistingMesh;  // its object shows only with the line
    std::shared_ptr<const Engine::Material> _highlightMaterial;
    float _highlightAnimDuration = 0.25f;  // seconds
    float _outlineWidth = 3;               // texture pixels
    float _outlineWidthTargetFactor = 1;
    Engine::Color _outlineColor{1, 1, 1, 1};
    Engine::Color _outlineColorTarget{1, 0.4f, 0.3f, 1};
    SimKit::EntityRef _entityRef;
    Engine::TweenRef _tween;
    bool _highlighted = false;
};

/// A mark under the creature that gets its orders.
class MonsterSelect : public MonoObject, public ILateUpdate, public IMonsterModelPart {
    ENGINE_CLASS(MonsterSelect, MonoObject) { FIELD(_selectVfx, Engine::Required); }

public:
    void EnableSelect() { SetSelected(true); }
    void DisableSelect() { SetSelected(false); }
    void SetEntityRef(SimKit::EntityRef entity) override { _entityRef = entity; }

    void InitialSetup() override;
    void MonoLateUpdate(float deltaTime) override;

private:
    void SetSelected(bool selected);

    Engine::Ref<Engine::SceneObject> _selectVfx;
    SimKit::EntityRef _entityRef;
    bool _selected = false;
};

/// A ring in the colour of the side, where the same creature also stands on the other one.
class MonsterTeamMark : public MonoObject, public ILateUpdate, public IMonsterModelPart {
    ENGINE_CLASS(MonsterTeamMark, MonoObject) {
        FIELD(_ring, Engine::Required);
        FIELD(_ownColor);
        FIELD(_otherColor);
    }

public:
    void SetEntityRef(SimKit::EntityRef entity) override { _entityRef = entity; }
    void MonoLateUpdate(float deltaTime) override;

private:
    Engine::Ref<Engine::WorldRenderer> _ring;
    Engine::Color _ownColor{0.3f, 0.7f, 1, 1}, _otherColor{1, 0.4f, 0.35f, 1};
    SimKit::EntityRef _entityRef;
};

/// Asks for the creature as it is drawn. Without such a base, a request that fades its weight away would take the
/// creature with it.
class MonsterTargetHighlight : public MonoObject, public IMonsterMaterialHandler {
    ENGINE_CLASS(MonsterTargetHighlight, MonoObject) {
        FIELD(_defaultColor);
        FIELD(_collider);
    }

public:
    void ToggleCollider(bool enabled);
    uint16_t Weight() const override { return 1; }
    void GetMaterialSetup(MonsterMaterial& controller, float deltaTime, Engine::Color& color, float& fillAmount,
                          float& alpha) override;

private:
    Engine::Color _defaultColor{1, 1, 1, 1};
    Engine::Ref<Engine::BoxCollider> _collider;
};

/// Moves the model while it lies defeated, between two events of that movement.
class MonsterDefeated : public MonoObject {
    ENGINE_CLASS(MonsterDefeated, MonoObject) {
        FIELD(_defeatedAnimation);
        FIELD(_startEvent);
        FIELD(_endEvent);
        FIELD(_skeletonAnimation, Engine::Required);
        FIELD(_monsterModel, Engine::Required);
        FIELD(_yOffset);
    }

public:
    void MonoStart() override;
    void MonoDestroy() override;

private:
    /// Seconds; 0 when anything is missing.
    float TimeBetweenEvents() const;
    void MoveTo(float height);

    int32_t _defeatedAnimation = 0;  // of SkeletonAnimationTypeTable
    int32_t _startEvent = 0;         // of WaitEventTable, as the next
    int32_t _endEvent = 0;
    Engine::Ref<Engine::SkeletonAnimation> _skeletonAnimation;
    Engine::Ref<Engine::SceneObject> _monsterModel;
    float _yOffset = 0;

    std::string _animationName, _startName, _endName;
    float _timeDifferenceBetweenEvents = 0;
    float _initialHeight = 0;
    bool _activated = false;
    Engine::TweenRef _sequence;
    Engine::Subscription _eventListener, _startListener;
};

}  // namespace Ostrels
