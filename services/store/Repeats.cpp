#include "services/store/Repeats.h"

#include "services/web/Refusal.h"
#include "services/web/Secrets.h"

namespace Ostrels::Online {

namespace {

Reply Handle(const Route& route, const Request& request) {
    try {
        return route.Handle(request);
    } catch (const Refusal& refusal) {
        return ErrorReply(refusal.Status, refusal.what(), refusal.what());
    }
}

std::optional<Reply> FindAnswer(Database& store, const std::string& request) {
    const auto known = store.Run("SELECT status, body, type FROM answers WHERE request = ?", {Fingerprint(request)});
    if (known.empty()) return std::nullopt;
    const Row& row = known[0];
    return Reply{static_cast<int>(NumberOf(row[0])), Unseal(TextOf(row[1]), request).value_or(""), TextOf(row[2])};
}

// Empty for whoever is not signed in.
std::string UserOf(Database& store, const Request& request) {
    const std::string token(request.BearerToken());
    if (token.empty()) return {};
    const auto session = store.Run(
        "SELECT user FROM access_tokens JOIN sessions ON sessions.id = session WHERE token = ?", {Fingerprint(token)});
    return session.empty() ? std::string() : TextOf(session[0][0]);
}

void Remember(Database& store, const std::string& request, const std::string& user, const Reply& reply) {
    store.Run("INSERT INTO answers (request, status, body, type, user) VALUES (?, ?, ?, ?, ?)",
              {Fingerprint(request), int64_t{reply.Status}, Seal(reply.Body, request), reply.Type, user});
    // Games repeat only what they asked last. Those who are not signed in share one memory.
    constexpr int64_t most = 100;
    store.Run("DELETE FROM answers WHERE user = ?1 AND rowid <= "
              "(SELECT rowid FROM answers WHERE user = ?1 ORDER BY rowid DESC LIMIT 1 OFFSET ?2)",
              {user, most});
}

}  // namespace

Route HandleOnce(Database& store, Route route) {
    Route once = route;
    once.Handle = [&store, route = std::move(route)](const Request& request) {
        Database::Transaction change(store);
        const std::string key(request.Header("idempotency-key"));
        const bool isRemembered = !key.empty() && request.Method != "GET";
        // Only the same caller may have the answer again: the player, whose tokens change, or the same token.
        const std::string user = isRemembered ? UserOf(store, request) : "";
        const std::string caller = user.empty() ? std::string(request.BearerToken()) : user;
        const std::string name = request.Method + " " + request.Path + " " + key + " " + caller;
        if (isRemembered) {
            if (auto answer = FindAnswer(store, name)) return *std::move(answer);
        }
        Reply reply = Handle(route, request);
        // What failed was not done and may go better next time.
        if (reply.Status >= 300) return reply;
        if (isRemembered) Remember(store, name, user, reply);
        change.Commit();
        return reply;
    };
    return once;
}

}  // namespace Ostrels::Online
