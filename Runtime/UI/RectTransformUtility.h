#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Vector2.h"

class Camera;
class Transform;

namespace UI {

class Canvas;
class RectTransform;

namespace RectTransformUtility {
/// Points on an edge are inside. Without a camera, world x and y are screen pixels. Returns true for a null rectangle.
bool RectangleContainsScreenPoint(RectTransform* rect, const Vector2f& screenPoint, const Camera* camera);

// Both snap to the canvas's pixels, in the element's local space. The offsets of the element's ancestors are snapped
// first, each by itself, so that the elements of a moving panel all jump at the same moment. Without a canvas, or with
// one in world space, the values are returned unchanged.
Vector2f PixelAdjustPoint(const Vector2f& point, const Transform* element, const Canvas* canvas);
Rectf PixelAdjustRect(RectTransform* rect, const Canvas* canvas);
} // namespace RectTransformUtility

} // namespace UI
