#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Media/Keyframe.h"
#include <bit>

static void* Create(const Script::Array<UlmarEngine::Keyframe>& keys) {
    auto sorted = keys;
    sorted.Sort([](const auto& a, const auto& b) { return a.m_Time < b.m_Time ? -1 : int(b.m_Time < a.m_Time); });
    auto* curve = new AnimationCurve;
    for (const auto& key : sorted) curve->ChangeKeys().push_back(std::bit_cast<Keyframe>(key));
    return curve;
}
static float Evaluate(void* curve, float time) {
    if (!curve) throw Script::NullReferenceException("GetRef");
    return static_cast<AnimationCurve*>(curve)->Evaluate(time);
}

void BindAnimationCurveNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.AnimationCurve::Init", Create);
    binder.Bind("UlmarEngine.AnimationCurve::Evaluate", Evaluate);
    binder.Bind(
        "UlmarEngine.AnimationCurve::Cleanup", +[](void* curve) { delete static_cast<AnimationCurve*>(curve); });
}
