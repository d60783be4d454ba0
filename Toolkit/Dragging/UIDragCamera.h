#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIDraggableCamera;

/// Passes the presses, drags and wheel turns of its collider on to a draggable camera.
class UIDragCamera : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragCamera>& type);

    Ref<UIDraggableCamera> draggableCamera; ///< by default the nearest one above

private:
    void Awake();
    void OnPress(bool isPressed);
    void OnDrag(Vector2 delta);
    void OnScroll(float delta);
    bool IsConnected() const { return draggableCamera && isActiveAndEnabled(); }
};

} // namespace UlmarEngine::Brix
