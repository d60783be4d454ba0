#pragma once
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

/// Returns the seconds since the last frame, in real time if the time scale is ignored, else in game time.
inline float GetFrameTime(bool ignoreTimeScale) { return ignoreTimeScale ? RealTime::deltaTime() : Time::deltaTime(); }

} // namespace UlmarEngine::Brix
