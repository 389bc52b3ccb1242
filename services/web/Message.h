#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "common/json/JsonNode.h"

namespace Ostrels::Online {

// One HTTP request as a route's handler sees it.
struct Request {
    std::string Method;
    std::string Path;                            // without the query, still percent-encoded
    std::map<std::string, std::string> Parts;    // what the route's "{name}" segments matched, decoded
    std::map<std::string, std::string> Query;    // decoded
    std::map<std::string, std::string> Headers;  // names in lower case
    std::string Body;
    std::string ServerUrl;      // "http://host:port" as the caller reached this server
    std::string CallerAddress;  // without the port
    bool IsFromThisMachine = false;

    // Empty when the request has no such header. `name` is in lower case.
    std::string_view Header(const std::string& name) const {
        const auto found = Headers.find(name);
        return found == Headers.end() ? std::string_view{} : found->second;
    }
    // The token of "Authorization: Bearer TOKEN", else empty.
    std::string_view BearerToken() const;
};

struct Reply {
    int Status = 200;
    std::string Body;
    std::string Type = "application/json; charset=utf-8";
    std::string Location;  // where a redirection leads
};

Reply JsonReply(const Common::JsonNode& body, int status = 200);
// The body {"message", "cause", "code"} that the game's clients understand.
Reply ErrorReply(int status, std::string_view message, std::string_view code = {});
// The body as a JSON object; none when it is anything else.
std::optional<Common::JsonNode> ReadObject(const Request& request);

}  // namespace Ostrels::Online
