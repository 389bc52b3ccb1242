// The running program as the system sees it, and the device under it.
#pragma once
#include <chrono>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

#include "engine/world/Event.h"

namespace Engine {

enum class BatteryStatus { Unknown = 0, Charging = 1, Discharging = 2, NotCharging = 3, Full = 4 };
enum class Reachability { NotReachable = 0, CarrierNetwork = 1, LocalNetwork = 2 };

struct DeviceInfo {
    /// Stays the same from run to run.
    std::string UniqueId;
    std::string Model;
    std::string Name;
    std::string OperatingSystem;
    std::string GraphicsVersion;       // filled by the renderer
    std::string Language = "English";  // by its English name
    float BatteryLevel = -1;           // 0 to 1; -1 is unknown
    BatteryStatus Battery = BatteryStatus::Unknown;
    Reachability Network = Reachability::LocalNetwork;
    std::string LocalAddress;  // IPv4; empty where the network has only IPv6

    /// Describes this machine. The folder keeps the unique id; without one a new id is made each time.
    static DeviceInfo Read(const std::filesystem::path& dataFolder);
    /// Brings battery and network up to date. The world does it every few seconds and when the program is resumed.
    void Refresh();
    void RefreshWhenOld();

private:
    std::chrono::steady_clock::time_point _refreshed;
};

class Application {
public:
    std::string BundleId = "game.ostrels";
    std::string Version = "0.1.0";
    std::string InstallerName;
    int32_t TargetFrameRate = -1;  // -1: the platform's own
    int32_t VSyncCount = 1;
    bool RunInBackground = false;
    DeviceInfo Device;

    /// The system is short of memory: caches should be dropped.
    Event<> OnLowMemory;
    /// Right before the world ends.
    Event<> OnQuit;

    /// Ends the program after this frame.
    void Quit(int exitCode = 0) {
        _quitting = true;
        _exitCode = exitCode;
    }
    bool IsQuitting() const { return _quitting; }
    int ExitCode() const { return _exitCode; }

    /// Opens an address in the system's browser; only http, https and mailto. Headless worlds open nothing.
    bool OpenUrl(const std::string& url);
    /// Set by the window.
    std::function<bool(const std::string& url)> UrlOpener;

    /// Compiles a shader before its first use. Set by the renderer; headless worlds have none.
    std::function<void(const std::string& shader)> ShaderCompiler;

    /// Text that goes from one field or program to another. Headless worlds keep it to themselves.
    void Copy(std::string text) {
        if (ClipboardWriter) ClipboardWriter(text);
        _copied = std::move(text);
    }
    std::string CopiedText() const { return ClipboardReader ? ClipboardReader() : _copied; }
    std::function<void(const std::string& text)> ClipboardWriter;
    std::function<std::string()> ClipboardReader;

private:
    std::string _copied;
    bool _quitting = false;
    int _exitCode = 0;
};

}  // namespace Engine
