#include "services/game/Inventory.h"
#include "services/game/Progress.h"
#include "services/game/Roster.h"
#include "services/routes/ForPlayer.h"
#include "services/routes/Tables.h"
#include "services/web/Input.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

constexpr size_t LongestName = 32;
constexpr size_t MostSlots = 16;  // in what is sent; the rules allow fewer

std::string ReadName(const JsonNode& body) {
    const std::string name = ReadOptionalText(body, "name");
    if (!name.empty() && !IsPlainName(name, LongestName)) throw Refusal("A name has up to 32 characters");
    return name;
}

JsonNode TeachSkill(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string creature = ReadText(body, "ostrelKey");
    Inventory inventory(backend, user);
    const Inventory::Entry card = inventory.Get(ReadText(body, "skillId"), "Skills");
    const std::string learned = Roster(backend, user).Teach(creature, card.Key);
    inventory.Remove(card);
    Progress(backend, user).Count("skill_taught");
    JsonNode answer;
    JsonNode& data = answer.Add("data", JsonNode());
    data.Add("id", learned);
    data.Add("ostrel_key", creature);
    data.Add("skill_key", card.Key);
    return answer;
}

JsonNode SavePreset(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const bool isNew = request.Method == "POST";
    Roster::Preset preset{
        .Id = isNew ? std::string() : ReadText(body, "presetId"),
        .Name = ReadName(body),
        .Creature = ReadText(body, "ostrelKey"),
        .Skin = ReadOptionalText(body, "skinId"),
        .IsFavorite = ReadFlag(body, "isFavorite"),
        .Accessories = ReadTexts(body, "accessoriesIds", MostSlots),
        // The game has two ways to create a preset, with a name of its own for this list.
        .Skills = ReadTexts(body, body.Find("skillsIds") ? "skillsIds" : "skills", MostSlots),
    };
    const Roster roster(backend, user);
    JsonNode answer;
    answer.Add("preset", roster.Describe(Roster(backend, user).Save(std::move(preset))));
    return answer;
}

JsonNode SaveTeam(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    Roster roster(backend, user);
    const Roster::Team team = roster.Save({
        .Id = request.Method == "POST" ? std::string() : ReadText(body, "teamId"),
        .Name = ReadName(body),
        .Tamer = ReadOptionalText(body, "tamerId"),
        .Skill = ReadOptionalText(body, "skillId"),
        .Presets = ReadTexts(body, "presetsIds", MostSlots),
    });
    JsonNode answer;
    answer.Add("team", roster.Describe(team));
    return answer;
}

JsonNode DescribeTeams(const Backend& backend, const std::string& user) {
    const Roster roster(backend, user);
    JsonNode answer;
    JsonNode& teams = answer.Add("teams", JsonNode(JsonNode::Kind::Array));
    for (const Roster::Team& team : roster.Teams()) teams.Append(roster.Describe(team));
    return answer;
}

}  // namespace

std::vector<Route> TrainingRoutes(const Backend& backend) {
    const auto savePreset = [&backend](const std::string& user, const Request& request) {
        return SavePreset(backend, user, request);
    };
    const auto saveTeam = [&backend](const std::string& user, const Request& request) {
        return SaveTeam(backend, user, request);
    };
    return {
        ForPlayer(backend, "GET", "/api/training-center",
                  [&backend](const std::string& user, const Request&) { return Roster(backend, user).ToJson(); }),
        ForPlayer(
            backend, "POST", "/api/training-center/unlock/skill",
            [&backend](const std::string& user, const Request& request) { return TeachSkill(backend, user, request); }),
        ForPlayer(backend, "POST", "/api/training-center/preset", savePreset),
        ForPlayer(backend, "PUT", "/api/training-center/preset", savePreset),
        ForPlayer(backend, "GET", "/api/team",
                  [&backend](const std::string& user, const Request&) { return DescribeTeams(backend, user); }),
        ForPlayer(backend, "POST", "/api/team", saveTeam),
        ForPlayer(backend, "PUT", "/api/team", saveTeam),
    };
}

}  // namespace Ostrels::Online
