#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Rotates a window in proportion to its distance from the middle of the screen.
class WindowAutoYaw : public ScriptBehaviour {
public:
    static void Describe(Description<WindowAutoYaw>& type);

    int updateOrder = 0;  ///< stored, but not used
    Ref<Camera> uiCamera; ///< by default the camera that draws this layer
    float yawAmount = 20; ///< the rotation at the edge of the screen, in degrees

private:
    void OnEnable();
    void OnDisable();
    void Update();

    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix
