#pragma once
#include <atomic>
#include <cstdint>
#include <exception>
#include <memory>
#include <mutex>
#include <source_location>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "framework/core/modules/IModule.h"

namespace Common {
class JsonNode;
}
namespace Engine {
class Object;
struct LogMessage;
}  // namespace Engine

namespace Ostrels {

/// Flags of a severity mask.
enum class LogSeverity : uint32_t { None = 1, Info = 2, Warning = 4, Error = 8, Exception = 16 };

/// A console message on its way to the handlers.
struct SendMessage {
    std::string Message;
    std::string StackTrace;
    uint32_t Severity = 0;  // one LogSeverity
    int64_t TimeStamp = 0;  // Unix milliseconds, UTC

    bool operator==(const SendMessage& other) const { return Message == other.Message && Severity == other.Severity; }
    std::string ToString() const;

    struct Hash {
        size_t operator()(const SendMessage& message) const {
            return std::hash<std::string>()(message.Message) * 31 + message.Severity;
        }
    };
};

/// Gets the console's messages on the main thread, one frame after they were written.
class ILoggerHandler {
public:
    virtual ~ILoggerHandler() = default;
    virtual void Log(const SendMessage& message) = 0;
    virtual void LogWarning(const SendMessage& message) = 0;
    virtual void LogError(const SendMessage& message) = 0;
    virtual void LogException(const SendMessage& message) = 0;
};

/// The framework's log. The static functions may be called at any time and on any thread, also without a registry.
/// `context` links the entry to a scene object, a component or an asset. Credentials are masked.
class Logger : public IModule {
public:
    static void Log(std::string_view message, const Engine::Object* context = nullptr,
                    std::source_location caller = std::source_location::current());
    static void LogWarning(std::string_view message, const Engine::Object* context = nullptr,
                           std::source_location caller = std::source_location::current());
    static void LogError(std::string_view message, const Engine::Object* context = nullptr,
                         std::source_location caller = std::source_location::current());
    static void LogException(const std::exception& exception, const Engine::Object* context = nullptr);

    /// Both do nothing without a registered logger. The handler must be removed before it goes.
    static void AddLoggerHandler(ILoggerHandler& handler);
    static void RemoveLoggerHandler(ILoggerHandler& handler);
    /// Sets the mask from the "Logger" object of the remote configuration; without one nothing is logged any more.
    static void InitializeConfig(const Common::JsonNode& config);

    /// "Info", "Warning", "Error" or "Exception"; empty for anything else.
    static std::string_view GetSeverityName(LogSeverity severity);
    static std::string_view GetSeverityName(uint32_t severity) {
        return GetSeverityName(static_cast<LogSeverity>(severity));
    }

    Logger();
    ~Logger() override;

    uint32_t LogLevel() const { return _inbox->LogLevel; }

    void OnCreate() override;
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    bool DisposeLast() override { return true; }

private:
    static void Write(LogSeverity severity, std::string text, const Engine::Object* context);
    static bool Accepts(uint32_t mask, LogSeverity severity);

    void Deliver(const SendMessage& message);

    /// What arrives from any thread. Shared with the console's notification, which may still be running on another
    /// thread when the logger goes.
    struct Inbox {
        std::atomic<uint32_t> LogLevel;
        std::mutex Mutex;  // guards the rest
        std::vector<SendMessage> Messages;
        std::unordered_set<SendMessage, SendMessage::Hash> Known;  // those in Messages

        void Receive(const Engine::LogMessage& message);
        std::vector<SendMessage> TakeAll();
    };

    /// What the static functions let through: the mask of the registered logger, else everything.
    static std::atomic<uint32_t> _filter;

    std::vector<ILoggerHandler*> _loggers;
    std::shared_ptr<Inbox> _inbox;
    uint32_t _subscription = 0;
};

/// Applies the remote configuration's switches to the log.
class LoggerModule : public IModule {
public:
    // The same as the Logger's, for whoever holds a module.
    static void Log(std::string_view message, const Engine::Object* context = nullptr,
                    std::source_location caller = std::source_location::current()) {
        Logger::Log(message, context, caller);
    }
    static void LogWarning(std::string_view message, const Engine::Object* context = nullptr,
                           std::source_location caller = std::source_location::current()) {
        Logger::LogWarning(message, context, caller);
    }
    static void LogError(std::string_view message, const Engine::Object* context = nullptr,
                         std::source_location caller = std::source_location::current()) {
        Logger::LogError(message, context, caller);
    }
    static void LogException(const std::exception& exception, const Engine::Object* context = nullptr) {
        Logger::LogException(exception, context);
    }

    void OnCreate() override {}
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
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
