#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Lets a window sway as it is moved sideways.
class WindowDragTilt : public ScriptBehaviour {
public:
    static void Describe(Description<WindowDragTilt>& type);

    int updateOrder = 0; ///< stored, but not used
    float degrees = 30;  ///< the tilt for each world unit of movement

private:
    void OnEnable();
    void Update();

    Vector3 mLastPos;
    Ref<Transform> mTrans;
    float mAngle = 0;
};

} // namespace UlmarEngine::Brix
