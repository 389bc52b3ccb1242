#pragma once
#include <string>
#include <string_view>

#include "simulation/kit/FixedPoint.h"

namespace SimKit {

enum class LogLevel { Info, Warning, Error, Exception };

// The log of the simulation and of the game data. It never changes a match. The application takes the lines over with
// SetSink (before matches run); until then warnings and worse go to standard error.
class Log {
public:
    using Sink = void (*)(LogLevel level, std::string_view text);
    static Sink SetSink(Sink sink);  // null restores the default; gives the one so far

    // "{0}" to "{9}" in the text stand for the arguments: texts, integers, fixed-point numbers.
    template <class... Args>
    static void Info(std::string_view text, const Args&... args) {
        Write(LogLevel::Info, Format(text, args...));
    }
    template <class... Args>
    static void Warning(std::string_view text, const Args&... args) {
        Write(LogLevel::Warning, Format(text, args...));
    }
    template <class... Args>
    static void Error(std::string_view text, const Args&... args) {
        Write(LogLevel::Error, Format(text, args...));
    }
    static void Exception(std::string_view text) { Write(LogLevel::Exception, std::string(text)); }

    template <class... Args>
    static std::string Format(std::string_view text, const Args&... args) {
        if constexpr (sizeof...(Args) == 0) {
            return std::string(text);
        } else {
            const std::string parts[] = {ToText(args)...};
            return Fill(text, parts, sizeof...(Args));
        }
    }

private:
    static std::string ToText(std::string_view value) { return std::string(value); }
    static std::string ToText(FP value);
    template <class T>
    requires std::is_integral_v<T>
    static std::string ToText(T value) { return std::to_string(value); }
    static std::string Fill(std::string_view text, const std::string* parts, size_t count);
    static void Write(LogLevel level, const std::string& text);
};

}  // namespace SimKit
