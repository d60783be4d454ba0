/*
 * Lets an object turn after its parent with a delay. Start records the rest rotation, and each
 * Update blends a remembered world rotation towards the parent's rotation combined with it.
 */
#include "Toolkit/Examples/Motion/LagRotation.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Examples/Motion/FrameTime.h"

namespace UlmarEngine::Brix {

void LagRotation::Describe(Description<LagRotation>& type) {
    type.Class<ScriptBehaviour>("LagRotation");
    type.Field("speed", &LagRotation::speed);
    type.Field("ignoreTimeScale", &LagRotation::ignoreTimeScale);
    type.Method("Start", &LagRotation::Start);
    type.Method("Update", &LagRotation::Update);
    type.Method("OnRepositionEnd", &LagRotation::OnRepositionEnd);
}

void LagRotation::Start() {
    mTrans = transform();
    mRelative = mTrans->localRotation();
    mAbsolute = mTrans->rotation();
}

void LagRotation::Update() { Interpolate(GetFrameTime(ignoreTimeScale)); }

void LagRotation::OnRepositionEnd() {
    constexpr float kSecondsToArrive = 1000;
    Interpolate(kSecondsToArrive);
}

void LagRotation::Interpolate(float delta) {
    // mTrans is null until Start, so an earlier OnRepositionEnd does nothing.
    const Ref<Transform> parent = mTrans ? mTrans->parent() : nullptr;
    if (!parent) return;
    // The parent's rotation stands on the left because mRelative is given in the parent's space;
    // swapping them would give another rotation.
    mAbsolute = Quaternion::Slerp(mAbsolute, parent->rotation() * mRelative, speed * delta);
    mTrans->SetRotation(mAbsolute);
}

} // namespace UlmarEngine::Brix
