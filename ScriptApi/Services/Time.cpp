/*
 * Gives scripts the engine's clocks, frame count and time scale through functions bound by name.
 * Each read is a fresh call into the engine; nothing is computed or stored here.
 */
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine {
namespace {
Native<float()> getTime{"UlmarEngine.Time::get_time"};
Native<float()> getDeltaTime{"UlmarEngine.Time::get_deltaTime"};
Native<float()> getUnscaledTime{"UlmarEngine.Time::get_unscaledTime"};
Native<float()> getUnscaledDeltaTime{"UlmarEngine.Time::get_unscaledDeltaTime"};
Native<float()> getTimeScale{"UlmarEngine.Time::get_timeScale"};
Native<void(float)> setTimeScale{"UlmarEngine.Time::set_timeScale"};
Native<int32_t()> getFrameCount{"UlmarEngine.Time::get_frameCount"};
Native<float()> getRealtimeSinceStartup{"UlmarEngine.Time::get_realtimeSinceStartup"};
} // namespace

float Time::time() { return getTime(); }
float Time::deltaTime() { return getDeltaTime(); }
float Time::unscaledTime() { return getUnscaledTime(); }
float Time::unscaledDeltaTime() { return getUnscaledDeltaTime(); }
float Time::timeScale() { return getTimeScale(); }
// Hands the scale on unchanged, without comparing it to the range that callers are to keep.
void Time::SetTimeScale(float scale) { setTimeScale(scale); }
int32_t Time::frameCount() { return getFrameCount(); }
float Time::realtimeSinceStartup() { return getRealtimeSinceStartup(); }

} // namespace UlmarEngine
