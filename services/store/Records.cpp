#include "services/store/Records.h"

#include "services/store/Schema.h"

namespace Ostrels::Online {

bool TryStoreRecord(Database& store, const std::string& kind, const std::string& body) {
    constexpr size_t largest = 64 * 1024;
    if (body.size() > largest) return false;
    store.Run("INSERT INTO records (kind, body) VALUES (?, ?)", {kind, body});
    KeepNewest(store, "records", 5000);
    return true;
}

Common::JsonNode ReadRecords(Database& store, const std::string& kind) {
    Common::JsonNode bodies(Common::JsonNode::Kind::Array);
    for (const Row& row : store.Run("SELECT body FROM records WHERE kind = ? ORDER BY id", {kind})) {
        Common::JsonNode body;
        Common::JsonNode::TryParse(std::get<std::string>(row[0]), body);
        bodies.Append(std::move(body));
    }
    return bodies;
}

}  // namespace Ostrels::Online
