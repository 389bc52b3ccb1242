#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "common/json/JsonNode.h"

namespace Common {

/// The elements of the array with that key; none when it is missing or something else.
const std::vector<JsonNode>& ListOf(const JsonNode& object, std::string_view key);
/// The texts among them.
std::vector<std::string> TextsOf(const JsonNode& object, std::string_view key);

}  // namespace Common
