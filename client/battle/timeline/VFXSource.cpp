/*
 * Turns a clip's abstract source or target into a list of concrete objects, with whatever
 * skeleton, place, material and scale each can offer. Get refills one shared list through Add, and
 * GetTargetType classifies the result of such a call. A capability that an object lacks leaves its
 * flag false and does not remove the entry.
 */
#include "client/battle/timeline/VFXSource.h"

#include <algorithm>

#include "client/GameTables.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

const std::vector<VFXSource::Source>& VFXSource::Get(IVFXContextProvider& provider, int32_t transformCount) {
    _sources.clear();
    const IVFXContextProvider::Objects& objects =
        _type == Type::SourceOfVFX ? provider.GetSources() : provider.GetTargets();
    const size_t count = _type == Type::FirstTargetOfVFX ? std::min<size_t>(objects.size(), 1) : objects.size();
    // Entries are grouped by object: 2 targets with 3 places give 6 entries, the first three for
    // target 0. A count below 1 is taken as 1.
    for (size_t i = 0; i < count; ++i)
        for (int32_t t = 0; t < std::max(transformCount, 1); ++t) Add(*objects[i], static_cast<int32_t>(i), t);
    return _sources;
}

void VFXSource::Add(Engine::Component& object, int32_t index, int32_t transformIndex) {
    Source source;
    source.SourceObject = &object;
    source.Index = index;
    source.TransformIndex = transformIndex;
    if (auto* const places = dynamic_cast<ITransformReferenceProvider*>(&object)) {
        const std::string name = GetTransformName();
        // For "spine_center" and index 2, "spine_center_2" is tried first and then "spine_center".
        // Index 0 goes straight to the plain name.
        source.HasTransformReference =
            (transformIndex > 0 && places->TryGetTransformReference(name + "_" + std::to_string(transformIndex),
                                                                    source.TransformReference)) ||
            places->TryGetTransformReference(name, source.TransformReference);
    }
    // The flag also requires a pointer that is not null, so users may dereference it after
    // checking the flag alone.
    if (auto* const skeleton = dynamic_cast<ISkeletonAnimationProvider*>(&object))
        source.HasSkeletonAnimation =
            skeleton->TryGetSkeletonAnimation(source.SkeletonAnimation) && source.SkeletonAnimation;
    if (auto* const material = dynamic_cast<IMonsterMaterialProvider*>(&object))
        source.HasMonsterMaterial = material->TryGetMonsterMaterial(source.MonsterMaterial) && source.MonsterMaterial;
    source.MonsterScale = dynamic_cast<IMonsterScaleProvider*>(&object);
    source.HasMonsterScale = source.MonsterScale != nullptr;
    _sources.push_back(source);
}

// Refills the shared list, which invalidates what an earlier Get returned.
VFXSource::TargetType VFXSource::GetTargetType(IVFXContextProvider& provider) {
    Get(provider, 1);
    if (_sources.empty()) return TargetType::Multiple;
    if (_sources.size() == 1) return TargetType::Single;
    bool hasLocal = false, hasRemote = false;
    for (const Source& source : _sources) {
        const auto* const team = dynamic_cast<const ITeamProvider*>(source.SourceObject);
        if (team) (team->IsOnLocalTeam() ? hasLocal : hasRemote) = true;
    }
    // Team needs all known sides to agree. Targets on both sides, or none that can tell their
    // team, give Multiple.
    return hasLocal != hasRemote ? TargetType::Team : TargetType::Multiple;
}

std::string VFXSource::GetTransformName() const {
    std::string name;
    std::shared_ptr<const TransformReferenceTable> names;
    if (Core::Configurations() && Core::Configurations()->TryGetConfiguration(names))
        names->TryGetValue(_referenceTransformId, name);
    return name;
}

}  // namespace Ostrels
