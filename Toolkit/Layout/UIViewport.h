#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Fits its camera's viewport between two objects, as another camera sees them. The camera is disabled while topLeft
/// is inactive.
class UIViewport : public ScriptBehaviour {
public:
    static void Describe(Description<UIViewport>& type);

    Ref<Camera> sourceCamera; ///< by default the main camera
    Ref<Transform> topLeft, bottomRight;
    float fullSize = 1; ///< the orthographic size of a viewport as high as the screen

private:
    void Start();
    void LateUpdate();

    Ref<Camera> mCam;
};

} // namespace UlmarEngine::Brix
