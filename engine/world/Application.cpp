/*
 * Fills in what the program knows about its device and passes addresses on to the system's opener.
 * Read gathers the fixed facts once and ends with Refresh, which brings in power and network and
 * stamps the time; RefreshWhenOld repeats that part only when five seconds have passed.
 */
#include "engine/world/Application.h"

#include <SDL2/SDL_power.h>
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unicode/locid.h>

#include "common/RandomId.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"

namespace Engine {
namespace {

std::string ReadOrMakeId(const std::filesystem::path& dataFolder) {
    if (dataFolder.empty()) return Common::RandomId();
    const std::filesystem::path file = dataFolder / "device_id";
    std::string id;
    // An id of any length but 32 is replaced like a missing one. If the write fails, the new id
    // still serves this run.
    if (!std::filesystem::exists(file) || !TryReadFile(file, id) || id.size() != 32) {
        id = Common::RandomId();
        TryWriteFile(file, id);
    }
    return id;
}

/// Whether any address leads beyond this machine; `address` is the first of IPv4.
bool FindNetwork(std::string& address) {
    address.clear();
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return false;
    bool isReachable = false;
    for (const ifaddrs* entry = interfaces; entry; entry = entry->ifa_next) {
        // getifaddrs also lists cards without an address, so the pointer is tested before the
        // family is read through it.
        if (!entry->ifa_addr || !(entry->ifa_flags & IFF_UP) || (entry->ifa_flags & IFF_LOOPBACK)) continue;
        if (entry->ifa_addr->sa_family == AF_INET) {
            isReachable = true;
            char text[INET_ADDRSTRLEN];
            const auto* ip = reinterpret_cast<const sockaddr_in*>(entry->ifa_addr);
            // The first IPv4 address is kept; later ones only confirm that there is a network.
            if (address.empty() && inet_ntop(AF_INET, &ip->sin_addr, text, sizeof text)) address = text;
        } else if (entry->ifa_addr->sa_family == AF_INET6) {
            // Every card gives itself a link-local one, also without any network.
            const auto* ip = reinterpret_cast<const sockaddr_in6*>(entry->ifa_addr);
            isReachable |= !IN6_IS_ADDR_LINKLOCAL(&ip->sin6_addr);
        }
    }
    freeifaddrs(interfaces);
    return isReachable;
}

}  // namespace

DeviceInfo DeviceInfo::Read(const std::filesystem::path& dataFolder) {
    DeviceInfo info;
    info.UniqueId = ReadOrMakeId(dataFolder);
    utsname system{};
    if (uname(&system) == 0) {
        info.Name = system.nodename;
        info.Model = system.machine;
        info.OperatingSystem.append(system.sysname).append(" ").append(system.release);
    }
    icu::UnicodeString language;
    icu::Locale::getDefault().getDisplayLanguage(icu::Locale::getEnglish(), language);
    // toUTF8String appends, and the field starts out as "English".
    info.Language.clear();
    language.toUTF8String(info.Language);
    info.Refresh();
    return info;
}

void DeviceInfo::Refresh() {
    int percent = -1;
    switch (SDL_GetPowerInfo(nullptr, &percent)) {
        case SDL_POWERSTATE_ON_BATTERY:
            Battery = BatteryStatus::Discharging;
            break;
        case SDL_POWERSTATE_NO_BATTERY:
            Battery = BatteryStatus::NotCharging;
            break;
        case SDL_POWERSTATE_CHARGING:
            Battery = BatteryStatus::Charging;
            break;
        case SDL_POWERSTATE_CHARGED:
            Battery = BatteryStatus::Full;
            break;
        case SDL_POWERSTATE_UNKNOWN:
            Battery = BatteryStatus::Unknown;
            break;
    }
    // SDL gives -1 where the charge is unknown; 57 percent becomes 0.57.
    BatteryLevel = percent < 0 ? -1 : static_cast<float>(percent) / 100;
    Network = FindNetwork(LocalAddress) ? Reachability::LocalNetwork : Reachability::NotReachable;
    _refreshed = std::chrono::steady_clock::now();
}

void DeviceInfo::RefreshWhenOld() {
    constexpr auto lifetime = std::chrono::seconds(5);
    // A steady clock, so that a change of the system time neither delays nor forces a refresh.
    if (std::chrono::steady_clock::now() - _refreshed >= lifetime) Refresh();
}

bool Application::OpenUrl(const std::string& url) {
    const bool allowed = url.starts_with("https://") || url.starts_with("http://") || url.starts_with("mailto:");
    if (!allowed) {
        Log::Error("Only web and mail addresses can be opened", url);
        return false;
    }
    // Without an opener the address counts as opened.
    return !UrlOpener || UrlOpener(url);
}

}  // namespace Engine
