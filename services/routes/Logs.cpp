#include "services/routes/Tables.h"
#include "services/store/Records.h"

namespace Ostrels::Online {

std::vector<Route> LogRoutes(Database& store) {
    const auto keep = [&store](const Request& request) {
        const auto message = ReadObject(request);
        if (!message || !TryStoreRecord(store, "log", message->ToText())) {
            return ErrorReply(400, "A log message is a JSON object of up to 64 kB");
        }
        return Reply{200, R"({"response":"ok"})"};
    };
    return {
        // One service takes its token in the address, the other one in a header.
        {"POST", "/logs/inputs/{token}/tag/{tags}/", keep},
        {"POST", "/logs/keyed",
         [keep](const Request& request) {
             return request.Header("api-key").empty() ? ErrorReply(403, "The Api-Key is missing") : keep(request);
         }},
    };
}

}  // namespace Ostrels::Online
