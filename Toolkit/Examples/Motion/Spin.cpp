/*
 * Turns the object by the angle due for each time step. The rigid body looked up in Start decides
 * whether Update or FixedUpdate does this, so that one never adds to the other.
 */
#include "Toolkit/Examples/Motion/Spin.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "Toolkit/Examples/Motion/FrameTime.h"

namespace UlmarEngine::Brix {

void Spin::Describe(Description<Spin>& type) {
    type.Class<ScriptBehaviour>("Spin");
    type.Field("rotationsPerSecond", &Spin::rotationsPerSecond);
    type.Field("ignoreTimeScale", &Spin::ignoreTimeScale);
    type.Method("Start", &Spin::Start);
    type.Method("Update", &Spin::Update);
    type.Method("FixedUpdate", &Spin::FixedUpdate);
    type.Method("ApplyDelta", &Spin::ApplyDelta);
}

void Spin::Update() {
    if (!mRb) ApplyDelta(GetFrameTime(ignoreTimeScale));
}

void Spin::FixedUpdate() {
    if (mRb) ApplyDelta(Time::deltaTime());
}

void Spin::ApplyDelta(float delta) {
    // The factor 360 turns rotations into degrees: 0.1 rotations per second over 0.5 seconds make
    // 18 degrees.
    const Quaternion turn = Quaternion::Euler(rotationsPerSecond * (delta * 360));
    if (mRb)
        mRb->MoveRotation(mRb->rotation() * turn);
    else
        transform()->SetRotation(transform()->rotation() * turn);
}

} // namespace UlmarEngine::Brix
