// A headless application: the real framework in a world without a window, with the modules that the test adds.
#pragma once
#include <algorithm>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"

/// Remembers what is logged, and keeps it off the error stream.
class LogRecorder {
public:
    LogRecorder() {
        Engine::Log::SetEcho(false);
        _id = Engine::Log::Subscribe([this](const Engine::LogMessage& message) {
            const std::scoped_lock lock(_mutex);  // workers write, too
            Messages.push_back(message);
        });
    }
    ~LogRecorder() {
        Engine::Log::Unsubscribe(_id);
        Engine::Log::SetEcho(true);
    }
    LogRecorder(const LogRecorder&) = delete;
    LogRecorder& operator=(const LogRecorder&) = delete;

    size_t Count(std::string_view part) const {
        return static_cast<size_t>(std::count_if(Messages.begin(), Messages.end(), [&](const auto& message) {
            return message.Text.find(part) != std::string::npos;
        }));
    }

    std::vector<Engine::LogMessage> Messages;

private:
    std::mutex _mutex;
    uint32_t _id;
};

/// Give the test's own modules as template arguments; they are constructed after the framework's.
template <class... Modules>
class TestApplication {
public:
    /// `prepare` may give the world content before the start.
    explicit TestApplication(const std::function<void(Engine::World&)>& prepare = [](Engine::World&) {}) {
        prepare(World);
        Ostrels::ReflectionHelpers::Clear();
        Ostrels::RegisterCoreClasses();
        (Ostrels::ReflectionHelpers::Register<Modules, Ostrels::IModule>(), ...);
        Ostrels::Core::StaticInitialize(World);
    }

    LogRecorder Log;
    Engine::World World;
};
