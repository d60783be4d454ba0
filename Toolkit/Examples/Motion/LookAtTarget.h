#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns smoothly to face a target.
class LookAtTarget : public ScriptBehaviour {
public:
    static void Describe(Description<LookAtTarget>& type);

    int level = 0; ///< stored, but not used
    Ref<Transform> target;
    float speed = 8; ///< the rate of the exponential approach, per second

private:
    void Start() { mTrans = transform(); }
    void LateUpdate();

    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix
