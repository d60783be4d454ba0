#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns a little towards the pointer.
class PanWithMouse : public ScriptBehaviour {
public:
    static void Describe(Description<PanWithMouse>& type);

    Vector2 degrees{5, 3}; ///< the largest rotation: sideways, and up or down
    float range = 1;       ///< the largest rotation is reached at this fraction of the way to the screen's edge

private:
    void Start();
    void Update();

    Ref<Transform> mTrans;
    Quaternion mStart;
    Vector2 mRot; ///< the current rotation, from -1 to 1 on each axis
};

} // namespace UlmarEngine::Brix
