/*
 * Turns an object a part of the way towards its target each frame, in LateUpdate, so that it sees
 * where the target's Update has put it.
 */
#include "Toolkit/Examples/Motion/LookAtTarget.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine::Brix {

void LookAtTarget::Describe(Description<LookAtTarget>& type) {
    type.Class<ScriptBehaviour>("LookAtTarget");
    type.Field("level", &LookAtTarget::level);
    type.Field("target", &LookAtTarget::target);
    type.Field("speed", &LookAtTarget::speed);
    type.Method("Start", &LookAtTarget::Start);
    type.Method("LateUpdate", &LookAtTarget::LateUpdate);
}

void LookAtTarget::LateUpdate() {
    constexpr float kLeastDistance = 0.001f;
    if (!target) return;
    const Vector3 direction = target->position() - mTrans->position();
    // Too short a vector gives no usable direction, so the object keeps its rotation when it is on
    // top of the target.
    if (direction.magnitude() <= kLeastDistance) return;
    mTrans->SetRotation(
        Quaternion::Slerp(mTrans->rotation(), Quaternion::LookRotation(direction), speed * Time::deltaTime()));
}

} // namespace UlmarEngine::Brix
