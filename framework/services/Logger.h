#pragma once
#include <exception>
#include <source_location>
#include <string_view>

#include "framework/core/IModule.h"

namespace Engine {
class Object;
}

namespace Ostrels {

/// The framework's log. The static functions may be called at any time and on any thread, also without a registry.
/// `context` links the entry to a scene object, a component or an asset.
class Logger : public IModule {
public:
    static void Log(std::string_view message, const Engine::Object* context = nullptr,
                    std::source_location caller = std::source_location::current());
    static void LogWarning(std::string_view message, const Engine::Object* context = nullptr,
                           std::source_location caller = std::source_location::current());
    static void LogError(std::string_view message, const Engine::Object* context = nullptr,
                         std::source_location caller = std::source_location::current());
    static void LogException(const std::exception& exception, const Engine::Object* context = nullptr);

    void OnCreate() override {}
    void Dispose() override {}
    bool DisposeLast() override { return true; }
};

/// Runs foreign code: an exception is logged and does not travel on. Returns whether the code came to its end.
template <class Callback>
bool Guarded(Callback&& callback, const Engine::Object* context = nullptr) {
    try {
        callback();
        return true;
    } catch (const std::exception& exception) {
        Logger::LogException(exception, context);
    } catch (...) {
        Logger::LogError("An exception of unknown kind", context);
    }
    return false;
}

}  // namespace Ostrels
