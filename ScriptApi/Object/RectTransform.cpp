/*
 * Reads and writes the layout of a rectangle, whose values the engine holds: each getter asks for
 * the present one and each setter hands over a whole vector. The corner and sizing methods are
 * worked out here from those properties. To change one axis, they read the vector, replace one
 * component and write it back, so that the other axis keeps its value.
 */
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
namespace {
template <class T> using RectTransformGetter = Native<T(const RectTransform*)>;
using RectTransformSetter = Native<void(RectTransform*, const Vector2&)>;

// The rectangle has no setter, because it follows from the parent's rectangle, the anchors, the
// size and the pivot.
RectTransformGetter<Rect> getRect{"UlmarEngine.RectTransform::INTERNAL_get_rect"};
RectTransformGetter<Vector2> getAnchorMin{"UlmarEngine.RectTransform::INTERNAL_get_anchorMin"};
RectTransformSetter setAnchorMin{"UlmarEngine.RectTransform::INTERNAL_set_anchorMin"};
RectTransformGetter<Vector2> getAnchorMax{"UlmarEngine.RectTransform::INTERNAL_get_anchorMax"};
RectTransformSetter setAnchorMax{"UlmarEngine.RectTransform::INTERNAL_set_anchorMax"};
RectTransformGetter<Vector2> getAnchoredPosition{"UlmarEngine.RectTransform::INTERNAL_get_anchoredPosition"};
RectTransformSetter setAnchoredPosition{"UlmarEngine.RectTransform::INTERNAL_set_anchoredPosition"};
RectTransformGetter<Vector2> getSizeDelta{"UlmarEngine.RectTransform::INTERNAL_get_sizeDelta"};
RectTransformSetter setSizeDelta{"UlmarEngine.RectTransform::INTERNAL_set_sizeDelta"};
RectTransformGetter<Vector2> getPivot{"UlmarEngine.RectTransform::INTERNAL_get_pivot"};
RectTransformSetter setPivot{"UlmarEngine.RectTransform::INTERNAL_set_pivot"};
} // namespace

RectTransform::ReapplyDrivenProperties RectTransform::reapplyDrivenProperties;

void RectTransform::Describe(Description<RectTransform>& type) {
    type.Class<Transform>("UlmarEngine.RectTransform");
    // The delegate is static and would otherwise outlive the scripts that set it, so it is cleared
    // with the other statics.
    type.ResetStatics([] { reapplyDrivenProperties = nullptr; });
    type.Property("rect", &RectTransform::rect);
    type.Property("anchorMin", &RectTransform::anchorMin, &RectTransform::SetAnchorMin);
    type.Property("anchorMax", &RectTransform::anchorMax, &RectTransform::SetAnchorMax);
    type.Property("anchoredPosition", &RectTransform::anchoredPosition, &RectTransform::SetAnchoredPosition);
    type.Property("sizeDelta", &RectTransform::sizeDelta, &RectTransform::SetSizeDelta);
    type.Property("pivot", &RectTransform::pivot, &RectTransform::SetPivot);
    // The engine finds this private method by the name given here, so the two must change
    // together.
    type.Method("SendReapplyDrivenProperties", &RectTransform::SendReapplyDrivenProperties);
    type.Method("SetInsetAndSizeFromParentEdge", &RectTransform::SetInsetAndSizeFromParentEdge);
    type.Method("SetSizeWithCurrentAnchors", &RectTransform::SetSizeWithCurrentAnchors);
}

Rect RectTransform::rect() const { return getRect(this); }
Vector2 RectTransform::anchorMin() const { return getAnchorMin(this); }
void RectTransform::SetAnchorMin(const Vector2& anchor) { setAnchorMin(this, anchor); }
Vector2 RectTransform::anchorMax() const { return getAnchorMax(this); }
void RectTransform::SetAnchorMax(const Vector2& anchor) { setAnchorMax(this, anchor); }
Vector2 RectTransform::anchoredPosition() const { return getAnchoredPosition(this); }
void RectTransform::SetAnchoredPosition(const Vector2& position) { setAnchoredPosition(this, position); }
Vector2 RectTransform::sizeDelta() const { return getSizeDelta(this); }
void RectTransform::SetSizeDelta(const Vector2& size) { setSizeDelta(this, size); }
Vector2 RectTransform::pivot() const { return getPivot(this); }
void RectTransform::SetPivot(const Vector2& pivot) { setPivot(this, pivot); }

