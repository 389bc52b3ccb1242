/*
 * Greys a group of graphics through materials that the effect owns. Initialize registers the
 * graphics listed in _images once, and the methods that change the group or its intensity call it
 * first, so they work before the regular setup too. Register picks a material by the kind of
 * graphic, and SetIntensity writes the amount to it. Graphics of one kind share a single copy
 * within an effect, so two effects can have different intensities.
 */
#include "client/widgets/GrayScaleEffect.h"

#include <algorithm>

#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/ui/Image.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {

bool GrayScaleEffectSetup::TryGetMaterial(GraphicType type, std::shared_ptr<const Engine::Material>& material) const {
    const auto found = std::ranges::find(_materials, type, &GrayScaleMaterial::Type);
    material = found == _materials.end() ? nullptr : found->Material;
    return material != nullptr;
}

bool GrayScaleEffectSetup::TryGetMaterial(const Engine::Graphic& graphic,
                                          std::shared_ptr<const Engine::Material>& material, GraphicType& type) const {
    // The kind is found from the graphic's actual class. Anything else, such as a text, becomes
    // None and is refused without searching the list.
    type = dynamic_cast<const Engine::Image*>(&graphic)             ? GraphicType::Image
           : dynamic_cast<const Engine::SkeletonGraphic*>(&graphic) ? GraphicType::Skeleton
                                                                    : GraphicType::None;
    return type != GraphicType::None && TryGetMaterial(type, material);
}

void GrayScaleEffect::Initialize() {
    if (_initialized) return;
    _initialized = true;
    for (const auto& image : _images)
        if (image) Register(*image);
}

// Without a configuration or a fitting material the graphic keeps its own look and gets no entry
// in _graphicInstances.
void GrayScaleEffect::Register(Engine::Graphic& graphic) {
    std::shared_ptr<const GrayScaleEffectSetup> setup;
    std::shared_ptr<const Engine::Material> material;
    GraphicType type;
    if (!Core::Configurations() || !Core::Configurations()->TryGetConfiguration(setup) ||
        !setup->TryGetMaterial(graphic, material, type))
        return;
    auto& own = _grayScaleMaterialInstance[type];
    // The configured material is shared and constant, so it is copied before the first use of its
    // kind and the copy is reused afterwards.
    if (!own) own = material->Copy();
    graphic.SetMaterial(own);
    _graphicInstances.push_back({&graphic, type});
}

void GrayScaleEffect::SetIntensity(float intensity) {
    static const Engine::PropertyId effectAmount("_EffectAmount"), grayPhase("_GrayPhase");
    Initialize();
    // Drops graphics destroyed since the last call, because the loop below dereferences each one.
    std::erase_if(_graphicInstances, [](const GraphicInstance& instance) { return !instance.Graphic; });
    for (const GraphicInstance& instance : _graphicInstances) {
        const auto& material = instance.Graphic->GetMaterial();
        // The two kinds name their grey amount differently, so the recorded type selects the
        // property.
        if (material) material->SetFloat(instance.Type == GraphicType::Image ? effectAmount : grayPhase, intensity);
    }
    _currentIntensity = intensity;
}

// Each step goes through SetIntensity, which also records the value, so a later tween can set out
// from wherever this one stopped. Both functions test the reference because the effect may be gone
// before the tween ends.
Engine::TweenRef GrayScaleEffect::DoSetIntensity(float intensity, float duration) {
    Initialize();
    const Engine::Ref<GrayScaleEffect> self = this;
    return Engine::Tween::Of<float>([self] { return self ? self->_currentIntensity : 0; },
                                    [self](const float& value) {
                                        if (self) self->SetIntensity(value);
                                    },
                                    intensity, duration);
}

void GrayScaleEffect::AddGraphic(Engine::Graphic* graphic) {
    // Must come before the graphic joins _images; otherwise a first Initialize would register it
    // from the list and the call below would register it again.
    Initialize();
    if (!graphic) return;
    _images.emplace_back(graphic);
    Register(*graphic);
}

// Takes out one entry from each list, so a graphic added twice needs removing twice.
void GrayScaleEffect::RemoveGraphic(Engine::Graphic* graphic) {
    Initialize();
    const auto image = std::ranges::find(_images, Engine::Ref<Engine::Graphic>(graphic));
    if (image != _images.end()) _images.erase(image);
    const auto instance = std::find_if(_graphicInstances.rbegin(), _graphicInstances.rend(),
                                       [graphic](const GraphicInstance& i) { return i.Graphic == graphic; });
    // A reverse iterator's base lies one place after its element, so it is advanced once first:
    // for a match at index 2, base() alone gives 3 and this gives 2.
    if (instance != _graphicInstances.rend()) _graphicInstances.erase(std::next(instance).base());
}

void GrayScaleEffect::AddObject(const Engine::SceneObject& object) {
    // Texts below the object are listed in _images as well, but Register passes them over.
    for (Engine::Graphic* graphic : object.GetAllInChildren<Engine::Graphic>(true)) AddGraphic(graphic);
}

void GrayScaleEffect::RemoveObject(const Engine::SceneObject& object) {
    for (Engine::Graphic* graphic : object.GetAllInChildren<Engine::Graphic>(true)) RemoveGraphic(graphic);
}

void GrayScaleEffect::DestroyChildren(const Engine::SceneObject& parent) {
    // The graphics have to leave the effect while they can still be found in the hierarchy. A
    // graphic on the parent itself stays in the effect.
    for (const Engine::SceneObject* child : parent.Children()) RemoveObject(*child);
    ObjectsUtils::DestroyAllChildrenImmediate(parent);
}

}  // namespace Ostrels
