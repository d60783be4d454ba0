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
    {kEquals, "iPhone2,1", 3},
    {kBegins, "iPhone3,", 8},
    {kBegins, "iPhone4,", 11},
    {kBegins, "iPhone5,", 17, 3},
    {kBegins, "iPhone5,", 13},
    {kBegins, "iPhone6,", 18},
    {kBegins, "iPhone7,2", 21},
    {kBegins, "iPhone7,1", 22},
    {kEquals, "iPod1,1", 4},
    {kEquals, "iPod2,1", 5},
    {kEquals, "iPod3,1", 6},
    {kEquals, "iPod4,1", 9},
    {kBegins, "iPod5,", 14},
    {kEquals, "iPad1,1", 7},
    {kBegins, "iPad2,", 15, 5},
    {kBegins, "iPad2,", 10},
    {kBegins, "iPad3,", 16, 4},
    {kBegins, "iPad3,", 12},
    {kBegins, "iPad4,", 23, 7},
    {kBegins, "iPad4,", 20, 4},
    {kBegins, "iPad4,", 19},
    {kBegins, "iPad5,", 24, 3},
    {kBegins, "iPhone", kUnknownPhone},
    {kBegins, "iPad", kUnknownTablet},
    {kBegins, "iPod", kUnknownPlayer},
};

int GetVariant(std::string_view model) {
    int variant = 0;
    model.remove_prefix(std::min(model.size(), model.find(',') + 1));
    std::from_chars(model.data(), model.data() + model.size(), variant);
    return variant;
}
} // namespace

int FindDeviceGeneration(std::string_view model) {
    for (const Model& known : kModels)
        if (known.test == kEquals ? model == known.name
                                  : model.starts_with(known.name) && GetVariant(model) >= known.firstVariant)
            return known.generation;
    return 0;
}

float FindScreenDPI(int generation) {
    switch (generation) {
    case 1:
    case 2:
    case 3:
    case 4:
    case 5:
    case 6:
    case 15: return 163;
    case 7:
    case 10: return 132;
    case 8:
    case 9:
    case 11:
    case 13:
    case 14:
    case 17:
    case 18:
    case 20:
    case 21:
    case 23:
    case kUnknownPhone:
    case kUnknownPlayer: return 326;
    case 12:
    case 16:
    case 19:
    case 24:
    case kUnknownTablet: return 264;
    case 22: return 401;
    default: return -1;
    }
}

int GetDeviceGeneration() { return FindDeviceGeneration(App::GetDevice().model); }
float ShellScreenDPI() { return FindScreenDPI(GetDeviceGeneration()); }

void ShellDefaultRenderingResolution(double screenWidth, double screenHeight, int targetResolution, int generation,
                                     int& width, int& height) {
    auto scale = [&](double byDefault, double ofGeneration8, double ofGeneration7) {
        double factor = generation == 8 ? ofGeneration8 : generation == 7 ? ofGeneration7 : byDefault;
        width = FloatToInt(screenWidth * factor);
        height = FloatToInt(screenHeight * factor);
    };
    switch (targetResolution) {
    case 3: return scale(0.75, 0.6, 0.5);
    case 4: return scale(1, 0.8, 0.75);
    case 5: width = 320, height = 480; return;
    case 6: width = 640, height = 960; return;
    case 7: width = 768, height = 1024; return;
    default: return scale(1, 1, 1);
    }
}
