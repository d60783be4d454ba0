#pragma once
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine {

/// A component that can exclude the user interface on and below its game object from raycasts.
class ICanvasRaycastFilter {
public:
    static void Describe(Description<ICanvasRaycastFilter>& type) { type.Struct("UlmarEngine.ICanvasRaycastFilter"); }
    virtual bool IsRaycastLocationValid(const Vector2& sp, const Ref<Camera>& eventCamera) const = 0;

protected:
    ~ICanvasRaycastFilter() = default;
};

} // namespace UlmarEngine
