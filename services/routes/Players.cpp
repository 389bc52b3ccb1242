/*
 * Answers the routes for a player's profile, settings, notifications and the leaderboard, and has
 * two for development that fill an account or send it an event. Profile and settings live in the
 * store's tables and are read anew for each request, with nothing kept here in between. The routes
 * for players get the id from ForPlayer, while the two for development take the account's name
 * from the address and turn it into an id themselves.
 */
#include "services/game/Players.h"

#include "services/game/Accounts.h"
#include "services/game/Inventory.h"
#include "services/game/SampleAccount.h"
#include "services/routes/ForPlayer.h"
#include "services/routes/Tables.h"
#include "services/web/Input.h"
#include "services/web/SocketChannel.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

// Of the settings that the game keeps for a player: how many there may be and how long each.
constexpr size_t MostSettings = 100, LongestSetting = 16 * 1024;

JsonNode DescribeProfile(const Backend& backend, const std::string& id) {
    const PlayerRecord player = ReadPlayer(backend, id);
    JsonNode answer;
    JsonNode& user = answer.Add("user", JsonNode());
    user.Add("id", player.Id);
    user.Add("created_at", DateText(player.Created));
    user.Add("nickname", player.Nickname);
    // Level, email and address are the same for every player; the rest comes from the record and
    // the content.
    user.Add("level", 1);
    user.Add("email", "");
    user.Add("address", "");
    user.Add("avatar_id", player.Avatar);
    user.Add("avatar_key", player.AvatarKey);
    user.Add("profile_id", player.Id);
    user.Add("score", player.Place.Rating);
    user.Add("rank", player.Place.Rank);
    user.Add("division", player.Place.Division);
    user.Add("division_points", player.Place.Points);
    user.Add("streak_wins", player.Place.StreakWins);
    user.Add("protection_left", player.Place.Protection);
    user.Add("placements_played", player.Place.Placements);
    // Worked out from the player's place and the content at each request, not stored as a flag.
    user.Add("is_on_placements", player.Place.IsOnPlacements(backend.Content));
    user.Add("placements_total", backend.Content.Placements);
    return answer;
}

// Changes the nickname, the avatar or both. An empty text counts as not sent, so neither can be
// cleared this way.
JsonNode ChangeProfile(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string nickname = ReadOptionalText(body, "nickname"), avatar = ReadOptionalText(body, "avatarId");
    if (nickname.empty() && avatar.empty()) throw Refusal("Send a nickname or an avatarId");
    if (!nickname.empty()) {
        if (!IsPlayerName(nickname)) throw Refusal("A nickname has 3 to 16 characters");
        backend.Store.Run("UPDATE users SET nickname = ? WHERE id = ?", {nickname, user});
    }
    if (!avatar.empty()) {
        // The avatar is looked up among the player's own Avatars, and what gets stored is the Id
        // of the entry found, not the text that was sent.
        backend.Store.Run("UPDATE users SET avatar = ? WHERE id = ?",
                          {Inventory(backend, user).Get(avatar, "Avatars").Id, user});
    }
    // Reads the record back, so the answer shows what the store now holds, including the part that
    // wasn't changed.
    return DescribeProfile(backend, user);
}

JsonNode DescribeSettings(const Backend& backend, const std::string& user) {
    JsonNode answer;
    // The second Add works on the node that the first one returned, so metadata lies inside
    // config. It is made an object from the start, so that a player without settings gets {}
    // there.
    JsonNode& settings = answer.Add("config", JsonNode()).Add("metadata", JsonNode(JsonNode::Kind::Object));
    // The order is that in which the keys were first saved: changing a setting updates its row and
    // keeps the rowid.
    for (const Row& row : backend.Store.Run("SELECT key, data FROM settings WHERE user = ? ORDER BY rowid", {user})) {
        JsonNode data;
        JsonNode::TryParse(TextOf(row[1]), data);
        settings.Add(TextOf(row[0]), std::move(data));
    }
    return answer;
}

