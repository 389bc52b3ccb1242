#include "services/store/Schema.h"

#include <stdexcept>

namespace Ostrels::Online {

namespace {

using Step = std::vector<const char*>;

// Players' files have gone through every step that was ever released: never change one, add the next.
const std::vector<Step> Steps = {
    // 1. Files from before the steps were numbered have these tables already.
    {
        "CREATE TABLE IF NOT EXISTS records (id INTEGER PRIMARY KEY, kind TEXT NOT NULL, "
        "received TEXT DEFAULT CURRENT_TIMESTAMP, body TEXT NOT NULL)",
        "CREATE TABLE IF NOT EXISTS answers (request TEXT PRIMARY KEY, received TEXT DEFAULT CURRENT_TIMESTAMP, "
        "status INTEGER, body TEXT, type TEXT)",
        "CREATE TABLE IF NOT EXISTS layers (name TEXT PRIMARY KEY, layer TEXT NOT NULL)",
        "CREATE TABLE IF NOT EXISTS analytics_sessions (token TEXT PRIMARY KEY, id TEXT NOT NULL, "
        "device TEXT NOT NULL)",

        "CREATE TABLE IF NOT EXISTS users (id TEXT PRIMARY KEY, name TEXT UNIQUE COLLATE NOCASE, password TEXT, "
        "created INTEGER, nickname TEXT, avatar TEXT DEFAULT '', rating INTEGER, rank TEXT DEFAULT '', "
        "division INTEGER DEFAULT 0, points INTEGER DEFAULT 0, streak INTEGER DEFAULT 0, "
        "protection INTEGER DEFAULT 0, placements INTEGER DEFAULT 0, standing INTEGER DEFAULT 0)",
        "CREATE INDEX IF NOT EXISTS users_by_standing ON users (standing)",
        "CREATE TABLE IF NOT EXISTS sessions (id INTEGER PRIMARY KEY, user TEXT, access TEXT, access_end INTEGER, "
        "refresh TEXT, refresh_end INTEGER, last_access TEXT DEFAULT '', last_refresh TEXT DEFAULT '')",
        "CREATE UNIQUE INDEX IF NOT EXISTS sessions_by_access ON sessions (access)",
        "CREATE UNIQUE INDEX IF NOT EXISTS sessions_by_refresh ON sessions (refresh)",
        "CREATE INDEX IF NOT EXISTS sessions_by_last_refresh ON sessions (last_refresh)",
        "CREATE TABLE IF NOT EXISTS settings (user TEXT, key TEXT, data TEXT, PRIMARY KEY (user, key))",

        "CREATE TABLE IF NOT EXISTS items (id TEXT PRIMARY KEY, user TEXT NOT NULL, key TEXT NOT NULL, "
        "quantity INTEGER NOT NULL CHECK (quantity >= 0), preset TEXT DEFAULT '', racebound TEXT DEFAULT '')",
        "CREATE INDEX IF NOT EXISTS items_of_user ON items (user, key)",
        "CREATE TABLE IF NOT EXISTS creatures (user TEXT, creature TEXT, PRIMARY KEY (user, creature))",
        "CREATE TABLE IF NOT EXISTS learned (id TEXT PRIMARY KEY, user TEXT, creature TEXT, skill TEXT, "
        "UNIQUE (user, creature, skill))",
        "CREATE TABLE IF NOT EXISTS presets (id TEXT PRIMARY KEY, user TEXT, name TEXT, creature TEXT, skin TEXT, "
        "favorite INTEGER, accessories TEXT, skills TEXT, place INTEGER)",
        "CREATE INDEX IF NOT EXISTS presets_of_user ON presets (user)",
        "CREATE TABLE IF NOT EXISTS teams (id TEXT PRIMARY KEY, user TEXT, name TEXT, tamer TEXT, skill TEXT, "
        "presets TEXT, place INTEGER)",
        "CREATE INDEX IF NOT EXISTS teams_of_user ON teams (user)",

        "CREATE TABLE IF NOT EXISTS purchases (user TEXT, offer TEXT, day INTEGER, today INTEGER, week INTEGER, "
        "this_week INTEGER, ever INTEGER, PRIMARY KEY (user, offer))",
        "CREATE TABLE IF NOT EXISTS draws (user TEXT, gacha TEXT, day INTEGER, draws INTEGER, "
        "PRIMARY KEY (user, gacha))",
        "CREATE TABLE IF NOT EXISTS tracks (user TEXT, track TEXT, draws INTEGER, claimed INTEGER, "
        "PRIMARY KEY (user, track))",
        "CREATE TABLE IF NOT EXISTS missions (id TEXT PRIMARY KEY, user TEXT, day INTEGER, mission TEXT, "
        "count INTEGER DEFAULT 0, claimed INTEGER DEFAULT 0, UNIQUE (user, day, mission))",
        "CREATE TABLE IF NOT EXISTS daily_rewards (user TEXT, day INTEGER, PRIMARY KEY (user, day))",
        "CREATE TABLE IF NOT EXISTS passes (user TEXT, pass TEXT, exp INTEGER DEFAULT 0, premium INTEGER DEFAULT 0, "
        "PRIMARY KEY (user, pass))",
        "CREATE TABLE IF NOT EXISTS pass_claims (user TEXT, pass TEXT, reward INTEGER, "
        "PRIMARY KEY (user, pass, reward))",
        "CREATE TABLE IF NOT EXISTS matches (room TEXT, user TEXT, began INTEGER, name TEXT, running INTEGER, "
        "descriptor TEXT, rewards TEXT DEFAULT '', PRIMARY KEY (room, user))",
        "CREATE INDEX IF NOT EXISTS running_matches ON matches (user) WHERE running",
    },
    // 2. A renewed session keeps its earlier access tokens until they end; what is trimmed is found by its age.
    {
        "CREATE TABLE access_tokens (token TEXT PRIMARY KEY, session INTEGER, ends INTEGER)",
        "INSERT INTO access_tokens SELECT access, id, access_end FROM sessions",
        "CREATE INDEX access_tokens_by_end ON access_tokens (ends)",
        "ALTER TABLE analytics_sessions ADD COLUMN opened INTEGER DEFAULT 0",
        "UPDATE analytics_sessions SET opened = strftime('%s', 'now')",
        "CREATE INDEX records_by_age ON records (received)",
        "CREATE INDEX answers_by_age ON answers (received)",
        "CREATE INDEX matches_by_age ON matches (began)",
    },
    // 3. The ranked season to which a player's place belongs; 0: none yet.
    {"ALTER TABLE users ADD COLUMN season INTEGER DEFAULT 0"},
    // 4. More of what is trimmed is found by its age.
    {
        "CREATE INDEX sessions_by_end ON sessions (refresh_end)",
        "CREATE INDEX analytics_sessions_by_age ON analytics_sessions (opened)",
        "CREATE INDEX missions_by_day ON missions (day)",
        "CREATE INDEX daily_rewards_by_day ON daily_rewards (day)",
    },
    // 5. What the end of a season brought, until the player has been told.
    {"CREATE TABLE season_gifts (id INTEGER PRIMARY KEY, user TEXT, gift TEXT)"},
    // 6. Whose answers they are: only so many are kept for each player.
    {"ALTER TABLE answers ADD COLUMN user TEXT", "CREATE INDEX answers_of_user ON answers (user)"},
};

constexpr int64_t DaySeconds = 24 * 3600;

}  // namespace

void PrepareSchema(Database& store) {
    Database::Transaction change(store);
    const int64_t version = NumberOf(store.Run("PRAGMA user_version")[0][0]);
    if (version > static_cast<int64_t>(Steps.size())) {
        throw std::runtime_error("The database was made by a later version of the services (" +
                                 std::to_string(version) + ")");
    }
    for (size_t step = version; step < Steps.size(); ++step)
        for (const char* statement : Steps[step]) store.Run(statement);
    store.Run("PRAGMA user_version = " + std::to_string(Steps.size()));
    change.Commit();
}

bool TrimStore(Database& store, int64_t now) {
    const struct {
        const char *Table, *IsOld;
        std::vector<Value> Limit;
    } kinds[] = {
        {"answers", "received < datetime('now', '-1 hour')", {}},
        {"records", "received < datetime('now', '-14 days')", {}},
        {"analytics_sessions", "opened < strftime('%s', 'now') - 86400", {}},
        {"access_tokens", "ends < ?", {now}},
        {"sessions", "refresh_end < ?", {now}},
        {"matches", "began < ? AND NOT running", {now - 7 * DaySeconds}},
        {"missions", "day < ?", {now / DaySeconds - 7}},
        {"daily_rewards", "day < ?", {now / DaySeconds - 7}},
    };
    for (const auto& kind : kinds) {
        const std::string old = std::string("SELECT rowid FROM ") + kind.Table + " WHERE " + kind.IsOld + " LIMIT 100";
        const std::string trim = std::string("DELETE FROM ") + kind.Table + " WHERE rowid IN (" + old + ")";
        if (!store.Run(trim + " RETURNING 1", kind.Limit).empty()) return true;
    }
    return false;
}

void KeepNewest(Database& store, const std::string& table, int64_t count) {
    store.Run("DELETE FROM " + table + " WHERE rowid <= (SELECT MAX(rowid) FROM " + table + ") - ?", {count});
}

}  // namespace Ostrels::Online
