#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns a transform about the vertical while this game object is dragged. Such a touch doesn't click.
class SpinWithMouse : public ScriptBehaviour {
public:
    static void Describe(Description<SpinWithMouse>& type);

    Ref<Transform> target; ///< by default this transform
    float speed = 1;

private:
    void OnDrag(Vector2 delta);
};

} // namespace UlmarEngine::Brix
