#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Seconds, as of this frame. Game time runs at the time scale, or stands still.
struct Time {
    static float time(); ///< since the game began
    static float deltaTime();
    static float unscaledTime();
    static float unscaledDeltaTime();
    static float timeScale();
    static void SetTimeScale(float scale); ///< 0 to 100
    static int32_t frameCount();           ///< frames that have begun
    static float realtimeSinceStartup();   ///< as of this very moment
};

} // namespace UlmarEngine
