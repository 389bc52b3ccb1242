#pragma once
#include <cstdio>
#include <exception>
#include <string>

namespace Ostrels::Online {

// What fails for one player, such as on a full disk, must not end anything for all others. False when it failed, which
// the log tells.
template <class Action>
bool Attempt(const std::string& what, Action&& action) {
    try {
        action();
        return true;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s failed: %s\n", what.c_str(), error.what());
        return false;
    }
}

}  // namespace Ostrels::Online
