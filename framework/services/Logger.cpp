/*
 * Writes entries with masked credentials to the engine's log and hands what that log reports to
 * the registered handlers. The static functions check the shared filter and write to the engine; a
 * subscription puts the engine's messages into the inbox on the thread that notifies; ModuleUpdate
 * empties the inbox and delivers. An entry therefore passes two masks, the filter on its way out
 * and the inbox's LogLevel on its way in, and InitializeConfig sets both.
 */
#include "framework/services/Logger.h"

#include <utility>

#include "common/json/JsonNode.h"
#include "engine/world/Component.h"
#include "engine/world/Log.h"
#include "engine/world/SceneObject.h"
#include "framework/core/modules/Core.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/logs/Credentials.h"

namespace Ostrels {

namespace {

// 2 + 4 + 8 + 16, which is Info, Warning, Error and Exception; the bit of None is left out.
constexpr uint32_t Everything = 30;

/// "[Class.Function] message" from a signature such as "void Ostrels::Shop::Buy(int)".
std::string WithCaller(std::string_view message, const std::source_location& caller) {
    std::string_view function = caller.function_name();
    // The parameters go first, because they may contain spaces and scopes that the searches from
    // the end would find.
    function = function.substr(0, function.find('('));
    // Drops the return type. Without a space rfind gives npos, and npos + 1 wraps to 0, so nothing
    // is removed.
    function.remove_prefix(function.rfind(' ') + 1);
    const size_t name = function.rfind("::");
    // A function that belongs to no class stands for both.
    std::string_view owner = name == std::string_view::npos ? function : function.substr(0, name);
    // For "Ostrels::Shop::Buy" the owner is "Ostrels::Shop"; removing 7 + 2 characters leaves
    // "Shop", and the text starts with "[Shop.Buy]".
    if (const size_t scope = owner.rfind("::"); scope != std::string_view::npos) owner.remove_prefix(scope + 2);
    if (name != std::string_view::npos) function.remove_prefix(name + 2);
    std::string text = "[";
    return text.append(owner).append(".").append(function).append("] ").append(message);
}

std::string Describe(const Engine::Object* object) {
    // A null object fails both casts and gives an empty text, as does an object that is neither a
    // component nor a scene object.
    if (const auto* component = dynamic_cast<const Engine::Component*>(object)) return component->Describe();
    if (const auto* scene = dynamic_cast<const Engine::SceneObject*>(object)) return scene->Path();
    return {};
}

Engine::LogLevel LevelOf(LogSeverity severity) {
    switch (severity) {
        case LogSeverity::Exception:
            return Engine::LogLevel::Exception;
        case LogSeverity::Error:
            return Engine::LogLevel::Error;
        case LogSeverity::Warning:
            return Engine::LogLevel::Warning;
        default:
            return Engine::LogLevel::Info;
    }
}

LogSeverity SeverityOf(Engine::LogLevel level) {
    switch (level) {
        case Engine::LogLevel::Exception:
            return LogSeverity::Exception;
        case Engine::LogLevel::Error:
            return LogSeverity::Error;
        case Engine::LogLevel::Warning:
            return LogSeverity::Warning;
        default:
            return LogSeverity::Info;
    }
}

}  // namespace

std::string SendMessage::ToString() const {
    return "Message " + Message + " CallStack " + StackTrace + " LogLevel " + std::to_string(Severity) + " TimeStamp " +
           std::to_string(TimeStamp);
}

std::atomic<uint32_t> Logger::_filter = Everything;

void Logger::Log(std::string_view message, const Engine::Object* context, std::source_location caller) {
    Write(LogSeverity::Info, WithCaller(message, caller), context);
}

void Logger::LogWarning(std::string_view message, const Engine::Object* context, std::source_location caller) {
    Write(LogSeverity::Warning, WithCaller(message, caller), context);
}

void Logger::LogError(std::string_view message, const Engine::Object* context, std::source_location caller) {
    Write(LogSeverity::Error, WithCaller(message, caller), context);
}

void Logger::LogException(const std::exception& exception, const Engine::Object* context) {
    Write(LogSeverity::Exception, exception.what(), context);
}

void Logger::Write(LogSeverity severity, std::string text, const Engine::Object* context) {
    if (!Accepts(_filter, severity)) return;
    Engine::Log::Write(LevelOf(severity), Credentials::Mask(std::move(text)), Describe(context));
}

bool Logger::Accepts(uint32_t mask, LogSeverity severity) {
    return (mask & static_cast<uint32_t>(severity)) != 0;
}

void Logger::AddLoggerHandler(ILoggerHandler& handler) {
    Logger* logger = Core::GetModule<Logger>();
    if (!logger) return;
    auto& all = logger->_loggers;
    // The search keeps a handler that is added twice from getting each message twice.
    if (std::find(all.begin(), all.end(), &handler) == all.end()) all.push_back(&handler);
}

void Logger::RemoveLoggerHandler(ILoggerHandler& handler) {
    if (Logger* logger = Core::GetModule<Logger>()) std::erase(logger->_loggers, &handler);
}

void Logger::InitializeConfig(const Common::JsonNode& config) {
    Logger* logger = Core::GetModule<Logger>();
    if (!logger) return;
    uint32_t mask = 0;
    if (const Common::JsonNode* switches = config.Find("Logger")) {
        if (switches->GetBool("Info")) mask |= static_cast<uint32_t>(LogSeverity::Info);
        if (switches->GetBool("Warning")) mask |= static_cast<uint32_t>(LogSeverity::Warning);
        if (switches->GetBool("Error")) {
            // Exceptions have no switch of their own and follow the errors: with Info and Error
            // on, the mask is 2 + 8 + 16 = 26.
            mask |= static_cast<uint32_t>(LogSeverity::Error) | static_cast<uint32_t>(LogSeverity::Exception);
        }
    }
    logger->_inbox->LogLevel = mask;
    _filter = mask;
}

std::string_view Logger::GetSeverityName(LogSeverity severity) {
    switch (severity) {
        case LogSeverity::Info:
            return "Info";
        case LogSeverity::Warning:
            return "Warning";
        case LogSeverity::Error:
            return "Error";
        case LogSeverity::Exception:
            return "Exception";
        default:
            return {};
    }
}

Logger::Logger() : _inbox(std::make_shared<Inbox>()) {
    // Must come before the subscription: a message may arrive from then on, and a mask of 0 would
    // refuse it.
    _inbox->LogLevel = Everything;
    _subscription =
        Engine::Log::Subscribe([inbox = _inbox](const Engine::LogMessage& message) { inbox->Receive(message); });
}

Logger::~Logger() {
    Dispose();
}

void Logger::OnCreate() {
    _filter = LogLevel();
}

void Logger::Dispose() {
    // 0 marks a logger that is already disposed. The destructor calls this again after an explicit
    // Dispose, and the second call must not reset the filter.
    if (_subscription == 0) return;
    Engine::Log::Unsubscribe(std::exchange(_subscription, 0));
    _filter = Everything;
    _loggers.clear();
    // Messages still waiting are dropped, not delivered.
    _inbox->TakeAll();
}

void Logger::ModuleUpdate(float) {
    // The inbox is emptied before the first delivery, and its lock is free again by then. A
    // handler may therefore log: its message goes into the inbox for the next update instead of
    // prolonging this loop.
    for (const SendMessage& message : _inbox->TakeAll()) Deliver(message);
}

void Logger::Inbox::Receive(const Engine::LogMessage& message) {
    const LogSeverity severity = SeverityOf(message.Level);
    if (!Accepts(LogLevel, severity)) return;
    // Masked here as well, since code that writes straight to Engine::Log does not pass through
    // Write.
    SendMessage received{Credentials::Mask(message.Text), message.Context, static_cast<uint32_t>(severity),
                         CoreTime::GetUniversalTime()};
    std::lock_guard lock(Mutex);
    // Equality looks at text and severity only. The same warning written five times between two
    // updates is kept once, with the time of the first; after TakeAll it is accepted again.
    if (Known.insert(received).second) Messages.push_back(std::move(received));
}

std::vector<SendMessage> Logger::Inbox::TakeAll() {
    std::lock_guard lock(Mutex);
    // Cleared under the same lock as Messages, so that the two stay in step; a leftover entry
    // would suppress later messages of the same text.
    Known.clear();
    return std::exchange(Messages, {});
}

void Logger::Deliver(const SendMessage& message) {
    // A copy, since a handler may add or remove handlers while it runs, which would invalidate the
    // loop's iterators. Such a change counts from the next message on.
    const std::vector<ILoggerHandler*> handlers = _loggers;
    for (ILoggerHandler* handler : handlers) {
        // Guarded one by one: when a handler throws, the others still get the message.
        Guarded([&] {
            switch (static_cast<LogSeverity>(message.Severity)) {
                case LogSeverity::Info:
                    handler->Log(message);
                    break;
                case LogSeverity::Warning:
                    handler->LogWarning(message);
                    break;
                case LogSeverity::Error:
                    handler->LogError(message);
                    break;
                case LogSeverity::Exception:
                    handler->LogException(message);
                    break;
                default:
                    break;
            }
        });
    }
}

std::vector<ModuleType> LoggerModule::GetDependencies() {
    return {typeid(RemoteConfig)};
}

void LoggerModule::OnDependenciesReady() {
    // Until this runs, the logger works with the full mask from its constructor, so messages from
    // early start-up are not lost to the switches.
    Logger::InitializeConfig(Core::RemoteConfig()->Value()->Data);
}

}  // namespace Ostrels
