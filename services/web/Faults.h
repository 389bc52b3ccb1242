#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>

namespace Ostrels::Online {

// How one route misbehaves, so that the game's behaviour on a bad network can be tried.
struct Fault {
    enum class Cut { None, BeforeAnswer, InsideBody };

    int DelayMs = 0;             // waits so long before it does its work
    int LateMs = 0;              // keeps the finished answer for so long
    int Status = 0;              // answers with this status instead of doing its work
    Cut Connection = Cut::None;  // closes the connection instead of answering, or half-way through the body
    bool BrokenBody = false;     // answers 200 with half of the body, as if that were all
    bool Twice = false;          // sends the answer two times over
    std::function<std::string(const std::string& body)> Rewrite = {};  // tells something else than what was done
    int Times = 0;                                                     // for so many requests; 0 until it is taken off
};

// Set from any thread, asked by the server's thread.
class FaultSwitches {
public:
    void Set(const std::string& route, Fault fault);
    void ClearAll();
    // The fault for the request that is being answered, counted down.
    std::optional<Fault> Take(const std::string& route);

private:
    std::mutex _mutex;
    std::map<std::string, Fault> _faults;
};

}  // namespace Ostrels::Online
