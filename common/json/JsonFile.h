#pragma once
#include <string>

namespace Common {

class JsonNode;

/// Reads a whole file. On failure `problem` tells why, without the path: "can't be read", "line 3, column 7: reason".
bool TryReadJsonFile(const std::string& path, JsonNode& node, std::string& problem);

}  // namespace Common
