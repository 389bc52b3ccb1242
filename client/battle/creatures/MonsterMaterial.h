#pragma once
#include <vector>

#include "client/battle/creatures/Providers.h"
#include "engine/stage/WorldRenderer.h"
#include "engine/world/VirtualCamera.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Fills a creature with a colour and fades it, as those who were added to it ask for. Without any it looks as drawn.
/// Hides creatures that the match hides, and their shadows.
class MonsterMaterial : public MonoObject, public ILateUpdate, public IMonsterModelPart {
    ENGINE_CLASS(MonsterMaterial, MonoObject) {
        FIELD(_renderer, Engine::Required);
        FIELD(_shadowRenderer);
        FIELD(_materialControllers);
    }

public:
    /// May come as soon as the model exists. A handler leaves before it goes.
    void AddController(IMonsterMaterialHandler& handler) { _materialHandlers.Add(&handler); }
    void RemoveController(IMonsterMaterialHandler& handler) { _materialHandlers.Remove(&handler); }

    // As last applied.
    const Engine::Color& Color() const { return _color; }
    float FillAmount() const { return _fillAmount; }
    float Alpha() const { return _alpha; }

    void CalculateFillAndColor(float deltaTime, Engine::Color& color, float& fill, float& alpha);
    void SetColorAndFillAmount(const Engine::Color& color, float fillAmount, float alpha);

    SimKit::EntityRef EntityRef() const { return _entityRef; }
    void SetEntityRef(SimKit::EntityRef entity) override { _entityRef = entity; }

    void InitialSetup() override;
    void MonoStart() override;
    void MonoDestroy() override { _cutListener.Disconnect(); }
    /// After everything that asks has moved, before the picture is drawn.
    void MonoLateUpdate(float deltaTime) override { Apply(deltaTime); }

private:
    void Apply(float deltaTime);
    bool IsVisible() const;

    Engine::Ref<Engine::WorldRenderer> _renderer, _shadowRenderer;
    std::vector<Engine::Ref<IMonsterMaterialHandler>> _materialControllers;
    WeightHandlers<IMonsterMaterialHandler> _materialHandlers;
    SimKit::EntityRef _entityRef;
    Engine::Color _color{1, 1, 1, 1};
    float _fillAmount = 0, _alpha = 1;
    float _shadowInitialAlpha = 1;
    Engine::Subscription _cutListener;
};

}  // namespace Ostrels
