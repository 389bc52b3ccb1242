/*
 * Loads a file's bytes into memory and lets JsonNode::TryParse judge them, passing on its message.
 */
#include "common/json/JsonFile.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "common/json/JsonNode.h"

namespace Common {

bool TryReadJsonFile(const std::string& path, JsonNode& node, std::string& problem) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    std::error_code code;
    // Copying an empty file fails as well.
    if (!file || (!(text << file.rdbuf()) && !std::filesystem::is_regular_file(path, code))) {
        problem = "can't be read";
        return false;
    }
    // An empty regular file gets this far with an empty text, so the parser's message tells of it.
    JsonError error;
    if (JsonNode::TryParse(text.view(), node, &error)) {
        return true;
    }
    problem = error.ToString();
    return false;
}

}  // namespace Common
