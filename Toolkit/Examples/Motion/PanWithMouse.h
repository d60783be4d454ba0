#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Leans a little towards the pointer.
class PanWithMouse : public ScriptBehaviour {
public:
    static void Describe(Description<PanWithMouse>& type);

    Vector2 degrees{5, 3}; ///< at the most: sideways, and up or down
    float range = 1;       ///< the part of the screen within which that is reached

private:
    void Start();
    void Update();

    Ref<Transform> mTrans;
    Quaternion mStart;
    Vector2 mRot; ///< from -1 to 1
};

} // namespace UlmarEngine::Brix
