/*
 * Keeps typed values in a map and carries them to and from a JSON file. The constructor fills the
 * map through the setters, the getters read it, and changes stay in memory until Save is called.
 * In the file the values stand in the sections "int", "float" and "text", which give each one its
 * type back.
 */
#include "engine/world/Preferences.h"

#include "common/json/JsonFile.h"
#include "common/json/JsonNode.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"

namespace Engine {

using Common::JsonNode;

// The type of a value must survive the file, and JSON knows only one kind of number: hence one object for each type.
Preferences::Preferences(std::filesystem::path file, bool isSecret) : _file(std::move(file)), _isSecret(isSecret) {
    if (_file.empty() || !std::filesystem::exists(_file)) return;
    JsonNode document;
    std::string problem;
    if (!Common::TryReadJsonFile(_file.string(), document, problem)) {
        Log::Warning("The preferences cannot be read and start anew: " + problem, _file.string());
        return;
    }
    // Keys and children run in parallel. A section that is missing or is no object is skipped.
    const auto read = [&document](const char* type, const auto& set) {
        const JsonNode* values = document.Find(type);
        for (size_t i = 0; values && values->IsObject() && i < values->Count(); ++i) {
            set(values->Keys()[i], values->Children()[i]);
        }
    };
    // A key that stands in several sections keeps the value read last, so "text" wins over "float"
    // and "int".
    read("int", [this](const std::string& key, const JsonNode& value) { SetInt(key, value.Int()); });
    read("float", [this](const std::string& key, const JsonNode& value) { SetFloat(key, value.Float()); });
    read("text", [this](const std::string& key, const JsonNode& value) { SetString(key, value.Text()); });
}

int32_t Preferences::GetInt(std::string_view key, int32_t fallback) const {
    const auto found = _values.find(key);
    // get_if gives null for another type instead of throwing: after SetFloat("volume", 1),
    // GetInt("volume", 5) returns 5.
    const int32_t* value = found == _values.end() ? nullptr : std::get_if<int32_t>(&found->second);
    return value ? *value : fallback;
}

float Preferences::GetFloat(std::string_view key, float fallback) const {
    const auto found = _values.find(key);
    const float* value = found == _values.end() ? nullptr : std::get_if<float>(&found->second);
    return value ? *value : fallback;
}

std::string Preferences::GetString(std::string_view key, std::string_view fallback) const {
    const auto found = _values.find(key);
    const std::string* value = found == _values.end() ? nullptr : std::get_if<std::string>(&found->second);
    return value ? *value : std::string(fallback);
}

void Preferences::Delete(std::string_view key) {
    // The map compares with string_view directly, so no string is built for the lookup. A missing
    // key is ignored.
    const auto found = _values.find(key);
    if (found != _values.end()) _values.erase(found);
}

bool Preferences::Save() const {
    // Without a file there is nothing to write, which counts as success.
    if (_file.empty()) return true;
    JsonNode document(JsonNode::Kind::Object);
    // Must list the sections in the order of the alternatives of Value, because index() picks the
    // child below: a float has index 1 and lands in "float".
    for (const char* type : {"int", "float", "text"}) document.Add(type, JsonNode(JsonNode::Kind::Object));
    for (const auto& [key, value] : _values) {
        JsonNode& values = document.Children()[value.index()];
        values.Add(key, std::visit([](const auto& content) { return JsonNode(content); }, value));
    }
    return TryWriteFile(_file, document.ToText(true), _isSecret);
}

}  // namespace Engine
