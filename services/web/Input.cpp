#include "services/web/Input.h"

#include <algorithm>

#include "common/PlayerName.h"
#include "services/web/Refusal.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

[[noreturn]] void RefuseKey(std::string_view key) {
    throw Refusal(std::string(key) + " is missing or of a wrong kind");
}

}  // namespace

JsonNode ReadBody(const Request& request) {
    auto body = ReadObject(request);
    if (!body) throw Refusal("The request needs a JSON object");
    return *std::move(body);
}

std::string ReadText(const JsonNode& body, std::string_view key, size_t longest) {
    std::string text = ReadOptionalText(body, key, longest);
    if (text.empty()) RefuseKey(key);
    return text;
}

std::string ReadOptionalText(const JsonNode& body, std::string_view key, size_t longest) {
    const JsonNode* value = body.Find(key);
    if (!value || value->IsNull()) return {};
    if (!value->IsString() || value->Text().size() > longest) RefuseKey(key);
    return value->Text();
}

int64_t ReadCount(const JsonNode& body, std::string_view key, int64_t most) {
    const JsonNode* value = body.Find(key);
    if (!value || !value->IsNumber() || value->Long() < 1 || value->Long() > most) RefuseKey(key);
    return value->Long();
}

bool ReadFlag(const JsonNode& body, std::string_view key) {
    const JsonNode* value = body.Find(key);
    if (value && !value->IsBool()) RefuseKey(key);
    return value && value->Bool();
}

std::vector<std::string> ReadTexts(const JsonNode& body, std::string_view key, size_t most) {
    const JsonNode* list = body.Find(key);
    if (!list || !list->IsArray() || list->Count() > most) RefuseKey(key);
    std::vector<std::string> texts;
    for (const JsonNode& text : list->Children()) {
        if ((!text.IsString() && !text.IsNull()) || text.Text().size() > LongestId) RefuseKey(key);
        texts.push_back(text.Text());
    }
    return texts;
}

bool IsPlainName(const std::string& text, size_t longest, size_t shortest) {
    // What is no valid UTF-8 would not survive on its way back.
    JsonNode node;
    if (!JsonNode::TryParse(JsonNode(text).ToText(), node) || node.Text() != text) return false;
    const auto isControl = [](unsigned char c) { return c < ' ' || c == 127; };
    const auto startsCharacter = [](unsigned char c) { return (c & 0xC0) != 0x80; };
    const auto length = static_cast<size_t>(std::ranges::count_if(text, startsCharacter));
    return std::ranges::none_of(text, isControl) && text.find_first_not_of(' ') != std::string::npos &&
           shortest <= length && length <= longest;
}

bool IsPlayerName(const std::string& text) {
    return IsPlainName(text, Common::LongestPlayerName, Common::ShortestPlayerName);
}

}  // namespace Ostrels::Online
