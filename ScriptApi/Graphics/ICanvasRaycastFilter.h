#pragma once
#include "ScriptApi/Graphics/Camera.h"

namespace UlmarEngine {

/// A component that has a say in whether the user interface on its game object and below can be hit.
class ICanvasRaycastFilter {
public:
    static void Describe(Description<ICanvasRaycastFilter>& type) { type.Struct("UlmarEngine.ICanvasRaycastFilter"); }
    virtual bool IsRaycastLocationValid(const Vector2& sp, const Ref<Camera>& eventCamera) const = 0;

protected:
    ~ICanvasRaycastFilter() = default;
};

} // namespace UlmarEngine
