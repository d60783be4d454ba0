#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns a window the more, the nearer it is to a side of the screen.
class WindowAutoYaw : public ScriptBehaviour {
public:
    static void Describe(Description<WindowAutoYaw>& type);

    int updateOrder = 0;  ///< stored, but not used
    Ref<Camera> uiCamera; ///< found by the layer when null
    float yawAmount = 20; ///< degrees, at the side

private:
    void OnEnable();
    void OnDisable();
    void Update();

    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix
