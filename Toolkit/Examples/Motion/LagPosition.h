#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Trails behind its parent's movement.
class LagPosition : public ScriptBehaviour {
public:
    static void Describe(Description<LagPosition>& type);

    Vector3 speed{10, 10, 10}; ///< the rate of the exponential approach on each world axis, per second
    bool ignoreTimeScale = false;

    void OnRepositionEnd(); ///< catches up at once
    void ResetPosition();   ///< makes the current position the rest position

private:
    void Awake() { mTrans = transform(); }
    void OnEnable();
    void Start();
    void Update();
    void Interpolate(float delta);

    Ref<Transform> mTrans;
    Vector3 mRelative, mAbsolute; ///< the rest position below the parent; the current one in world space
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
