#pragma once
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Ostrels::Online {

using Value = std::variant<std::monostate, int64_t, double, std::string>;
using Row = std::vector<Value>;

// Empty and 0 for a value of any other kind.
std::string TextOf(const Value& value);
int64_t NumberOf(const Value& value);

// One SQLite database, which belongs to one process at a time. May be used from several threads. Every failure throws
// std::runtime_error.
class Database {
public:
    // An empty file name keeps everything in memory.
    explicit Database(const std::string& file);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Runs one statement whose "?" take the values in order, and gives its rows. Statements are kept prepared: put what
    // varies into the values.
    std::vector<Row> Run(const std::string& sql, const std::vector<Value>& values = {});

    // Takes everything back that was done since, unless Commit was called. Other threads wait until it is over. One
    // inside another belongs to the outer one.
    class Transaction {
    public:
        explicit Transaction(Database& store);
        ~Transaction();
        Transaction(const Transaction&) = delete;
        void Commit();

    private:
        Database& _store;
        std::unique_lock<std::recursive_mutex> _lock;
        const bool _isOuter;
        bool _isOpen = true;
    };

private:
    // Held from Take on; the system lets go of it however the process ends.
    class FileLock {
    public:
        FileLock() = default;
        ~FileLock();
        FileLock(const FileLock&) = delete;
        void Take(const std::string& file);

    private:
        int _handle = -1;
    };

    sqlite3_stmt* Prepare(const std::string& sql);

    FileLock _fileLock;
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> _connection;
    std::recursive_mutex _mutex;
    std::unordered_map<std::string, sqlite3_stmt*> _statements;
    bool _inTransaction = false;
};

}  // namespace Ostrels::Online
