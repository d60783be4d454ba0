#pragma once
#include <string_view>

/// Known mobile devices. Any other machine is a kUnknownDevice.
enum DeviceGeneration : int {
    kUnknownDevice = 0,
    kPhone1 = 1,
    kPhone3G,
    kPhone3GS,
    kPlayer1,
    kPlayer2,
    kPlayer3,
    kTablet1,
    kPhone4,
    kPlayer4,
    kTablet2,
    kPhone4S,
    kTablet3,
    kPhone5,
    kPlayer5,
    kTabletMini1,
    kTablet4,
    kPhone5C,
    kPhone5S,
    kTabletAir1,
    kTabletMini2,
    kPhone6,
    kPhone6Plus,
    kTabletMini3,
    kTabletAir2,
    kUnknownPhone = 10001, // unknown models are mostly newer than this list
    kUnknownTablet = 10002,
    kUnknownPlayer = 10003
};
int FindDeviceGeneration(std::string_view model); // of a model such as "iPhone5,3"
float FindScreenDPI(int generation);              // -1 if unknown

// These are about this device.
int GetDeviceGeneration();
float ShellScreenDPI();

/// Values of the player setting "targetResolution".
enum TargetResolution : int {
    kNativeResolution = 0,
    kFastResolution = 3,  // half to three quarters of the display's, depending on the device
    kSharpResolution = 4, // three quarters to all of the display's
    k320x480 = 5,
    k640x960 = 6,
    k768x1024 = 7
};
/// The size in pixels at which the game draws, for the size of the main display.
void ShellDefaultRenderingResolution(double screenWidth, double screenHeight, int targetResolution, int generation,
                                     int& width, int& height);
