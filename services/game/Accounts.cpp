#include "services/game/Accounts.h"

#include "common/RandomId.h"
#include "services/game/Inventory.h"
#include "services/game/Roster.h"
#include "services/web/Refusal.h"
#include "services/web/Secrets.h"

namespace Ostrels::Online {

namespace {

constexpr int64_t AccessSeconds = 3600;
constexpr int64_t RefreshSeconds = 30 * Backend::DaySeconds;
// How long a login that has been answered can be asked for again.
constexpr int64_t RepeatSeconds = 30;

}  // namespace

void CreateAccounts(Database& store) {
    store.Run(
        "CREATE TABLE IF NOT EXISTS users (id TEXT PRIMARY KEY, name TEXT UNIQUE COLLATE NOCASE, password TEXT, "
        "created INTEGER, nickname TEXT, avatar TEXT DEFAULT '', rating INTEGER, rank TEXT DEFAULT '', "
        "division INTEGER DEFAULT 0, points INTEGER DEFAULT 0, streak INTEGER DEFAULT 0, protection INTEGER DEFAULT 0, "
        "placements INTEGER DEFAULT 0, standing INTEGER DEFAULT 0)");
    store.Run("CREATE INDEX IF NOT EXISTS users_by_standing ON users (standing)");
    store.Run(
        "CREATE TABLE IF NOT EXISTS sessions (id INTEGER PRIMARY KEY, user TEXT, access TEXT, access_end INTEGER, "
        "refresh TEXT, refresh_end INTEGER, last_access TEXT DEFAULT '', last_refresh TEXT DEFAULT '')");
    store.Run("CREATE UNIQUE INDEX IF NOT EXISTS sessions_by_access ON sessions (access)");
    store.Run("CREATE UNIQUE INDEX IF NOT EXISTS sessions_by_refresh ON sessions (refresh)");
    store.Run("CREATE INDEX IF NOT EXISTS sessions_by_last_refresh ON sessions (last_refresh)");
}

std::string Accounts::Enter(const std::string& name, const std::string& password) {
    const auto known = _backend.Store.Run("SELECT id, password FROM users WHERE name = ?", {name});
    if (known.empty()) return Create(name, HashPassword(password));
    if (!IsPassword(password, TextOf(known[0][1]))) throw Refusal("The password is wrong", 401);
    return TextOf(known[0][0]);
}

std::string Accounts::EnterUnasked(const std::string& name) {
    const auto known = _backend.Store.Run("SELECT id FROM users WHERE name = ?", {name});
    return known.empty() ? Create(name, "") : TextOf(known[0][0]);
}

std::string Accounts::Create(const std::string& name, const std::string& password) {
    Database::Transaction creation(_backend.Store);
    const std::string user = Common::RandomId();
    _backend.Store.Run("INSERT INTO users (id, name, password, created, nickname, rating) VALUES (?, ?, ?, ?, ?, ?)",
                       {user, name, password, _backend.Now(), name, _backend.Content.StartRating});
    GiveStart(user);
    creation.Commit();
    return user;
}

void Accounts::GiveStart(const std::string& user) {
    const GameContent& content = _backend.Content;
    Inventory inventory(_backend, user);
    Roster roster(_backend, user);
    const auto findEntry = [&](const std::string& key, const char* condition) {
        const auto rows = _backend.Store.Run(
            std::string("SELECT id FROM items WHERE user = ? AND key = ? ") + condition + " LIMIT 1", {user, key});
        return rows.empty() ? std::string() : TextOf(rows[0][0]);
    };
    for (const auto& amount : content.StartItems) inventory.Give(amount);
    _backend.Store.Run("UPDATE users SET avatar = ? WHERE id = ?", {findEntry(content.StartAvatar, ""), user});

    for (const auto& creature : content.StartCreatures) {
        roster.AddCreature(creature.Id, creature.Skills, creature.Name);
        Roster::Preset preset = roster.Presets().back();
        for (const std::string& accessory : creature.Accessories) {
            inventory.Give({accessory, 1});
            preset.Accessories.push_back(findEntry(accessory, "AND preset = ''"));
        }
        roster.Save(std::move(preset));
    }
    const auto presets = roster.Presets();
    for (const auto& team : content.StartTeams) {
        Roster::Team made{.Name = team.Name, .Tamer = findEntry(team.Tamer, ""), .Skill = findEntry(team.Skill, "")};
        for (const std::string& creature : team.Creatures) {
            for (const auto& preset : presets)
                if (preset.Creature == creature) made.Presets.push_back(preset.Id);
        }
        roster.Save(std::move(made));
    }
}

Tokens Accounts::OpenSession(const std::string& user) {
    const int64_t now = _backend.Now();
    Tokens tokens{MakeSecret(), MakeSecret(), AccessSeconds};
    _backend.Store.Run("DELETE FROM sessions WHERE refresh_end < ?", {now});
    _backend.Store.Run(
        "INSERT INTO sessions (user, access, access_end, refresh, refresh_end) VALUES (?, ?, ?, ?, ?)",
        {user, Fingerprint(tokens.Access), now + AccessSeconds, Fingerprint(tokens.Refresh), now + RefreshSeconds});
    return tokens;
}

std::optional<Tokens> Accounts::Renew(const std::string& access, const std::string& refresh) {
    const int64_t now = _backend.Now();
    const std::string oldAccess = Fingerprint(access), oldRefresh = Fingerprint(refresh);
    const auto sessions = _backend.Store.Run(
        "SELECT id FROM sessions WHERE refresh_end >= ? AND (refresh = ? AND access = ? OR last_refresh = ? AND "
        "last_access = ?)",
        {now, oldRefresh, oldAccess, oldRefresh, oldAccess});
    if (sessions.empty()) return std::nullopt;
    Tokens tokens{MakeSecret(), MakeSecret(), AccessSeconds};
    _backend.Store.Run(
        "UPDATE sessions SET access = ?, access_end = ?, refresh = ?, refresh_end = ?, last_access = ?, last_refresh = "
        "? "
        "WHERE id = ?",
        {Fingerprint(tokens.Access), now + AccessSeconds, Fingerprint(tokens.Refresh), now + RefreshSeconds, oldAccess,
         oldRefresh, sessions[0][0]});
    return tokens;
}

std::string Accounts::FindUser(const std::string& access) const {
    if (access.empty()) return {};
    const std::string fingerprint = Fingerprint(access);
    const auto sessions = _backend.Store.Run(
        "SELECT user, last_refresh FROM sessions WHERE access = ? AND access_end > ?", {fingerprint, _backend.Now()});
    if (sessions.empty()) return {};
    // Whoever uses the new tokens has got them, so the old ones are done with.
    if (!TextOf(sessions[0][1]).empty()) {
        _backend.Store.Run("UPDATE sessions SET last_access = '', last_refresh = '' WHERE access = ?", {fingerprint});
    }
    return TextOf(sessions[0][0]);
}

// --- Logins ---

std::string Logins::Begin() {
    std::erase_if(_logins, [&](const auto& login) { return login.second.Expires < _backend.Now(); });
    const std::string token = MakeSecret();
    _logins[token] = {_backend.Now() + LifeSeconds, {}};
    return token;
}

Logins::Login* Logins::Find(const std::string& token) {
    const auto found = _logins.find(token);
    return found == _logins.end() || found->second.Expires < _backend.Now() ? nullptr : &found->second;
}

bool Logins::IsOpen(const std::string& token) {
    return Find(token) != nullptr;
}

void Logins::Complete(const std::string& token, const std::string& user) {
    if (Login* login = Find(token)) login->User = user;
}

std::optional<Tokens> Logins::Retrieve(const std::string& token, bool& isOpen) {
    Login* login = Find(token);
    isOpen = login != nullptr;
    if (!login || login->User.empty()) return std::nullopt;
    login->Expires = std::min(login->Expires, _backend.Now() + RepeatSeconds);
    return _accounts.OpenSession(login->User);
}

}  // namespace Ostrels::Online
