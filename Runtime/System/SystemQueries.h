#pragma once
#include <string>
#include <string_view>
#include <vector>

// What the engine asks the system it runs on. An empty text is something that nobody knows. More of it is in
// Platform/App/ (Device.h, Folders.h, PhysicalMemory.h, Clock.h).

std::string GetDeviceUniqueIdentifier(); // stays the same for this game and user
std::string GetSystemName();
std::string GetSystemVersion();
std::string GetDeviceModel();
std::string GetOperatingSystem(); // name and version
std::string GetProcessorType();   // its architecture, or "UNKNOWN"
int GetProcessorCount();
std::string GetLaunchStoryboardName(); // as the bundle names it

bool IsSystemVersionInRange(std::string_view minimum, std::string_view end); // at least the one, below the other

enum InternetReachability : int { kNotReachable, kReachableViaCarrierDataNetwork, kReachableViaLocalAreaNetwork };
InternetReachability GetInternetReachability();

bool GetIdleTimerEnabled(); // the screen goes dark when nobody touches it
void SetIdleTimerEnabled(bool enabled);

/// Keeps a file or folder out of backups: it can be had again. False when the file system can't say so.
bool ExcludeFromBackup(const std::string& path);

// For the font system. Folders are searched one level deep.
std::vector<std::string> GetPlatformFontFolders();
std::vector<std::string> GetPlatformFallbackFontNames();
