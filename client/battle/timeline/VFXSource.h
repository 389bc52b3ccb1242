#pragma once
#include <string>
#include <utility>
#include <vector>

#include "client/battle/creatures/Providers.h"
#include "client/battle/timeline/IVFXContextProvider.h"

namespace Ostrels {

/// On whom a clip acts: named by the part that they play, so that one timeline serves every use of a skill.
class VFXSource {
    ENGINE_RECORD(VFXSource) {
        FIELD(_type);
        FIELD(_referenceTransformId);
    }

public:
    enum class Type : int32_t { SourceOfVFX = 0, TargetOfVFX = 1, FirstTargetOfVFX = 2 };
    /// Who was found. These are flags.
    enum class TargetType : int32_t { None = 0, Multiple = 1, Single = 2, Team = 4 };

    struct Source {
        Engine::Component* SourceObject = nullptr;
        Engine::SkeletonAnimation* SkeletonAnimation = nullptr;
        ITransformReferenceProvider::TransformReference TransformReference;
        Ostrels::MonsterMaterial* MonsterMaterial = nullptr;
        IMonsterScaleProvider* MonsterScale = nullptr;
        bool HasSkeletonAnimation = false;
        bool HasTransformReference = false;
        bool HasMonsterMaterial = false;
        bool HasMonsterScale = false;
        int32_t Index = 0;           // of the object
        int32_t TransformIndex = 0;  // which of its places

        bool operator==(const Source& other) const {
            return SourceObject == other.SourceObject && Index == other.Index && TransformIndex == other.TransformIndex;
        }
    };

    VFXSource() = default;
    explicit VFXSource(Type type, int32_t place = 0) : _type(type), _referenceTransformId(place) {}

    Type SourceType() const { return _type; }
    /// `transformCount` entries for each object, at least one. The list is good until the next call.
    const std::vector<Source>& Get(IVFXContextProvider& provider, int32_t transformCount);
    /// Multiple also when nobody was found.
    TargetType GetTargetType(IVFXContextProvider& provider);
    /// Of the place on the object; empty when it has no name.
    std::string GetTransformName() const;

private:
    void Add(Engine::Component& object, int32_t index, int32_t transformIndex);

    Type _type = Type::SourceOfVFX;
    int32_t _referenceTransformId = 0;  // in TransformReferenceTable
    std::vector<Source> _sources;
};
constexpr std::pair<const char*, VFXSource::Type> VFXSourceTypeNames[] = {
    {"SourceOfVFX", VFXSource::Type::SourceOfVFX},
    {"TargetOfVFX", VFXSource::Type::TargetOfVFX},
    {"FirstTargetOfVFX", VFXSource::Type::FirstTargetOfVFX}};
constexpr auto& NamesOf(VFXSource::Type) {
    return VFXSourceTypeNames;
}
constexpr std::pair<const char*, VFXSource::TargetType> VFXTargetTypeNames[] = {
    {"Multiple", VFXSource::TargetType::Multiple},
    {"Single", VFXSource::TargetType::Single},
    {"Team", VFXSource::TargetType::Team}};
constexpr auto& NamesOf(VFXSource::TargetType) {
    return VFXTargetTypeNames;
}

/// A setting of a clip for some kinds of targets.
class ISourceTargetType {
public:
    virtual ~ISourceTargetType() = default;
    virtual VFXSource::TargetType TargetType() const = 0;
};

namespace SourceTargetTypeUtils {

/// The first setting for the kind of target that the source finds, or else for several targets. Null when none fits.
template <class T>
requires std::is_base_of_v<ISourceTargetType, T>
const T* TryGetItem(const std::vector<T>& items, VFXSource& source, IVFXContextProvider& provider) {
    const auto find = [&items](VFXSource::TargetType type) -> const T* {
        for (const T& item : items)
            if (static_cast<int32_t>(item.TargetType()) & static_cast<int32_t>(type)) return &item;
        return nullptr;
    };
    const VFXSource::TargetType type = source.GetTargetType(provider);
    const T* const found = find(type);
    return found || type == VFXSource::TargetType::Multiple ? found : find(VFXSource::TargetType::Multiple);
}

}  // namespace SourceTargetTypeUtils

}  // namespace Ostrels
