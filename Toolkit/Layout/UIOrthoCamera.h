#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Makes one unit of its camera's world a pixel of the screen. A UI has either this or a UIRoot.
class UIOrthoCamera : public ScriptBehaviour {
public:
    static void Describe(Description<UIOrthoCamera>& type);

private:
    void Start();
    void Update();

    Ref<Camera> mCam;
    Ref<Transform> mTrans;
};

} // namespace UlmarEngine::Brix
