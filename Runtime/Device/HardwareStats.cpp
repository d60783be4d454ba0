#include "Runtime/Device/HardwareStats.h"
#include "Platform/App/Application.h"
#include "Platform/App/System/PhysicalMemory.h"
#include "Runtime/Core/CommandLine.h"
#include "Runtime/Core/Hash/MD5.h"
#include "Runtime/Core/Preferences.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Modules/WebRequests.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/System/SystemQueries.h"

std::string EscapeURLText(std::string_view text) {
    std::string escaped;
    for (char c : text) {
        if (c == ' ')
            escaped += '+';
        else if (c < 0x20 || c > 0x7E || std::string_view("@&;:<>=?\"'/\\!#%+").find(c) != std::string_view::npos)
            escaped += FormatString("%%%02x", uint8_t(c));
        else
            escaped += c;
    }
    return escaped;
}

/// Removes the driver's name from its version, where some drivers repeat it.
static std::string RemoveDriver(std::string version, const std::string& driver) {
    const size_t at = driver.empty() ? std::string::npos : version.find(driver);
    if (at != std::string::npos && at >= 2) version.erase(at - 1, driver.size() + 1);
    return version;
}

static int GetFlags() {
    constexpr uint32_t kAlwaysSet = 1u << 6 | 1u << 7 | 1u << 11 | 1u << 30 | 1u << 31;
    constexpr uint32_t kNativeDepthTexture = 1u << 24, kNativeShadowMap = 1u << 25;
    uint32_t flags = kAlwaysSet;
    if (gGraphicsCaps.hasNativeDepthTexture) flags |= kNativeDepthTexture;
    if (gGraphicsCaps.hasNativeShadowMap) flags |= kNativeShadowMap;
    return int(flags);
}

static std::string MakeReport(const std::string& salt) {
    constexpr int kPlatform = 8;
    const GraphicsCaps& caps = gGraphicsCaps;
    const std::string system = GetOperatingSystem(), processor = GetProcessorType(),
                      device = GetDeviceUniqueIdentifier(), version = RemoveDriver(caps.version, caps.driverVersion);
    const std::string digestInput = salt + device + system + processor + caps.renderer + caps.vendor + version;
    ScreenManager& screen = GetScreenManager();

    std::string report;
    const auto add = [&](const char* key, const std::string& value) { report += key + value; };
    add("os=", EscapeURLText(system));
    add("&cpu=", EscapeURLText(processor));
    add("&gfxname=", EscapeURLText(caps.renderer));
    add("&gfxvendor=", EscapeURLText(caps.vendor));
    add("&gfxversion=", EscapeURLText(version));
    add("&gfxdriver=", EscapeURLText(caps.driverVersion));
    add("&cpucount=", IntToString(GetProcessorCount()));
    add("&ram=", IntToString(GetPhysicalMemoryMB()));
    add("&vram=", IntToString(FloatToInt(caps.videoMemoryMB)));
    add("&screen=", EscapeURLText(FormatString("%u x %u", unsigned(screen.GetWidth()), unsigned(screen.GetHeight()))));
    add("&platform=", IntToString(kPlatform));
    add("&flags=", IntToString(GetFlags()));
    add("&hash=", MD5ToHexString(digestInput.data(), digestInput.size()));
    add("&appId=", EscapeURLText(GetPlayerSettings().bundleIdentifier));
    add("&uuid=", device);
    add("&model=", GetDeviceModel());
    add("&ulmar=", SerializedFileFormat::kEngineVersion);
    add("&build=", IsBuildSettingsPresent() ? std::string(GetBuildSettings().version) : "0.0.0");
    return report;
}

void SendHardwareStats(std::shared_ptr<void>& request) {
    const std::string server = App::GetBundleInfo()["Ulmar_HWStatsServer"].ToText();
    if (server.empty() || !postToWeb) return;
    if (!IsInteractiveSession() || !GetPlayerSettings().enableHWStatistics || GetBoolPreference("StatsDone", false))
        return;
    SetBoolPreference("StatsDone", true); // set before sending, so that a failed report isn't repeated
    request = postToWeb(server + "/HWStats.cgi", MakeReport(App::GetBundleInfo()["Ulmar_HWStatsSalt"].ToText()),
                        {{"Content-Type", "application/x-www-form-urlencoded"}});
}

void ReleaseHardwareStatsRequest(std::shared_ptr<void>& request) { request.reset(); }
