#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Object/RectTransform.h"

namespace UlmarEngine {

class Canvas;

/// Converts between screen points and rectangles of the user interface. The screen is the plane z = 0 if there is no
/// camera.
struct RectTransformUtility {
    static bool RectangleContainsScreenPoint(const Ref<RectTransform>& rect, const Vector2& screenPoint,
                                             const Ref<Camera>& cam);
    static Vector2 PixelAdjustPoint(const Vector2& point, const Ref<Transform>& elementTransform,
                                    const Ref<Canvas>& canvas); ///< rounds to the canvas's pixels
    static void PixelAdjustPoint(const Vector2& point, const Ref<Transform>& elementTransform,
                                 const Ref<Canvas>& canvas, Vector2& output) {
        output = PixelAdjustPoint(point, elementTransform, canvas);
    }
    static Rect PixelAdjustRect(const Ref<RectTransform>& rectTransform, const Ref<Canvas>& canvas);

    static Ray ScreenPointToRay(const Ref<Camera>& cam, const Vector2& screenPos);
    // Return false, and (0, 0), if the ray misses the rectangle's plane.
    static bool ScreenPointToWorldPointInRectangle(const Ref<RectTransform>& rect, const Vector2& screenPoint,
                                                   const Ref<Camera>& cam, Vector3& worldPoint);
    static bool ScreenPointToLocalPointInRectangle(const Ref<RectTransform>& rect, const Vector2& screenPoint,
                                                   const Ref<Camera>& cam, Vector2& localPoint);

    /// Mirrors the layout along one axis, or swaps the two axes; below it too when recursive.
    static void FlipLayoutOnAxis(const Ref<RectTransform>& rect, int32_t axis, bool keepPositioning, bool recursive);
    static void FlipLayoutAxes(const Ref<RectTransform>& rect, bool keepPositioning, bool recursive);
};

} // namespace UlmarEngine
