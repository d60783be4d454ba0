/*
 * Lets an object drift after its parent. The rest offset is taken at the start and on each later
 * enabling; each Update then moves a remembered world position part of the way to where that
 * offset now lies.
 */
#include "Toolkit/Examples/Motion/LagPosition.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Examples/Motion/FrameTime.h"

namespace UlmarEngine::Brix {

void LagPosition::Describe(Description<LagPosition>& type) {
    type.Class<ScriptBehaviour>("LagPosition");
    type.Field("speed", &LagPosition::speed);
    type.Field("ignoreTimeScale", &LagPosition::ignoreTimeScale);
    type.Method("Awake", &LagPosition::Awake);
    type.Method("OnEnable", &LagPosition::OnEnable);
    type.Method("Start", &LagPosition::Start);
    type.Method("Update", &LagPosition::Update);
    type.Method("OnRepositionEnd", &LagPosition::OnRepositionEnd);
    type.Method("ResetPosition", &LagPosition::ResetPosition);
}

void LagPosition::OnEnable() {
    // The first enabling comes before Start, which then takes the position itself.
    if (mStarted) ResetPosition();
}

void LagPosition::Start() {
    mStarted = true;
    ResetPosition();
}

void LagPosition::ResetPosition() {
    mAbsolute = mTrans->position();
    mRelative = mTrans->localPosition();
}

void LagPosition::Update() { Interpolate(GetFrameTime(ignoreTimeScale)); }

void LagPosition::OnRepositionEnd() {
    // Long enough to carry the blend far past its end: at speed 10 the factor is 10000, where 1 is
    // already full arrival.
    constexpr float kSecondsToArrive = 1000;
    Interpolate(kSecondsToArrive);
}

void LagPosition::Interpolate(float delta) {
    const Ref<Transform> parent = mStarted ? mTrans->parent() : nullptr;
    if (!parent) return;
    const Vector3 place = parent->TransformPoint(mRelative);
    // Starts from the remembered position, because the parent has already carried the object
    // along. At speed 10, a frame of 0.02 seconds closes 0.2 of the gap.
    for (const int axis : {0, 1, 2}) mAbsolute[axis] = Mathf::Lerp(mAbsolute[axis], place[axis], delta * speed[axis]);
    mTrans->SetPosition(mAbsolute);
}

} // namespace UlmarEngine::Brix
