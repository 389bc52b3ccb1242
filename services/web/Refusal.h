#pragma once
#include <stdexcept>
#include <string>

namespace Ostrels::Online {

// Thrown by whatever serves a request when it may not be done. The caller gets the reason, and everything that the
// request has changed so far is taken back.
class Refusal : public std::runtime_error {
public:
    // A reason that starts with "TSK_" is a code that the game knows.
    explicit Refusal(const std::string& reason, int status = 400) : std::runtime_error(reason), Status(status) {}

    int Status;
};

}  // namespace Ostrels::Online
