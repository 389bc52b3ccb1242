// Small settings that the device keeps between runs.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>

namespace Engine {

class Preferences {
public:
    /// Reads the file, when there is one. An empty path keeps everything in memory.
    /// Secret ones can be read by this user of the machine alone.
    explicit Preferences(std::filesystem::path file = {}, bool isSecret = false);

    /// A value stored as another type reads as the fallback.
    int32_t GetInt(std::string_view key, int32_t fallback = 0) const;
    float GetFloat(std::string_view key, float fallback = 0) const;
    std::string GetString(std::string_view key, std::string_view fallback = {}) const;
    void SetInt(std::string_view key, int32_t value) { _values.insert_or_assign(std::string(key), value); }
    void SetFloat(std::string_view key, float value) { _values.insert_or_assign(std::string(key), value); }
    void SetString(std::string_view key, std::string value) {
        _values.insert_or_assign(std::string(key), std::move(value));
    }
    bool Has(std::string_view key) const { return _values.find(key) != _values.end(); }
    void Delete(std::string_view key);
    void DeleteAll() { _values.clear(); }

    /// Writes the file as a whole, so that a crash leaves the old one. False when that failed; the log tells why.
    bool Save() const;

private:
    using Value = std::variant<int32_t, float, std::string>;
    std::filesystem::path _file;
    bool _isSecret;
    std::map<std::string, Value, std::less<>> _values;
};

}  // namespace Engine
