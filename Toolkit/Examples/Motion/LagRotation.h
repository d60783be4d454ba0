#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Trails behind its parent's turning.
class LagRotation : public ScriptBehaviour {
public:
    static void Describe(Description<LagRotation>& type);

    float speed = 10; ///< the part of the remaining turn per second
    bool ignoreTimeScale = false;

    void OnRepositionEnd(); ///< catches up at once

private:
    void Start();
    void Update();
    void Interpolate(float delta);

    Ref<Transform> mTrans;
    Quaternion mRelative, mAbsolute; ///< its rotation below the parent, and the one that it has in the world
};

} // namespace UlmarEngine::Brix
