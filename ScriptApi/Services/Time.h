#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Times in seconds, which are constant during a frame. Game time runs at timeScale, and stands still at 0.
struct Time {
    static float time(); ///< since the start of the game
    static float deltaTime();
    static float unscaledTime();
    static float unscaledDeltaTime();
    static float timeScale();
    static void SetTimeScale(float scale); ///< 0 to 100
    static int32_t frameCount();           ///< number of frames that have begun
    static float realtimeSinceStartup();   ///< read at the time of the call, not once per frame
};

} // namespace UlmarEngine
