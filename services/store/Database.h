#pragma once
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

namespace Ostrels::Online {

using Value = std::variant<std::monostate, int64_t, double, std::string>;
using Row = std::vector<Value>;

// One SQLite database. May be used from several threads. Every failure throws std::runtime_error.
class Database {
public:
    // An empty file name keeps everything in memory.
    explicit Database(const std::string& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Runs one statement whose "?" take the values in order, and gives its rows.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

private:
    sqlite3* _connection = nullptr;
};

}  // namespace Ostrels::Online