// A short array is reported and left as it was. A rectangle from (-50, -20) to (50, 20) gives
// (-50, -20), (-50, 20), (50, 20), (50, -20), all with z = 0.
void RectTransform::GetLocalCorners(Array<Vector3>& fourCorners) const {
    if (fourCorners.Count() < 4) return Debug::LogError("GetLocalCorners needs an array with room for four corners.");
    Rect r = rect();
    fourCorners[0] = {r.xMin(), r.yMin(), 0};
    fourCorners[1] = {r.xMin(), r.yMax(), 0};
    fourCorners[2] = {r.xMax(), r.yMax(), 0};
    fourCorners[3] = {r.xMax(), r.yMin(), 0};
}
void RectTransform::GetWorldCorners(Array<Vector3>& fourCorners) const {
    // Tested here as well as in GetLocalCorners, because the loop below would otherwise index a
    // short array after that method had returned early.
    if (fourCorners.Count() < 4) return Debug::LogError("GetWorldCorners needs an array with room for four corners.");
    GetLocalCorners(fourCorners);
    auto self = transform();
    // Converts in place: the array holds the local corners until each is overwritten by its world
    // position.
    for (int i = 0; i < 4; ++i) fourCorners[i] = self->TransformPoint(fourCorners[i]);
}

// For the right edge with inset 10, size 100 and pivot 0.5, both anchors go to 1 on the horizontal
// axis and the position becomes -10 - 0.5 * 100 = -60. The rectangle then reaches from 110 to 10
// units left of the parent's right edge. For the left edge the same numbers give 10 + 50 = 60.
void RectTransform::SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size) {
    const int axis = int(edge == Edge::Top || edge == Edge::Bottom ? Axis::Vertical : Axis::Horizontal);
    const bool isFarEdge = edge == Edge::Top || edge == Edge::Right;
    const auto replaced = [axis](Vector2 value, float onAxis) {
        value[axis] = onAxis;
        return value;
    };
    // With both anchors at the same point, the parent's size adds nothing on this axis, and
    // sizeDelta is the whole size.
    const float anchor = isFarEdge ? 1 : 0;
    SetAnchorMin(replaced(anchorMin(), anchor));
    SetAnchorMax(replaced(anchorMax(), anchor));
    SetSizeDelta(replaced(sizeDelta(), size));

    const float pivotOnAxis = pivot()[axis];
    // The position is that of the pivot, so the part of the size between the edge and the pivot is
    // added to the inset. Towards a far edge, inward is negative.
    const float position = isFarEdge ? -inset - (1 - pivotOnAxis) * size : inset + pivotOnAxis * size;
    SetAnchoredPosition(replaced(anchoredPosition(), position));
}
void RectTransform::SetSizeWithCurrentAnchors(Axis axis, float size) {
    const int i = int(axis);
    Vector2 delta = sizeDelta();
    // Takes off what the anchors already span. In a parent 400 wide, anchors at 0.25 and 0.75 span
    // 200, so a size of 300 needs a delta of 100, and a size of 150 one of -50.
    delta[i] = size - GetParentSize()[i] * (anchorMax()[i] - anchorMin()[i]);
    SetSizeDelta(delta);
}
// Without a parent that is a RectTransform the size is zero, and SetSizeWithCurrentAnchors then
// stores the wanted size unchanged.
Vector2 RectTransform::GetParentSize() const {
    auto above = parent().As<RectTransform>();
    return above ? above->rect().size() : Vector2();
}

void RectTransform::SendReapplyDrivenProperties(Ref<RectTransform> driven) {
    // Does nothing while no layout code has set the delegate.
    if (reapplyDrivenProperties != nullptr) reapplyDrivenProperties(driven);
}

} // namespace UlmarEngine
