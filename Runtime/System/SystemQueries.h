#pragma once
#include <string>
#include <string_view>
#include <vector>

// Queries about the device and its system. Unknown texts are empty. Platform/App/ has more of them (Device.h,
// Folders.h, PhysicalMemory.h, Clock.h).

std::string GetDeviceUniqueIdentifier(); // constant for this game and user
std::string GetSystemName();
std::string GetSystemVersion();
std::string GetDeviceModel();
std::string GetOperatingSystem(); // name and version
std::string GetProcessorType();   // its architecture, or "UNKNOWN"
int GetProcessorCount();
std::string GetLaunchStoryboardName(); // from the application's bundle

bool IsSystemVersionInRange(std::string_view minimum, std::string_view end); // half-open range: excludes `end`

enum InternetReachability : int { kNotReachable, kReachableViaCarrierDataNetwork, kReachableViaLocalAreaNetwork };
InternetReachability GetInternetReachability();

bool GetIdleTimerEnabled(); // whether the screen turns off after a while without input
void SetIdleTimerEnabled(bool enabled);

/// Excludes a file or folder from backups. Returns false if the file system can't mark it.
bool ExcludeFromBackup(const std::string& path);

// For the font system, which doesn't search subfolders itself.
std::vector<std::string> GetPlatformFontFolders(); // includes all subfolders
std::vector<std::string> GetPlatformFallbackFontNames();
