/*
 * Answers questions about the stamped build values: custom fields by key, the tags as a list, and
 * the settings and device id that the current Core can reach. Absent values come back as empty
 * text or null instead of as errors.
 */
#include "framework/core/build/BuildPipelineSettings.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

Common::JsonNode CustomField::ToJson() const {
    Common::JsonNode json(Common::JsonNode::Kind::Object);
    json.Add(Key, Value);
    return json;
}

std::string CustomFieldExtensions::GetValue(const std::vector<CustomField>& fields, std::string_view key) {
    std::string value;
    TryGetValue(fields, key, value);
    return value;
}

bool CustomFieldExtensions::TryGetValue(const std::vector<CustomField>& fields, std::string_view key,
                                        std::string& value) {
    const auto found =
        std::find_if(fields.begin(), fields.end(), [&](const CustomField& field) { return field.Key == key; });
    // A miss empties the value, which lets GetValue ignore the result.
    value = found == fields.end() ? "" : found->Value;
    return found != fields.end();
}

std::shared_ptr<const BaseBuildPipelineSettings> BaseBuildPipelineSettings::GetSettings() {
    return Core::BuildSettings();
}

std::vector<std::string> BaseBuildPipelineSettings::TagsList() const {
    std::vector<std::string> tags;
    for (size_t start = 0; start < _tag.size();) {
        // Without a further comma find gives npos, and the minimum turns that into the end of the
        // text. Empty pieces are dropped, spaces are kept: "a,,b" gives "a" and "b".
        const size_t end = std::min(_tag.find(',', start), _tag.size());
        if (end > start) tags.push_back(_tag.substr(start, end - start));
        start = end + 1;
    }
    return tags;
}

std::string BaseBuildPipelineSettings::DeviceUniqueIdentifier() {
    // There is no world to ask while no Core is current.
    return Core::World() ? Core::World()->Application.Device.UniqueId : "";
}

}  // namespace Ostrels
