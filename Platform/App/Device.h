#pragma once
#include "Platform/App/Screen.h"
#include <string>
#include <vector>

namespace App {
/// What the machine says of itself. An empty text is something that it doesn't know.
struct Device {
    std::string model, systemName, systemVersion;
    std::string interfaceVersion = "9.0"; // how far this layer goes, in the steps by which the shell chooses
    std::vector<std::string> languages;   // tags such as "pt-BR", the preferred one first
    bool tablet = false;
    Orientation orientation = Orientation::Unknown; // how it is held
};
const Device& GetDevice();
Device DescribeThisMachine();

/// A text that stays the same for this program and user; empty when it can't be kept.
std::string GetVendorIdentifier();

enum class Network { None, Cellular, Local };
Network GetNetwork(); // networks come and go: ask each time

/// Whether version text a is b or later: "10.0" is later than "9.1".
bool IsVersionAtLeast(std::string_view a, std::string_view b);

// Somebody wants to know how the device is held.
void BeginOrientationNotifications();
void EndOrientationNotifications();
bool IsGeneratingOrientationNotifications();
} // namespace App
