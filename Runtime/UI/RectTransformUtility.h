#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Vector2.h"

class Camera;
class Transform;

namespace UI {

class Canvas;
class RectTransform;

namespace RectTransformUtility {
/// The edges are inside. Without a camera, world x and y are screen pixels. True for a null rectangle.
bool RectangleContainsScreenPoint(RectTransform* rect, const Vector2f& screenPoint, const Camera* camera);

// Both take and give the element's own space, and snap to the canvas's pixels. The offsets of the element's ancestors
// are snapped first, each by itself, so that the elements of a moving panel all jump at the same moment. Without a
// canvas, or on one in the world, nothing changes.
Vector2f PixelAdjustPoint(const Vector2f& point, const Transform* element, const Canvas* canvas);
Rectf PixelAdjustRect(RectTransform* rect, const Canvas* canvas);
} // namespace RectTransformUtility

} // namespace UI
