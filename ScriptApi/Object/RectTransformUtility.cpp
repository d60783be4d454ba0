/*
 * Turns screen points into points on a rectangle's plane, and mirrors or transposes layouts. The
 * conversions build on each other: a screen point becomes a ray, the ray's hit on the plane a
 * world point, and that a local point. Containment and pixel rounding are left to the engine. The
 * flips change a RectTransform through its properties and can descend through its children.
 */
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/Math/Plane.h"

namespace UlmarEngine {
namespace {
Native<bool(const Ref<RectTransform>&, const Vector2&, const Ref<Camera>&)> rectangleContainsScreenPoint{
    "UlmarEngine.RectTransformUtility::INTERNAL_CALL_RectangleContainsScreenPoint"};
Native<Vector2(const Vector2&, const Ref<Transform>&, const Ref<Canvas>&)> pixelAdjustPoint{
    "UlmarEngine.RectTransformUtility::INTERNAL_CALL_PixelAdjustPoint"};
Native<Rect(const Ref<RectTransform>&, const Ref<Canvas>&)> pixelAdjustRect{
    "UlmarEngine.RectTransformUtility::PixelAdjustRect"};

Vector2 GetTransposed(const Vector2& input) { return {input.y, input.x}; }

/// Calls flip for every child that is a RectTransform.
template <class F> void FlipChildren(const Ref<RectTransform>& rect, F flip) {
    // A child that is no RectTransform is passed over, together with all that lies below it.
    for (int32_t i = 0; i < rect->childCount(); ++i)
        if (auto child = rect->GetChild(i).As<RectTransform>()) flip(child);
}
} // namespace

bool RectTransformUtility::RectangleContainsScreenPoint(const Ref<RectTransform>& rect, const Vector2& screenPoint,
                                                        const Ref<Camera>& cam) {
    return rectangleContainsScreenPoint(rect, screenPoint, cam);
}
Vector2 RectTransformUtility::PixelAdjustPoint(const Vector2& point, const Ref<Transform>& elementTransform,
                                               const Ref<Canvas>& canvas) {
    return pixelAdjustPoint(point, elementTransform, canvas);
}
Rect RectTransformUtility::PixelAdjustRect(const Ref<RectTransform>& rectTransform, const Ref<Canvas>& canvas) {
    return pixelAdjustRect(rectTransform, canvas);
}

Ray RectTransformUtility::ScreenPointToRay(const Ref<Camera>& cam, const Vector2& screenPos) {
    // A null or destroyed camera selects the plain case below: a ray straight along z, through the
    // point taken as world x and y.
    if (cam) return cam->ScreenPointToRay({screenPos.x, screenPos.y, 0});
    constexpr float kStartDepth = -100; // before all elements that lie near the plane z = 0
    return {{screenPos.x, screenPos.y, kStartDepth}, {0, 0, 1}};
}
bool RectTransformUtility::ScreenPointToWorldPointInRectangle(const Ref<RectTransform>& rect,
                                                              const Vector2& screenPoint, const Ref<Camera>& cam,
                                                              Vector3& worldPoint) {
    // Set first, so that the caller has a defined value when the ray misses.
    worldPoint = {};
    Ray ray = ScreenPointToRay(cam, screenPoint);
    if (!cam) {
        constexpr float kLargestTilt = 10000; // how far an edge of a tilted window comes forward, in pixels
        // Moves the start back along the ray, from z = -100 to z = -10100. The parts of a tilted
        // rectangle that come nearer than z = -100 would otherwise lie behind the start. The hit
        // is the same point, only its distance grows.
        ray = {ray.GetPoint(-kLargestTilt), ray.direction()};
    }
    float distance;
    // The plane passes through the pivot and has no borders, so a point beside the rectangle hits
    // too. RectangleContainsScreenPoint is the test for the inside.
    if (!Plane(rect->rotation() * Vector3{0, 0, -1}, rect->position()).Raycast(ray, distance)) return false;
    worldPoint = ray.GetPoint(distance);
    return true;
}
bool RectTransformUtility::ScreenPointToLocalPointInRectangle(const Ref<RectTransform>& rect,
                                                              const Vector2& screenPoint, const Ref<Camera>& cam,
                                                              Vector2& localPoint) {
    localPoint = {};
    Vector3 worldPoint;
    if (!ScreenPointToWorldPointInRectangle(rect, screenPoint, cam, worldPoint)) return false;
    const Vector3 local = rect->InverseTransformPoint(worldPoint);
    // The hit lies in the rectangle's own plane, so the local z is zero but for rounding and can
    // be dropped. The result is measured from the pivot.
    localPoint = {local.x, local.y};
    return true;
}

void RectTransformUtility::FlipLayoutOnAxis(const Ref<RectTransform>& rect, int32_t axis, bool keepPositioning,
                                            bool recursive) {
    if (!rect) return;
    // Children are always moved along, whatever the caller chose for the top: keepPositioning
    // holds only for the rectangle it was asked for.
    if (recursive) FlipChildren(rect, [=](auto& child) { FlipLayoutOnAxis(child, axis, false, true); });
    Vector2 pivot = rect->pivot();
    pivot[axis] = 1 - pivot[axis];
    rect->SetPivot(pivot);
    if (keepPositioning) return;
    Vector2 position = rect->anchoredPosition(), anchorMin = rect->anchorMin(), anchorMax = rect->anchorMax();
    // On the flipped axis, a pivot of 0.2, a position of 30 and anchors 0 and 0.25 become 0.8,
    // -30, 0.75 and 1. A second flip restores them.
    position[axis] = -position[axis];
    rect->SetAnchoredPosition(position);
    // Saved because the next line overwrites it. The anchors trade places as they are mirrored,
    // which keeps the minimum below the maximum.
    const float oldMin = anchorMin[axis];
    anchorMin[axis] = 1 - anchorMax[axis];
    anchorMax[axis] = 1 - oldMin;
    rect->SetAnchorMin(anchorMin);
    rect->SetAnchorMax(anchorMax);
}
void RectTransformUtility::FlipLayoutAxes(const Ref<RectTransform>& rect, bool keepPositioning, bool recursive) {
    if (!rect) return;
    if (recursive) FlipChildren(rect, [](auto& child) { FlipLayoutAxes(child, false, true); });
    rect->SetPivot(GetTransposed(rect->pivot()));
    // A size of 200 by 50 becomes 50 by 200. Pivot and size are swapped even with keepPositioning,
    // which spares only the position and the anchors.
    rect->SetSizeDelta(GetTransposed(rect->sizeDelta()));
    if (keepPositioning) return;
    rect->SetAnchoredPosition(GetTransposed(rect->anchoredPosition()));
    rect->SetAnchorMin(GetTransposed(rect->anchorMin()));
    rect->SetAnchorMax(GetTransposed(rect->anchorMax()));
}

} // namespace UlmarEngine
