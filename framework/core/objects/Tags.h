// Tags mark scene objects, screens and scene loads, so that code can tell them apart without comparing names.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "framework/core/assets/NamedIds.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/services/ConfigurationsManager.h"

namespace Engine {
class AssetCatalogue;
}

namespace Ostrels {

/// The names of all tags.
class TagsSettings : public IConfigurationInitializer {
    ENGINE_RECORD(TagsSettings) { FIELD(_tags); }

public:
    const NamedIds& Collection() const { return _tags; }
    /// For this run only.
    void Add(const std::string& tagName) { _tags.Add(tagName); }
    void OnInitialize() override { _tags.Init(); }

private:
    NamedIds _tags;
};

class ITag {
public:
    virtual ~ITag() = default;
    virtual const std::vector<int32_t>& Tags() const = 0;
};

class TagComponent : public MonoObject, public ITag {
    ENGINE_CLASS(TagComponent, MonoObject) {
        FIELD(_label);
        FIELD(_tags);
    }

public:
    const std::vector<int32_t>& Tags() const override { return _tags; }

private:
    std::string _label;  // a note for authors
    std::vector<int32_t> _tags;
};

namespace TagExt {

using TagList = std::span<const int32_t>;

bool HasTag(TagList tags, int32_t tag);
/// Whether the lists have a tag in common.
bool HasTag(TagList tags, TagList otherTags);
/// False for an object without an ITag.
bool HasTag(const Engine::SceneObject& object, int32_t tag);
bool HasTag(const Engine::SceneObject& object, TagList tags);
/// "[3,1,2]"
std::string Print(TagList tags);

/// Lets templates write "tag:shop". A name that TagsSettings does not list stands for its deterministic hash code, and
/// so does every "node:shop".
void AddSymbols(Engine::AssetCatalogue& assets);

}  // namespace TagExt

}  // namespace Ostrels
