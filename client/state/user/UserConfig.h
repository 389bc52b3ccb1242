#pragma once
#include <map>
#include <string>

#include "framework/core/values/JSONObjectExt.h"

namespace Ostrels {

/// What the game remembers about the player on all devices, by key. Whoever fetches it owns it.
class UserConfig {
public:
    std::map<std::string, JsonNode> Metadata;

    bool HasConfig(const std::string& key) const { return Metadata.contains(key); }
    /// Null when there is none.
    const JsonNode* GetConfigJson(const std::string& key) const {
        const auto found = Metadata.find(key);
        return found == Metadata.end() ? nullptr : &found->second;
    }
    template <JsonDeserializable T>
    T GetConfig(const std::string& key) const {
        T value;
        if (const JsonNode* json = GetConfigJson(key)) value.Deserialize(*json);
        return value;
    }

    /// Adds to what is there already.
    void Deserialize(const JsonNode& json) {
        const JsonNode* metadata = json.Find("metadata");
        if (!metadata || !metadata->IsObject()) return;
        for (size_t i = 0; i < metadata->Count(); ++i) {
            const JsonNode& value = metadata->Children()[i];
            if (!metadata->Keys()[i].empty() && !value.IsNull()) Metadata.insert_or_assign(metadata->Keys()[i], value);
        }
    }
};

}  // namespace Ostrels
