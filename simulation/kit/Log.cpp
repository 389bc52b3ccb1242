#include "simulation/kit/Log.h"

#include <atomic>
#include <cstdio>

namespace SimKit {

namespace {
void WriteToStandardError(LogLevel level, std::string_view text) {
    if (level == LogLevel::Info) return;
    std::fprintf(stderr, "%s: %.*s\n", level == LogLevel::Warning ? "warning" : "error", static_cast<int>(text.size()),
                 text.data());
}
std::atomic<Log::Sink> currentSink{&WriteToStandardError};
}  // namespace

Log::Sink Log::SetSink(Sink sink) {
    return currentSink.exchange(sink ? sink : &WriteToStandardError);
}

void Log::Write(LogLevel level, const std::string& text) {
    currentSink.load()(level, text);
}

std::string Log::ToText(FP value) {
    const uint64_t raw = value.RawValue < 0 ? -static_cast<uint64_t>(value.RawValue) : value.RawValue;
    std::string digits = std::to_string((raw & 0xFFFF) * 10000 >> 16);
    digits.insert(0, 4 - digits.size(), '0');
    while (digits.size() > 1 && digits.back() == '0') digits.pop_back();
    return (value.RawValue < 0 ? "-" : "") + std::to_string(raw >> 16) + "." + digits;
}

std::string Log::Fill(std::string_view text, const std::string* parts, size_t count) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const size_t part = i + 2 < text.size() ? static_cast<size_t>(text[i + 1] - '0') : count;
        if (text[i] == '{' && part < count && text[i + 2] == '}') {
            result += parts[part];
            i += 2;
        } else {
            result += text[i];
        }
    }
    return result;
}

}  // namespace SimKit
