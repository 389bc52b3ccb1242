#include <chrono>

#include "common/RandomId.h"
#include "services/routes/Tables.h"
#include "services/store/Records.h"
#include "services/store/Schema.h"
#include "services/web/Secrets.h"
#include "services/web/Tokens.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

Reply OpenSession(Database& store, const Request& request) {
    const auto body = ReadObject(request);
    const std::string device = body ? body->GetText("device_id") : std::string();
    if (device.empty()) return ErrorReply(400, "device_id is missing");

    using namespace std::chrono;
    const int64_t now = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
    JsonNode session;
    session.Add("session_id", Common::RandomId());
    session.Add("iat", now);
    session.Add("exp", now + 24 * 3600);
    const std::string token = MakeToken(session);
    store.Run("INSERT INTO analytics_sessions VALUES (?, ?, ?, ?)",
              {Fingerprint(token), session.GetText("session_id"), device, now});
    KeepNewest(store, "analytics_sessions", 5000);

    JsonNode answer;
    answer.Add("jwt_token", token);
    answer.Add("message", "Session opened");
    return JsonReply(answer);
}

}  // namespace

std::vector<Route> AnalyticsRoutes(Database& store) {
    return {
        {"POST", "/analytics/session", [&store](const Request& request) { return OpenSession(store, request); }},
        {"POST", "/analytics/event",
         [&store](const Request& request) {
             const std::string token(request.BearerToken());
             if (store.Run("SELECT id FROM analytics_sessions WHERE token = ?", {Fingerprint(token)}).empty()) {
                 return ErrorReply(401, "There is no such session");
             }
             const auto event = ReadObject(request);
             if (!event || !TryStoreRecord(store, "analytics", event->ToText())) {
                 return ErrorReply(400, "An event is a JSON object of up to 64 kB");
             }
             return Reply{200, R"({"message":"ok"})"};
         }},
    };
}

}  // namespace Ostrels::Online
