#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// What the game runs on.
struct SystemInfo {
    static String graphicsDeviceVersion();
    static int32_t graphicsShaderLevel();   ///< the shader model, times ten
    static String deviceUniqueIdentifier(); ///< the same each time the game runs here
};

} // namespace UlmarEngine
