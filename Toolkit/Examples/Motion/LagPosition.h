#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Trails behind its parent's movement.
class LagPosition : public ScriptBehaviour {
public:
    static void Describe(Description<LagPosition>& type);

    Vector3 speed{10, 10, 10}; ///< on each world axis, the part of the remaining way per second
    bool ignoreTimeScale = false;

    void OnRepositionEnd(); ///< catches up at once
    void ResetPosition();   ///< takes where it is for its place

private:
    void Awake() { mTrans = transform(); }
    void OnEnable();
    void Start();
    void Update();
    void Interpolate(float delta);

    Ref<Transform> mTrans;
    Vector3 mRelative, mAbsolute; ///< its place below the parent, and where it is in the world
    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
