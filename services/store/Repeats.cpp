#include "services/store/Repeats.h"

namespace Ostrels::Online {

Route HandleOnce(Database& store, Route route) {
    store.Run(
        "CREATE TABLE IF NOT EXISTS answered ("
        "request TEXT PRIMARY KEY, received TEXT DEFAULT CURRENT_TIMESTAMP, status INTEGER, body TEXT, type TEXT)");
    // Only when the server starts: while it runs, looking for old ones would cost more than keeping them.
    store.Run("DELETE FROM answered WHERE received < datetime('now', '-1 hour')");
    route.Handle = [&store, handle = std::move(route.Handle)](const Request& request) {
        const std::string key(request.Header("idempotency-key"));
        if (key.empty()) return handle(request);
        // Only the same caller may have the answer again.
        const std::string name =
            request.Method + " " + request.Path + " " + key + " " + std::string(request.BearerToken());
        const auto known = store.Run("SELECT status, body, type FROM answered WHERE request = ?", {name});
        if (!known.empty()) {
            const Row& row = known[0];
            return Reply{static_cast<int>(std::get<int64_t>(row[0])), std::get<std::string>(row[1]),
                         std::get<std::string>(row[2])};
        }
        const Reply reply = handle(request);
        // What failed was not done and may go better next time.
        if (reply.Status < 300) {
            store.Run("INSERT INTO answered (request, status, body, type) VALUES (?, ?, ?, ?)",
                      {name, int64_t{reply.Status}, reply.Body, reply.Type});
        }
        return reply;
    };
    return route;
}

}  // namespace Ostrels::Online
