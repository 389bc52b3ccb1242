// The engine's console. What goes wrong in callbacks, templates and loading ends up here.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Engine {

class Object;

enum class LogLevel { Info, Warning, Error, Exception };

struct LogMessage {
    LogLevel Level;
    std::string Text;
    /// Where it came from, when known: a place in the tree or a file.
    std::string Context;
};

/// All functions may be called on any thread.
namespace Log {

void Write(LogLevel level, std::string text, std::string context = {});
inline void Info(std::string text, std::string context = {}) {
    Write(LogLevel::Info, std::move(text), std::move(context));
}
inline void Warning(std::string text, std::string context = {}) {
    Write(LogLevel::Warning, std::move(text), std::move(context));
}
inline void Error(std::string text, std::string context = {}) {
    Write(LogLevel::Error, std::move(text), std::move(context));
}

using Listener = std::function<void(const LogMessage&)>;
/// Tells the listener every message, on the thread that writes it. Returns the id for Unsubscribe.
uint32_t Subscribe(Listener listener);
void Unsubscribe(uint32_t id);
/// Whether messages are also written to the error stream; they are at start.
void SetEcho(bool echo);

}  // namespace Log

/// Runs a callback of somebody else's: an exception is logged with its context and does not travel on.
/// Returns whether the callback came to its end.
template <class Callback, class Context>
bool Guarded(Callback&& callback, Context&& describeContext) {
    try {
        callback();
        return true;
    } catch (const std::exception& error) {
        Log::Write(LogLevel::Exception, error.what(), describeContext());
    } catch (...) {
        Log::Write(LogLevel::Exception, "Unknown exception", describeContext());
    }
    return false;
}

}  // namespace Engine
