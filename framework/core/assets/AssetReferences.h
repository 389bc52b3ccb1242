#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "engine/world/ClassInfo.h"

namespace Ostrels {

/// What the loader asks the catalogue for.
enum class CustomAssetReferenceType : int32_t { None = 0, Sprite = 1, Timeline = 2, SpriteAtlas = 3 };
constexpr std::pair<const char*, CustomAssetReferenceType> CustomAssetReferenceTypeNames[] = {
    {"None", CustomAssetReferenceType::None},
    {"Sprite", CustomAssetReferenceType::Sprite},
    {"Timeline", CustomAssetReferenceType::Timeline},
    {"SpriteAtlas", CustomAssetReferenceType::SpriteAtlas}};
constexpr auto& NamesOf(CustomAssetReferenceType) {
    return CustomAssetReferenceTypeNames;
}

/// A name as loaders file it: in lower case and without white space around it.
std::string NormalizedAssetName(std::string_view name);

/// What to load from the catalogue, and under which ids to file it.
class ICustomAssetReference {
public:
    virtual ~ICustomAssetReference() = default;
    virtual CustomAssetReferenceType GetAssetType() const { return CustomAssetReferenceType::None; }
    /// The key for the catalogue; an empty one is not valid.
    virtual std::string GetReference() const = 0;
    /// Whether the key is a label, which stands for every asset that carries it.
    virtual bool HasMultipleAssets() const = 0;
    virtual std::string GetId() const = 0;
    /// Of a single asset; else empty.
    virtual std::string GetGUID() const = 0;
    virtual std::string GetIdPrefix() const = 0;
};

/// All assets of a label that an author picked.
class LabelReference : public ICustomAssetReference {
    ENGINE_RECORD(LabelReference) {
        FIELD(Reference);
        FIELD(Type);
        FIELD(_prefix);
    }

public:
    std::string Reference;
    CustomAssetReferenceType Type = CustomAssetReferenceType::None;

    CustomAssetReferenceType GetAssetType() const override { return Type; }
    std::string GetReference() const override { return Reference; }
    bool HasMultipleAssets() const override { return true; }
    std::string GetId() const override { return NormalizedAssetName(Reference); }
    std::string GetGUID() const override { return {}; }
    std::string GetIdPrefix() const override { return _prefix; }

private:
    std::string _prefix;
};

/// One asset that an author picked.
class NormalReference : public ICustomAssetReference {
    ENGINE_RECORD(NormalReference) {
        FIELD(Reference);
        FIELD(_prefix);
    }

public:
    std::string Reference;

    std::string GetReference() const override { return Reference; }
    bool HasMultipleAssets() const override { return false; }
    std::string GetId() const override { return {}; }
    std::string GetGUID() const override { return Reference; }
    std::string GetIdPrefix() const override { return _prefix; }

private:
    std::string _prefix;
};

/// All assets of a label that code names.
class LabelStringReference : public ICustomAssetReference {
public:
    LabelStringReference(std::string label, std::string prefix, CustomAssetReferenceType type)
        : _label(std::move(label)), _prefix(std::move(prefix)), _type(type) {}

    CustomAssetReferenceType GetAssetType() const override { return _type; }
    std::string GetReference() const override { return _label; }
    bool HasMultipleAssets() const override { return true; }
    std::string GetId() const override { return _label; }
    std::string GetGUID() const override { return {}; }
    std::string GetIdPrefix() const override { return _prefix; }

private:
    std::string _label, _prefix;
    CustomAssetReferenceType _type;
};

/// One asset that code names.
class GUIDReference : public ICustomAssetReference {
public:
    GUIDReference(std::string guid, std::string id, std::string prefix, CustomAssetReferenceType type)
        : _guid(std::move(guid)), _id(std::move(id)), _prefix(std::move(prefix)), _type(type) {}

    CustomAssetReferenceType GetAssetType() const override { return _type; }
    std::string GetReference() const override { return _guid; }
    bool HasMultipleAssets() const override { return false; }
    std::string GetId() const override { return _id; }
    std::string GetGUID() const override { return _guid; }
    std::string GetIdPrefix() const override { return _prefix; }

private:
    std::string _guid, _id, _prefix;
    CustomAssetReferenceType _type;
};

}  // namespace Ostrels
