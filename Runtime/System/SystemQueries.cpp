#include "Runtime/System/SystemQueries.h"
#include "Platform/App/Application.h"
#include "Platform/App/Device.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/Core/Text/Format.h"
#include <algorithm>
#include <filesystem>
#include <sys/utsname.h>
#include <sys/xattr.h>
#include <thread>

std::string GetDeviceUniqueIdentifier() { return App::GetVendorIdentifier(); }
std::string GetSystemName() { return App::GetDevice().systemName; }
std::string GetSystemVersion() { return App::GetDevice().systemVersion; }
std::string GetDeviceModel() { return App::GetDevice().model; }
std::string GetOperatingSystem() { return FormatString("%s %s", GetSystemName().c_str(), GetSystemVersion().c_str()); }

std::string GetProcessorType() {
    utsname system;
    return uname(&system) == 0 ? system.machine : "UNKNOWN";
}
int GetProcessorCount() { return std::max(int(std::thread::hardware_concurrency()), 1); }

std::string GetLaunchStoryboardName() { return App::GetBundleInfo()["UILaunchStoryboardName"].ToText(); }

bool IsSystemVersionInRange(std::string_view minimum, std::string_view end) {
    const std::string version = GetSystemVersion();
    return App::IsVersionAtLeast(version, minimum) && !App::IsVersionAtLeast(version, end);
}

InternetReachability GetInternetReachability() {
    switch (App::GetNetwork()) {
    case App::Network::Cellular: return kReachableViaCarrierDataNetwork;
    case App::Network::Local: return kReachableViaLocalAreaNetwork;
    default: return kNotReachable;
    }
}

bool GetIdleTimerEnabled() { return !App::IsIdleTimerDisabled(); }
void SetIdleTimerEnabled(bool enabled) { App::SetIdleTimerDisabled(!enabled); }

bool ExcludeFromBackup(const std::string& path) {
    return setxattr(path.c_str(), "user.xdg.robots.backup", "false", 5, 0) == 0;
}

std::vector<std::string> GetPlatformFontFolders() {
    std::vector<std::string> folders;
    for (std::string root : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
        std::error_code error;
        if (!std::filesystem::is_directory(root, error)) continue;
        folders.push_back(root);
        for (std::filesystem::recursive_directory_iterator entry(root, error), end; !error && entry != end;
             entry.increment(error))
            if (entry->is_directory(error)) folders.push_back(entry->path());
    }
    std::sort(folders.begin(), folders.end());
    return folders;
}

std::vector<std::string> GetPlatformFallbackFontNames() {
    return {"Liberation Sans", "DejaVu Sans", "Noto Sans", "Noto Sans CJK JP", "Noto Sans Thai", "Droid Sans Fallback"};
}
