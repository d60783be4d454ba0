#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Trails behind its parent's rotation.
class LagRotation : public ScriptBehaviour {
public:
    static void Describe(Description<LagRotation>& type);

    float speed = 10; ///< the rate of the exponential approach, per second
    bool ignoreTimeScale = false;

    void OnRepositionEnd(); ///< catches up at once

private:
    void Start();
    void Update();
    void Interpolate(float delta);

    Ref<Transform> mTrans;
    Quaternion mRelative, mAbsolute; ///< the rest rotation below the parent; the current one in world space
};

} // namespace UlmarEngine::Brix
