#pragma once
#include <string_view>

// Looks up a device by its model, such as "iPhone5,3". Any other machine has generation 0.

constexpr int kUnknownPhone = 10001, kUnknownTablet = 10002, kUnknownPlayer = 10003; // newer than the table
int FindDeviceGeneration(std::string_view model);
float FindScreenDPI(int generation); // -1 if unknown

// These are about this device.
int GetDeviceGeneration();
float ShellScreenDPI();

/// The size in pixels at which the game draws, from the main display's size and the player setting "targetResolution".
void ShellDefaultRenderingResolution(double screenWidth, double screenHeight, int targetResolution, int generation,
                                     int& width, int& height);