// Saves one setting under its key and replaces the whole of its old data; nothing is merged.
JsonNode ChangeSetting(const Backend& backend, const std::string& user, const Request& request) {
    const JsonNode body = ReadBody(request);
    const std::string key = ReadText(body, "key");
    const JsonNode* data = body.Find("data");
    // The length is that of the JSON as text, in bytes: 16,384 are still accepted, 16,385 are not.
    if (!data || !data->IsObject() || data->ToText().size() > LongestSetting)
        throw Refusal("data is missing or too long");
    backend.Store.Run(
        "INSERT INTO settings VALUES (?, ?, ?) ON CONFLICT (user, key) DO UPDATE SET data = excluded.data",
        {user, key, data->ToText()});
    // Counted after the write, because only then is it clear whether the key was new. With 100
    // settings, changing one leaves 100 and passes, while a new key makes 101 and is refused.
    const auto count = backend.Store.Run("SELECT COUNT(*) FROM settings WHERE user = ?", {user});
    if (NumberOf(count[0][0]) > static_cast<int64_t>(MostSettings)) throw Refusal("There are too many settings");
    return Succeeded("Saved");
}

// Sends the connected player of that account what the services would: {"Event": "user_notification", "Argument": {}}.
Reply SendEvent(const Backend& backend, const Request& request) {
    const JsonNode body = ReadBody(request);
    // The address has the account's name, not the nickname, and the sockets know players by id, so
    // the id has to be looked up first.
    const auto user = backend.Store.Run("SELECT id FROM users WHERE name = ?", {request.Parts.at("name")});
    if (user.empty()) throw Refusal("There is no such account");
    const JsonNode* argument = body.Find("Argument");
    // Event must be there, but Argument may be missing; the event then goes out with a default
    // node.
    backend.Sockets.Emit(TextOf(user[0][0]), ReadText(body, "Event"), argument ? *argument : JsonNode());
    return {};
}

// Fills the account of that name, which is made if there is none: {"Kind": "rich" or "huge"}.
Reply FillSample(const Backend& backend, Accounts& accounts, const Request& request) {
    const std::string kind = ReadText(ReadBody(request), "Kind");
    if (kind != "rich" && kind != "huge") throw Refusal("Kind is \"rich\" or \"huge\"");
    // Checked before EnterUnasked, which makes the account if there is none, so that no account
    // gets a name that signing in would refuse.
    if (!accounts.IsPossible(request.Parts.at("name"))) throw Refusal("A name has 3 to 16 characters");
    FillAccount(backend, accounts.EnterUnasked(request.Parts.at("name")),
                kind == "huge" ? SampleKind::Huge : SampleKind::Rich);
    return {};
}

}  // namespace

// The handlers keep references to the backend and the accounts, so both must outlive the routes.
std::vector<Route> PlayerRoutes(const Backend& backend, Accounts& accounts) {
    return {
        ForPlayer(backend, "GET", "/api/user",
                  [&backend](const std::string& user, const Request&) { return DescribeProfile(backend, user); }),
        ForPlayer(backend, "PUT", "/api/user",
                  [&backend](const std::string& user, const Request& request) {
                      return ChangeProfile(backend, user, request);
                  }),
        ForPlayer(backend, "GET", "/api/user/config",
                  [&backend](const std::string& user, const Request&) { return DescribeSettings(backend, user); }),
        ForPlayer(backend, "PUT", "/api/user/config",
                  [&backend](const std::string& user, const Request& request) {
                      return ChangeSetting(backend, user, request);
                  }),
        // Notifications are pushed and not kept, so there is nothing to mark.
        ForPlayer(
            backend, "POST", "/api/notifications/read",
            [](const std::string&, const Request& request) {
                // Called only for its check of the body; the number itself is not used.
                ReadCount(ReadBody(request), "notificationId", INT32_MAX);
                return JsonNode(JsonNode::Kind::Object);
            },
            201),
        ForPlayer(backend, "GET", "/api/leaderboard",
                  [&backend](const std::string&, const Request&) { return DescribeLeaderboard(backend); }),
        {"POST", "/dev/accounts/{name}",
         [&backend, &accounts](const Request& request) { return FillSample(backend, accounts, request); }},
        {"POST", "/dev/events/{name}", [&backend](const Request& request) { return SendEvent(backend, request); }},
    };
}

}  // namespace Ostrels::Online
