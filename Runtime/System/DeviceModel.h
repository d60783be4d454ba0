#pragma once
#include <string_view>

// What is known of devices by their model, such as "iPhone5,3". Any other machine has generation 0.

constexpr int kUnknownPhone = 10001, kUnknownTablet = 10002, kUnknownPlayer = 10003; // newer than the table
int FindDeviceGeneration(std::string_view model);
float FindScreenDPI(int generation); // -1 when it isn't known

// Of this device.
int GetDeviceGeneration();
float ShellScreenDPI();

/// The size in pixels that the game draws at, from the main display's and the player setting "targetResolution".
void ShellDefaultRenderingResolution(double screenWidth, double screenHeight, int targetResolution, int generation,
                                     int& width, int& height);
