#pragma once
#include <map>
#include <memory>
#include <vector>

#include "engine/drawing/Material.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Graphic.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/ui/widgets/IGrayScaleEffect.h"

namespace Ostrels {

/// The materials that turn graphics grey, one for each kind.
class GrayScaleEffectSetup {
    ENGINE_RECORD(GrayScaleEffectSetup) { FIELD(_materials); }

public:
    enum class GraphicType : int32_t { None = 0, Image = 1, Skeleton = 2 };
    struct GrayScaleMaterial {
        ENGINE_RECORD(GrayScaleMaterial) {
            FIELD(Type);
            FIELD(Material);
        }
        GraphicType Type = GraphicType::None;
        std::shared_ptr<const Engine::Material> Material;
    };

    /// False and null for a kind without a material.
    bool TryGetMaterial(GraphicType type, std::shared_ptr<const Engine::Material>& material) const;
    bool TryGetMaterial(const Engine::Graphic& graphic, std::shared_ptr<const Engine::Material>& material,
                        GraphicType& type) const;

private:
    std::vector<GrayScaleMaterial> _materials;
};
constexpr std::pair<const char*, GrayScaleEffectSetup::GraphicType> GraphicTypeNames[] = {
    {"None", GrayScaleEffectSetup::GraphicType::None},
    {"Image", GrayScaleEffectSetup::GraphicType::Image},
    {"Skeleton", GrayScaleEffectSetup::GraphicType::Skeleton}};
constexpr auto& NamesOf(GrayScaleEffectSetup::GraphicType) {
    return GraphicTypeNames;
}

/// Turns pictures and skeletons grey together, from 0 (full colour) to 1. Texts stay as they are.
class GrayScaleEffect : public MonoObject, public IGrayScaleEffect {
    ENGINE_CLASS(GrayScaleEffect, MonoObject) { FIELD(_images); }

public:
    void SetIntensity(float intensity) override;
    /// From the present intensity; the caller runs it.
    Engine::TweenRef DoSetIntensity(float intensity, float duration);

    void AddGraphic(Engine::Graphic* graphic);
    /// It keeps its material.
    void RemoveGraphic(Engine::Graphic* graphic);
    // With everything below it, also what is inactive.
    void AddObject(const Engine::SceneObject& object);
    void RemoveObject(const Engine::SceneObject& object);
    /// Takes the children out of the effect and destroys them.
    void DestroyChildren(const Engine::SceneObject& parent);

    void InitialSetup() override { Initialize(); }

private:
    using GraphicType = GrayScaleEffectSetup::GraphicType;
    struct GraphicInstance {
        Engine::Ref<Engine::Graphic> Graphic;
        GraphicType Type;
    };
    void Initialize();
    void Register(Engine::Graphic& graphic);

    std::vector<Engine::Ref<Engine::Graphic>> _images;
    std::vector<GraphicInstance> _graphicInstances;
    std::map<GraphicType, std::shared_ptr<Engine::Material>> _grayScaleMaterialInstance;
    float _currentIntensity = 0;
    bool _initialized = false;
};

}  // namespace Ostrels
