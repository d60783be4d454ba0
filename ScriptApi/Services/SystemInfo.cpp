/*
 * Reads facts about the device from engine functions that are bound by name. Each call asks the
 * engine again and returns its answer unchanged, so nothing is cached or checked here.
 */
#include "ScriptApi/Services/SystemInfo.h"

namespace UlmarEngine {
namespace {
Native<String()> getGraphicsDeviceVersion{"UlmarEngine.SystemInfo::get_graphicsDeviceVersion"};
Native<int32_t()> getGraphicsShaderLevel{"UlmarEngine.SystemInfo::get_graphicsShaderLevel"};
Native<String()> getDeviceUniqueIdentifier{"UlmarEngine.SystemInfo::get_deviceUniqueIdentifier"};
} // namespace

String SystemInfo::graphicsDeviceVersion() { return getGraphicsDeviceVersion(); }
int32_t SystemInfo::graphicsShaderLevel() { return getGraphicsShaderLevel(); }
String SystemInfo::deviceUniqueIdentifier() { return getDeviceUniqueIdentifier(); }

} // namespace UlmarEngine
