#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "common/json/JsonNode.h"
#include "engine/world/ClassInfo.h"
#include "framework/core/build/SupportedPlatforms.h"

namespace Ostrels {

/// A free value that the build process stamps into the application.
struct CustomField {
    ENGINE_RECORD(CustomField) {
        FIELD(Key);
        FIELD(Value);
    }

public:
    std::string Key;
    std::string Value;

    Common::JsonNode ToJson() const;
    std::pair<std::string, std::string> ToKeyValuePair() const { return {Key, Value}; }
};

namespace CustomFieldExtensions {
/// The value of the first field with that key, or empty.
std::string GetValue(const std::vector<CustomField>& fields, std::string_view key);
bool TryGetValue(const std::vector<CustomField>& fields, std::string_view key, std::string& value);
}  // namespace CustomFieldExtensions

/// What the build process says about this build.
class BaseBuildPipelineSettings {
    ENGINE_RECORD(BaseBuildPipelineSettings) {
        FIELD(_productName);
        FIELD(_tag);
        FIELD(_buildNumber);
        FIELD(_platform);
        FIELD(_profile);
        FIELD(_branch);
        FIELD(_sha);
        FIELD(_buildUniqueId);
        FIELD(_customFields);
    }

public:
    virtual ~BaseBuildPipelineSettings() = default;

    /// The address of the settings among the built-in configurations.
    static constexpr const char* ResourcesPath = "BuildPipelineSettings";
    /// The label of content that is downloaded.
    static constexpr const char* RemoteLabel = "remote";

    /// The settings of the running build, read once; null when it has none.
    static std::shared_ptr<const BaseBuildPipelineSettings> GetSettings();

    const std::string& ProductName() const { return _productName; }
    /// All tags, separated by commas.
    const std::string& Tag() const { return _tag; }
    std::vector<std::string> TagsList() const;
    int32_t BuildNumber() const { return _buildNumber; }
    SupportedPlatforms::Platform Platform() const { return _platform; }
    const std::string& Profile() const { return _profile; }
    const std::string& Branch() const { return _branch; }
    /// The commit.
    const std::string& Sha() const { return _sha; }
    const std::string& BuildUniqueId() const { return _buildUniqueId; }
    std::string GetCustomField(std::string_view key) const {
        return CustomFieldExtensions::GetValue(_customFields, key);
    }
    static std::string DeviceUniqueIdentifier();

    /// For the build process: a build's own class may change the tag of a debug build.
    virtual void ProcessDebugTag(std::string& tag) const = 0;

private:
    std::string _productName;
    std::string _tag;
    int32_t _buildNumber = 0;
    SupportedPlatforms::Platform _platform = SupportedPlatforms::Platform::None;
    std::string _profile;
    std::string _branch;
    std::string _sha;
    std::string _buildUniqueId;
    std::vector<CustomField> _customFields;
};

class BuildPipelineSettings : public BaseBuildPipelineSettings {
    ENGINE_CLASS(BuildPipelineSettings, BaseBuildPipelineSettings) {}

public:
    void ProcessDebugTag(std::string&) const override {}
};

}  // namespace Ostrels
