/*
 * Reads arrays by key without failing; TextsOf filters what ListOf finds.
 */
#include "common/json/JsonLists.h"

namespace Common {

const std::vector<JsonNode>& ListOf(const JsonNode& object, std::string_view key) {
    // Static, so that the returned reference outlives the call.
    static const std::vector<JsonNode> none;
    const JsonNode* list = object.Find(key);
    return list && list->IsArray() ? list->Children() : none;
}

std::vector<std::string> TextsOf(const JsonNode& object, std::string_view key) {
    std::vector<std::string> texts;
    for (const JsonNode& element : ListOf(object, key)) {
        if (element.IsString()) texts.push_back(element.Text());
    }
    return texts;
}

}  // namespace Common
