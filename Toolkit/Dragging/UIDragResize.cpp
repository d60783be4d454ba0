/*
 * Resizes a widget from the total movement of the touch since the drag began. OnDragStart stores
 * the widget's plane, position and size together with the touched point, and each OnDrag restores
 * that state before applying the whole distance. If the first ray misses the plane, mDragging
 * isn't set and later drag events have no effect.
 */
#include "Toolkit/Dragging/UIDragResize.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void UIDragResize::Describe(Description<UIDragResize>& type) {
    type.Class<ScriptBehaviour>("UIDragResize");
    type.Field("target", &UIDragResize::target);
    type.Field("pivot", &UIDragResize::pivot);
    type.Field("minWidth", &UIDragResize::minWidth);
    type.Field("minHeight", &UIDragResize::minHeight);
    type.Field("maxWidth", &UIDragResize::maxWidth);
    type.Field("maxHeight", &UIDragResize::maxHeight);
    type.Field("updateAnchors", &UIDragResize::updateAnchors);
    type.Method("OnDragStart", &UIDragResize::OnDragStart);
    type.Method("OnDrag", &UIDragResize::OnDrag);
    type.Method("OnDragEnd", &UIDragResize::OnDragEnd);
}

void UIDragResize::OnDragStart() {
    if (!target) return;
    const Corners corners = target->worldCorners();
    mPlane = Plane(corners[0], corners[1], corners[3]);
    const std::optional<Vector3> hit = DragMath::Intersect(mPlane, UICamera::currentRay());
    if (!hit) return;
    mRayPos = *hit;
    mLocalPos = target->transform()->localPosition();
    mWidth = target->width();
    mHeight = target->height();
    mDragging = true;
}

void UIDragResize::OnDrag() {
    if (!mDragging || !target) return;
    const std::optional<Vector3> hit = DragMath::Intersect(mPlane, UICamera::currentRay());
    if (!hit) return;

    const Ref<Transform> widget = target->transform();
    // Needed because the movement below is a total: drags to 10 and then 20 units must give 20,
    // but without the reset they would add up to 30.
    widget->SetLocalPosition(mLocalPos);
    target->SetDimensions(mWidth, mHeight);

    const Ref<Transform> parent = widget->parent();
    // Both points are converted, which yields the parent's units: under a parent scaled by 0.5, 10
    // world units become 20.
    const Vector3 moved =
        parent ? parent->InverseTransformPoint(*hit) - parent->InverseTransformPoint(mRayPos) : *hit - mRayPos;
    BrixMath::ResizeWidget(target, pivot, moved.x, moved.y, minWidth, minHeight, maxWidth, maxHeight);
    if (updateAnchors) target->BroadcastMessage(FixedTexts::kUpdateAnchorsMessage);
}

} // namespace UlmarEngine::Brix
