/*
 * Replaces the log's sink for the lifetime of an object and puts the previous one back afterwards.
 * The lines are static, because the sink captures nothing, so a second capture empties what the
 * first has gathered.
 */
#pragma once
#include <mutex>
#include <string>
#include <vector>

#include "simulation/kit/Log.h"

namespace Ostrels {

// Keeps what the simulation logs while it is in place: "error: text". Information is left out.
class LogCapture {
public:
    LogCapture() {
        Lines().clear();
        _previous = SimKit::Log::SetSink([](SimKit::LogLevel level, std::string_view text) {
            // Indexed by the level, so the order must match LogLevel.
            static constexpr const char* names[] = {"", "warning: ", "error: ", "exception: "};
            const std::lock_guard lock(Mutex());
            if (level != SimKit::LogLevel::Info) Lines().push_back(names[static_cast<int>(level)] + std::string(text));
        });
    }
    ~LogCapture() { SimKit::Log::SetSink(_previous); }
    LogCapture(const LogCapture&) = delete;

    std::vector<std::string> Take() {
        const std::lock_guard lock(Mutex());
        // Leaves the list empty: the next call gives only later lines.
        return std::exchange(Lines(), {});
    }

private:
    static std::vector<std::string>& Lines() {
        static std::vector<std::string> lines;
        return lines;
    }
    static std::mutex& Mutex() {
        static std::mutex mutex;
        return mutex;
    }
    SimKit::Log::Sink _previous;
};

}  // namespace Ostrels
