/*
 * Compares tags as plain numbers and turns names in templates into such numbers. The overloads for
 * scene objects fetch the list from the object's ITag and end in the comparison of two lists.
 */
#include "framework/core/objects/Tags.h"

#include "engine/world/AssetCatalogue.h"
#include "framework/core/modules/Core.h"
#include "framework/core/values/IntUtils.h"

namespace Ostrels {

bool TagExt::HasTag(TagList tags, int32_t tag) {
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

// An empty list on either side gives false.
bool TagExt::HasTag(TagList tags, TagList otherTags) {
    return std::any_of(otherTags.begin(), otherTags.end(), [tags](int32_t tag) { return HasTag(tags, tag); });
}

bool TagExt::HasTag(const Engine::SceneObject& object, int32_t tag) {
    // The span points at the parameter, which lives until the call returns.
    return HasTag(object, TagList(&tag, 1));
}

bool TagExt::HasTag(const Engine::SceneObject& object, TagList tags) {
    const ITag* tagged = object.Get<ITag>();
    return tagged && HasTag(tagged->Tags(), tags);
}

std::string TagExt::Print(TagList tags) {
    std::string text = "[";
    // The text is longer than its bracket once a tag is written, so the first gets no comma.
    for (const int32_t tag : tags) text += (text.size() > 1 ? "," : "") + std::to_string(tag);
    return text + "]";
}

void TagExt::AddSymbols(Engine::AssetCatalogue& assets) {
    assets.AddSymbols("tag", [](std::string_view name, Common::JsonNode& value) {
        std::shared_ptr<const TagsSettings> settings;
        int32_t id = 0;
        const ConfigurationsManager* configurations = Core::Configurations();
        // Asked anew for each symbol, so a tag listed after registration still counts. Missing
        // settings lead to the hash as well.
        if (!configurations || !configurations->TryGetConfiguration(settings) ||
            !settings->Collection().TryGetId(std::string(name), id)) {
            id = IntUtils::GetDeterministicHashCode(name);
        }
        value = id;
        return true;
    });
    assets.AddSymbols("node", [](std::string_view name, Common::JsonNode& value) {
        value = IntUtils::GetDeterministicHashCode(name);
        return true;
    });
}

}  // namespace Ostrels
