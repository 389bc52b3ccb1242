#include "framework/services/Logger.h"

#include "engine/world/Log.h"

namespace Ostrels {
namespace {

/// "[Class.Function] message" from a signature such as "void Ostrels::Shop::Buy(int)".
std::string WithCaller(std::string_view message, const std::source_location& caller) {
    std::string_view function = caller.function_name();
    function = function.substr(0, function.find('('));
    function.remove_prefix(function.rfind(' ') + 1);
    std::string text = "[";
    const size_t name = function.rfind("::");
    if (name != std::string_view::npos) {
        const std::string_view owner = function.substr(0, name);
        const size_t scope = owner.rfind("::");
        text += scope == std::string_view::npos ? owner : owner.substr(scope + 2);
        text += '.';
        function.remove_prefix(name + 2);
    }
    text += function;
    text += "] ";
    return text.append(message);
}

}  // namespace

void Logger::Log(std::string_view message, const Engine::Object*, std::source_location caller) {
    Engine::Log::Info(WithCaller(message, caller));
}

void Logger::LogWarning(std::string_view message, const Engine::Object*, std::source_location caller) {
    Engine::Log::Warning(WithCaller(message, caller));
}

void Logger::LogError(std::string_view message, const Engine::Object*, std::source_location caller) {
    Engine::Log::Error(WithCaller(message, caller));
}

void Logger::LogException(const std::exception& exception, const Engine::Object*) {
    Engine::Log::Write(Engine::LogLevel::Exception, exception.what());
}

}  // namespace Ostrels
