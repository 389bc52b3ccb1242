/*
 * Passes each message to the error stream, if echo is on, and to the subscribed listeners. One
 * process-wide Console holds the subscribers and the echo switch, and its mutex guards both. Write
 * copies the list under the lock and calls the listeners after releasing it.
 */
#include "engine/world/Log.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine::Log {
namespace {

// The shared pointer makes copying the list cheap and keeps a listener alive when it is
// unsubscribed while Write still calls it.
struct Subscriber {
    uint32_t Id;
    std::shared_ptr<const Listener> Call;
};

struct Console {
    std::mutex Mutex;
    std::vector<Subscriber> Subscribers;
    uint32_t LastId = 0;
    bool Echo = true;
};

Console& TheConsole() {
    // Not destroyed, so that destructors of static objects can still log at exit.
    static auto* console = new Console;
    return *console;
}

const char* Name(LogLevel level) {
    switch (level) {
        case LogLevel::Info:
            return "info";
        case LogLevel::Warning:
            return "warning";
        case LogLevel::Error:
            return "error";
        case LogLevel::Exception:
            return "exception";
    }
    return "";
}

}  // namespace

void Write(LogLevel level, std::string text, std::string context) {
    const LogMessage message{level, std::move(text), std::move(context)};
    std::vector<Subscriber> subscribers;
    {
        Console& console = TheConsole();
        std::lock_guard lock(console.Mutex);
        subscribers = console.Subscribers;
        if (console.Echo) {
            // With a context this reads "warning: shop.json: text", without one "warning: text".
            std::fprintf(stderr, "%s: %s%s%s\n", Name(level), message.Context.c_str(),
                         message.Context.empty() ? "" : ": ", message.Text.c_str());
        }
    }
    // Outside the lock, because a listener may write or unsubscribe.
    for (const Subscriber& subscriber : subscribers) (*subscriber.Call)(message);
}

uint32_t Subscribe(Listener listener) {
    Console& console = TheConsole();
    std::lock_guard lock(console.Mutex);
    // Ids count up from 1.
    console.Subscribers.push_back({++console.LastId, std::make_shared<const Listener>(std::move(listener))});
    return console.LastId;
}

// An unknown id does nothing. A Write that has already copied the list may still call the listener
// once more.
void Unsubscribe(uint32_t id) {
    Console& console = TheConsole();
    std::lock_guard lock(console.Mutex);
    std::erase_if(console.Subscribers, [id](const Subscriber& subscriber) { return subscriber.Id == id; });
}

void SetEcho(bool echo) {
    Console& console = TheConsole();
    std::lock_guard lock(console.Mutex);
    console.Echo = echo;
}

}  // namespace Engine::Log
