#include "Runtime/System/DeviceModel.h"
#include "Platform/App/Device.h"
#include "Runtime/Math/FloatToInt.h"
#include <charconv>

namespace {
enum Test { kBegins, kEquals };
struct Model {
    Test test;
    std::string_view name;
    int generation;
    int firstVariant = 0; // lowest number after the name's comma that matches
};
// The first match counts.
constexpr Model kModels[] = {
    // phones
    {kEquals, "iPhone2,1", kPhone3GS},
    {kBegins, "iPhone3,", kPhone4},
    {kBegins, "iPhone4,", kPhone4S},
    {kBegins, "iPhone5,", kPhone5C, 3},
    {kBegins, "iPhone5,", kPhone5},
    {kBegins, "iPhone6,", kPhone5S},
    {kBegins, "iPhone7,2", kPhone6},
    {kBegins, "iPhone7,1", kPhone6Plus},
    {kBegins, "iPhone", kUnknownPhone},
    // media players
    {kEquals, "iPod1,1", kPlayer1},
    {kEquals, "iPod2,1", kPlayer2},
    {kEquals, "iPod3,1", kPlayer3},
    {kEquals, "iPod4,1", kPlayer4},
    {kBegins, "iPod5,", kPlayer5},
    {kBegins, "iPod", kUnknownPlayer},
    // tablets
    {kEquals, "iPad1,1", kTablet1},
    {kBegins, "iPad2,", kTabletMini1, 5},
    {kBegins, "iPad2,", kTablet2},
    {kBegins, "iPad3,", kTablet4, 4},
    {kBegins, "iPad3,", kTablet3},
    {kBegins, "iPad4,", kTabletMini3, 7},
    {kBegins, "iPad4,", kTabletMini2, 4},
    {kBegins, "iPad4,", kTabletAir1},
    {kBegins, "iPad5,", kTabletAir2, 3},
    {kBegins, "iPad", kUnknownTablet},
};

int GetVariant(std::string_view model) {
    int variant = 0;
    model.remove_prefix(std::min(model.size(), model.find(',') + 1));
    std::from_chars(model.data(), model.data() + model.size(), variant);
    return variant;
}
} // namespace

static bool Matches(std::string_view model, const Model& known) {
    if (known.test == kEquals) return model == known.name;
    return model.starts_with(known.name) && GetVariant(model) >= known.firstVariant;
}

int FindDeviceGeneration(std::string_view model) {
    for (const Model& known : kModels)
        if (Matches(model, known)) return known.generation;
    return kUnknownDevice;
}

float FindScreenDPI(int generation) {
    switch (generation) {
    case kTablet1:
    case kTablet2: return 132;
    case kPhone1:
    case kPhone3G:
    case kPhone3GS:
    case kPlayer1:
    case kPlayer2:
    case kPlayer3:
    case kTabletMini1: return 163;
    case kTablet3:
    case kTablet4:
    case kTabletAir1:
    case kTabletAir2:
    case kUnknownTablet: return 264;
    case kPhone4:
    case kPhone4S:
    case kPhone5:
    case kPhone5C:
    case kPhone5S:
    case kPhone6:
    case kPlayer4:
    case kPlayer5:
    case kTabletMini2:
    case kTabletMini3:
    case kUnknownPhone:
    case kUnknownPlayer: return 326;
    case kPhone6Plus: return 401;
    default: return -1;
    }
}

int GetDeviceGeneration() { return FindDeviceGeneration(App::GetDevice().model); }
float ShellScreenDPI() { return FindScreenDPI(GetDeviceGeneration()); }

void ShellDefaultRenderingResolution(double screenWidth, double screenHeight, int targetResolution, int generation,
                                     int& width, int& height) {
    // These two are slow for their number of pixels.
    const bool isPhone4 = generation == kPhone4, isTablet1 = generation == kTablet1;
    double scale = 1;
    switch (targetResolution) {
    case k320x480: width = 320, height = 480; return;
    case k640x960: width = 640, height = 960; return;
    case k768x1024: width = 768, height = 1024; return;
    case kFastResolution: scale = isPhone4 ? 0.6 : isTablet1 ? 0.5 : 0.75; break;
    case kSharpResolution: scale = isPhone4 ? 0.8 : isTablet1 ? 0.75 : 1; break;
    default: break;
    }
    width = FloatToInt(screenWidth * scale);
    height = FloatToInt(screenHeight * scale);
}
