#pragma once
#include <concepts>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/DateTime.h"
#include "common/json/JsonNode.h"
#include "simulation/data/ClassName.h"
#include "simulation/data/EnumWords.h"

namespace Ostrels {

enum class JSONFieldNotFound { None = 0, LogError = 1, LogWarning = 2 };

// Names a status of the game data.
struct StatusDataReference {
    std::string Id;
    std::string AssetId;  // the path of the status's asset

    StatusDataReference() = default;
    explicit StatusDataReference(std::string_view id) : Id(id), AssetId("status_" + Id) {}
    bool IsValid() const { return !Id.empty(); }
};

template <class T>
concept JSONDeserializable = std::default_initializable<T> && requires(T item, const Common::JsonNode& data) {
    item.Deserialize(data);
};

// Hears of every key that is read while it is in place on this thread, so that a check can tell keys of a wrong kind
// and keys that nobody reads.
class JSONReadObserver {
public:
    JSONReadObserver();
    virtual ~JSONReadObserver();
    JSONReadObserver(const JSONReadObserver&) = delete;

    virtual void OnRead(const Common::JsonNode& object, std::string_view key, const Common::JsonNode* value,
                        bool kindFits) = 0;

private:
    JSONReadObserver* _previous;
};

// Reads typed values out of an object of the game data. Every GetField tells whether the key was there; a missing key
// is reported as the caller asks and leaves the empty value, and so does a value of another kind, silently.
class JSONUtils {
public:
    using Node = Common::JsonNode;
    using NotFound = JSONFieldNotFound;

    static bool GetField(const Node& data, std::string& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, bool& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, int32_t& field, std::string_view key, NotFound policy);
    // Whole numbers are read in 32 bits; these four clamp them to what the field can hold.
    static bool GetField(const Node& data, uint16_t& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, uint8_t& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, int16_t& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, uint32_t& field, std::string_view key, NotFound policy);
    // For content that no battle rule reads.
    static bool GetField(const Node& data, float& field, std::string_view key, NotFound policy);
    // False also when the text is no date and time.
    static bool GetField(const Node& data, Common::DateTime& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, const Node*& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, std::vector<std::string>& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, std::vector<int32_t>& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, StatusDataReference& field, std::string_view key, NotFound policy);
    static bool GetField(const Node& data, AbilityTrigger& field, std::string_view key, NotFound policy);

    template <class T>
    requires requires(T value) { WordsOf(value); }
    static bool GetField(const Node& data, T& field, std::string_view key, NotFound policy) {
        int32_t value = 0;
        const bool found = GetWord(data, value, key, policy, WordsOf(T{}));
        field = static_cast<T>(value);
        return found;
    }

    // An error in the object's own reading reaches the caller.
    template <JSONDeserializable T>
    static bool GetField(const Node& data, std::unique_ptr<T>& field, std::string_view key, NotFound policy) {
        field = nullptr;
        const Node* value = Take(data, key, policy, ClassName<T>(), Kinds::Children);
        if (!value) return false;
        field = std::make_unique<T>();
        field->Deserialize(*value);
        return true;
    }

    template <JSONDeserializable T>
    static bool GetField(const Node& data, std::vector<T>& field, std::string_view key, NotFound policy) {
        const auto read = [](const Node& element) {
            T item;
            item.Deserialize(element);
            return item;
        };
        return ProcessList(data, field, key, read, policy);
    }

    // Every element of the list through the factory; one whose factory throws is reported and left out. An empty key
    // names the given value itself.
    template <class T, class Factory>
    static bool ProcessList(const Node& data, std::vector<T>& list, std::string_view key, Factory&& factory,
                            NotFound policy) {
        list.clear();
        const Node* value = &data;
        if (!key.empty()) value = Take(data, key, policy, "List<" + std::string(ClassName<T>()) + ">", Kinds::Children);
        if (!value || !value->HasChildList()) return false;
        list.reserve(value->Count());
        for (const Node& element : value->Children()) {
            try {
                list.push_back(factory(element));
            } catch (const std::exception& error) {
                ReportListError(key, data, error.what());
            }
        }
        return true;
    }

    // The report about a missing key.
    static void NotFoundBhv(NotFound policy, const Node& data, std::string_view typeText, std::string_view key);
    static void ParseError(std::string_view typeText, std::string_view key, std::string_view value);

private:
    enum class Kinds { String, Number, Integer, Bool, Children, Any };
    // The value behind the key; null, and reported, when there is none.
    static const Node* Take(const Node& data, std::string_view key, NotFound policy, std::string_view typeText,
                            Kinds expected);
    static bool GetNumber(const Node& data, int32_t& value, std::string_view key, NotFound policy,
                          std::string_view typeText);
    template <class Number>
    static bool GetClamped(const Node& data, Number& field, std::string_view key, NotFound policy,
                           std::string_view typeText);
    // The elements that are of the right kind; the others are reported.
    template <class T, class Value>
    static bool GetPlainList(const Node& data, std::vector<T>& field, std::string_view key, NotFound policy,
                             std::string_view typeText, bool (Node::*fits)() const, Value (Node::*read)() const);
    static bool GetWord(const Node& data, int32_t& value, std::string_view key, NotFound policy,
                        const EnumWords& words);
    static void ReportListError(std::string_view key, const Node& data, std::string_view message);
};

}  // namespace Ostrels
