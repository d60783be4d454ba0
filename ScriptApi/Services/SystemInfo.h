#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// The device that the game runs on.
struct SystemInfo {
    static String graphicsDeviceVersion();
    static int32_t graphicsShaderLevel();   ///< shader model times ten, such as 30
    static String deviceUniqueIdentifier(); ///< the same in each run on this device
};

} // namespace UlmarEngine
