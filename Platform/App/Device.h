#pragma once
#include "Platform/App/Screen.h"
#include <string>
#include <vector>

namespace App {
/// A description of the machine. Unknown texts are empty.
struct Device {
    std::string model, systemName, systemVersion;
    std::string interfaceVersion = "9.0"; // the platform's version, by which the shell chooses features
    std::vector<std::string> languages;   // tags such as "pt-BR", the preferred one first
    bool tablet = false;
    Orientation orientation = Orientation::Unknown; // how the device is held
};
const Device& GetDevice();
Device DescribeThisMachine();

/// An identifier that stays the same for this game and user; empty if it can't be stored.
std::string GetVendorIdentifier();

enum class Network { None, Cellular, Local };
Network GetNetwork(); // may change at any time

/// Whether version text a is b or later: "10.0" is later than "9.1".
bool IsVersionAtLeast(std::string_view a, std::string_view b);

// Notifications are on while there were more Begins than Ends.
void BeginOrientationNotifications();
void EndOrientationNotifications();
bool IsGeneratingOrientationNotifications();
} // namespace App
