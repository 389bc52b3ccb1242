#include <fstream>
#include <stdexcept>

#include "services/routes/Tables.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

// Heavier than any layer of the file, so that a switch always wins.
constexpr int SwitchWeight = 1000;

JsonNode ReadLayers(const std::filesystem::path& file, const std::string& serverUrl,
                    const std::string& gameDataVersion) {
    std::ifstream stream(file);
    if (!stream) throw std::runtime_error("Cannot read " + file.string());
    const std::string text((std::istreambuf_iterator<char>(stream)), {});
    std::string host = serverUrl.substr(serverUrl.find("//") + 2);
    if (const size_t port = host.rfind(':'); port != std::string::npos && !host.ends_with(']')) host.resize(port);
    std::erase_if(host, [](char letter) { return letter == '[' || letter == ']'; });  // of a version 6 address
    JsonNode document;
    Common::JsonError error;
    if (!JsonNode::TryParse(FillIn(text, {{"$SERVER", serverUrl}, {"$HOST", host}, {"$GAMEDATA", gameDataVersion}}),
                            document, &error))
        throw std::runtime_error(file.string() + ": " + error.ToString());
    return document;
}

}  // namespace

void StoreLayer(Database& store, const std::string& name, JsonNode layer) {
    layer.Set("Name", name);
    store.Run("INSERT OR REPLACE INTO layers VALUES (?, ?)", {name, layer.ToText()});
}

std::optional<JsonNode> FindLayer(Database& store, const std::string& name) {
    const std::vector<Row> rows = store.Run("SELECT layer FROM layers WHERE name = ?", {name});
    JsonNode layer;
    if (rows.empty() || !JsonNode::TryParse(TextOf(rows[0][0]), layer)) return {};
    return layer;
}

std::vector<Route> ConfigRoutes(Database& store, std::filesystem::path file, std::string gameDataVersion) {
    return {
        {"GET", "/config",
         [&store, file, gameDataVersion](const Request& request) {
             JsonNode document = ReadLayers(file, request.ServerUrl, gameDataVersion);
             JsonNode* layers = document.Find("Configs");
             if (!layers) throw std::runtime_error(file.string() + " has no \"Configs\"");
             for (const Row& row : store.Run("SELECT layer FROM layers ORDER BY name")) {
                 JsonNode layer;
                 JsonNode::TryParse(std::get<std::string>(row[0]), layer);
                 layers->Append(std::move(layer));
             }
             return JsonReply(document);
         }},
        {"PUT", "/dev/layers/{name}",
         [&store](const Request& request) {
             auto layer = ReadObject(request);
             if (!layer) return ErrorReply(400, "A layer is a JSON object");
             StoreLayer(store, request.Parts.at("name"), std::move(*layer));
             return Reply{};
         }},
        {"DELETE", "/dev/layers/{name}",
         [&store](const Request& request) {
             store.Run("DELETE FROM layers WHERE name = ?", {request.Parts.at("name")});
             return Reply{};
         }},
        // Takes {"Enabled": true, "Timestamp": "Unix seconds of the expected end"}.
        {"PUT", "/dev/maintenance",
         [&store](const Request& request) {
             const auto maintenance = ReadObject(request);
             if (!maintenance) return ErrorReply(400, "Send {\"Enabled\": true} or {\"Enabled\": false}");
             JsonNode layer;
             layer.Add("Tags", JsonNode(JsonNode::Kind::Array)).Append("Default");
             layer.Add("Weight", SwitchWeight);
             layer.Add("Maintenance", *maintenance);
             StoreLayer(store, "maintenance", std::move(layer));
             return Reply{};
         }},
    };
}

}  // namespace Ostrels::Online
