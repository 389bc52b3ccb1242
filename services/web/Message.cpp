#include "services/web/Message.h"

namespace Ostrels::Online {

std::string_view Request::BearerToken() const {
    constexpr std::string_view scheme = "Bearer ";
    const std::string_view value = Header("authorization");
    return value.starts_with(scheme) ? value.substr(scheme.size()) : std::string_view{};
}

Reply JsonReply(const Common::JsonNode& body, int status) {
    return {status, body.ToText()};
}

Reply ErrorReply(int status, std::string_view message, std::string_view code) {
    Common::JsonNode body;
    body.Add("message", message);
    body.Add("cause", message);
    body.Add("code", code);
    return JsonReply(body, status);
}

std::optional<Common::JsonNode> ReadObject(const Request& request) {
    Common::JsonNode node;
    if (!Common::JsonNode::TryParse(request.Body, node) || !node.IsObject()) return std::nullopt;
    return node;
}

}  // namespace Ostrels::Online
