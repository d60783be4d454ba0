/*
 * Ties a script object to a curve held by the engine: the constructor obtains the pointer,
 * Evaluate passes it on, and Cleanup gives it up.
 */
#include "ScriptApi/Media/AnimationCurve.h"

namespace UlmarEngine {
namespace {
Native<void*(const Array<Keyframe>& keys)> init{"UlmarEngine.AnimationCurve::Init"};
Native<float(void* curve, float time)> evaluate{"UlmarEngine.AnimationCurve::Evaluate"};
Native<void(void* curve)> cleanup{"UlmarEngine.AnimationCurve::Cleanup"};
} // namespace

void AnimationCurve::Describe(Description<AnimationCurve>& type) {
    type.Class<ScriptObject>("UlmarEngine.AnimationCurve");
    type.Field("m_Ptr", &AnimationCurve::m_Ptr);
}
AnimationCurve::AnimationCurve(const Array<Keyframe>& keys) : m_Ptr(init(keys)) {}
float AnimationCurve::Evaluate(float time) const { return evaluate(m_Ptr, time); }
// Clears m_Ptr before the release, so the destructor's own call after an explicit Cleanup passes
// null instead of releasing the same curve twice.
void AnimationCurve::Cleanup() { cleanup(std::exchange(m_Ptr, nullptr)); }

} // namespace UlmarEngine
