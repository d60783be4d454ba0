// The part of BrixMath that measures, moves and resizes objects of the scene.
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Object/DueDestruction.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Buttons/ButtonTweens.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// Bounds

namespace {
/// The box around the corners of rects, in a space of its own.
class CornerBox {
public:
    // Each corner is converted before it is compared, so a rotated rect gives the upright box
    // around its turned corners, not a turned box.
    void Add(const Corners& corners, const Matrix4x4& toBox) {
        for (const Vector3& corner : corners) {
            const Vector3 point = toBox.MultiplyPoint3x4(corner);
            // The first point replaces both limits. Comparing it with the initial zeros would pull
            // the origin into each box. The flag is cleared only after both limits have read it.
            m_Min = m_IsEmpty ? point : Vector3::Min(m_Min, point);
            m_Max = m_IsEmpty ? point : Vector3::Max(m_Max, point);
            m_IsEmpty = false;
        }
    }
    // With nothing added, the result has no size and lies at whenEmpty.
    Bounds ToBounds(const Vector3& whenEmpty = {}) const {
        Bounds bounds(whenEmpty, Vector3::zero());
        if (!m_IsEmpty) bounds.SetMinMax(m_Min, m_Max);
        return bounds;
    }

private:
    Vector3 m_Min, m_Max;
    bool m_IsEmpty = true;
};
} // namespace

// World corners need no conversion, hence the identity. If no enabled widget is found, the bounds
// have no size and lie at the transform's own position.
Bounds BrixMath::CalculateAbsoluteWidgetBounds(const Ref<Transform>& trans) {
    if (!trans) return {};
    CornerBox box;
    for (const Ref<UIWidget>& w : trans->GetComponentsInChildren<UIWidget>())
        if (w->enabled()) box.Add(w->worldCorners(), Matrix4x4::identity());
    return box.ToBounds(trans->position());
}

/// What grows by a tween, such as a row that pops up, counts at the size that it will have, and a button that grows
/// under the hand at the one that it has without.
static void AddWidgets(CornerBox& box, const Transform& content, const Matrix4x4& toBox, bool considerInactive,
                       bool isRoot, bool considerChildren) {
    const Ref<GameObject> go = content.gameObject();
    // Objects to be destroyed stay in the hierarchy until the frame ends, so they are left out
    // here, even with considerInactive. Returning skips the whole branch below the object as well.
    if (IsDueToBeDestroyed(*go) || (!considerInactive && !BrixTools::GetActive(go))) return;
    // The panel on the content itself is passed over. Its clip region would otherwise stand for
    // the content that is to be measured.
    if (const Ref<UIPanel> panel = isRoot ? nullptr : content.GetComponent<UIPanel>()) {
        // A disabled panel takes everything below it out of the measurement.
        if (!panel->enabled()) return;
        // A clipping panel counts as its clip region, and the walk stops there: what is scrolled
        // out of view must not enlarge the box.
        if (panel->clipping() != UIPanel::Clipping::None) return box.Add(panel->localCorners(), toBox);
    }
    // considerChildren matters just for the content itself, because the recursive call passes
    // true. Even when it is false, the children are visited if the content has no enabled widget.
    if (const Ref<UIWidget> w = content.GetComponent<UIWidget>(); w && w->enabled()) {
        box.Add(w->localCorners(), toBox);
        if (!considerChildren) return;
    }
    for (const Ref<Transform>& child : content) {
        // The matrix is put together by hand because localToWorldMatrix would contain the scale of
        // a running tween.
        const Matrix4x4 toParent =
            Matrix4x4::TRS(child->localPosition(), child->localRotation(), TweenGrowth::GetRestScale(child));
        // The child's matrix applies first, then the way from the parent to the box. With a child
        // at x = 10 and a rest scale of 2, its point x = 5 lies at x = 20 in the parent.
        AddWidgets(box, *child, toBox * toParent, considerInactive, false, true);
    }
}

Bounds BrixMath::CalculateRelativeWidgetBounds(const Ref<Transform>& trans, bool considerInactive) {
    return CalculateRelativeWidgetBounds(trans, trans, considerInactive);
}

Bounds BrixMath::CalculateRelativeWidgetBounds(const Ref<Transform>& relativeTo, const Ref<Transform>& content,
                                               bool considerInactive, bool considerChildren) {
    if (!relativeTo || !content) return {};
    CornerBox box;
    // Measuring content in its own space needs no world matrices, so it works even while the scale
    // is 0 and no inverse exists. Otherwise the content's current scale counts, and rest scales
    // apply only to what lies below it.
    const Matrix4x4 toBox = relativeTo == content ? Matrix4x4::identity()
                                                  : relativeTo->worldToLocalMatrix() * content->localToWorldMatrix();
    AddWidgets(box, *content, toBox, considerInactive, true, considerChildren);
    return box.ToBounds();
}

// Moving and resizing

void BrixMath::MoveRect(const Ref<UIRect>& rect, float x, float y) {
    // Halves round up, so the rect moves by whole units: 2.5 becomes 3, and -2.5 becomes -2.
    const Vector3 move{Mathf::Floor(x + 0.5f), Mathf::Floor(y + 0.5f), 0};
    rect->cachedTransform()->SetLocalPosition(rect->cachedTransform()->localPosition() + move);
    // An anchored edge takes its place from its target plus this offset. Unless the offset moves
    // along, UpdateAnchors would put the rect back. The sum is made in double because a float
    // can't hold each int above 16777216.
    const auto follow = [](UIRect::AnchorPoint& anchor, float by) {
        if (anchor.target) anchor.absolute = Saturated<int>(double(anchor.absolute) + by);
    };
    follow(rect->leftAnchor, move.x);
    follow(rect->rightAnchor, move.x);
    follow(rect->bottomAnchor, move.y);
    follow(rect->topAnchor, move.y);
    rect->UpdateAnchors();
}

// What x and y mean depends on the pivot. For the centre they are the wanted width and height; for
// any other pivot they are the distance by which that handle was dragged.
void BrixMath::ResizeWidget(const Ref<UIWidget>& w, UIWidget::Pivot pivot, float x, float y, int minWidth,
                            int minHeight, int maxWidth, int maxHeight) {
    Vector2 low, high; // how far the left and bottom, and the right and top edges move
    if (pivot == UIWidget::Pivot::Center) {
        // Half of the change goes to each side. A width of 100 with x = 108 changes by 8, so the
        // right edge moves by 4 and the left one by -4.
        high = Vector2{float(EvenBelow(Mathf::RoundToInt(x - float(w->width())))),
                       float(EvenBelow(Mathf::RoundToInt(y - float(w->height()))))} /
               2;
        // Without a change, position, size and anchors stay untouched, and limits are not applied
        // either.
        if (high == Vector2::zero()) return;
        low = -high;
    } else {
        // The drag comes in the parent's axes. Turning it back by the widget's rotation gives the
        // part along each of its own edges.
        const Vector3 drag = Quaternion::Inverse(w->cachedTransform()->localRotation()) * Vector3{x, y, 0};
        const Vector2 handle = GetPivotOffset(pivot);
        // A handle at 0 moves the left or bottom edge, and one at 1 the right or top edge. At 0.5
        // on an axis neither moves, so a side handle changes one dimension only.
        low = {handle.x == 0 ? drag.x : 0, handle.y == 0 ? drag.y : 0};
        high = {handle.x == 1 ? drag.x : 0, handle.y == 1 ? drag.y : 0};
    }
    AdjustWidget(w, low.x, low.y, high.x, high.y, minWidth, minHeight, maxWidth, maxHeight);
}

namespace {
struct AdjustedAxis {
    int size;
    float pivotMove;  // how far the pivot moves with the edges
    float correction; // keeps the other edge in place where a limit stops the dragged one
};
} // namespace

// Example: size 100, pivot 0, the low edge dragged by 30, minimum 80. Wanted is 70, allowed 80,
// refused 10. The pivot moves by 30 and the correction is -10, so the low edge ends at 20 and the
// high edge stays at 100.
static AdjustedAxis AdjustAxis(int size, float pivot, float lowMove, float highMove, int minSize, int maxSize) {
    const bool isCentered = pivot == 0.5f; // its size stays even, so that its edges stay on whole units
    int low = BrixMath::RoundHalfUp(lowMove), high = BrixMath::RoundHalfUp(highMove);
    // With one edge still, a centred pivot moves by half of the other edge's move. An even move
    // keeps that whole: 6 moves it by 3.
    if (isCentered && (low == 0 || high == 0)) {
        low = BrixMath::EvenBelow(low);
        high = BrixMath::EvenBelow(high);
    }
    // The sum is made in 64 bits because large sizes and moves can exceed an int. The cast below
    // is in range, as the value is then at least minSize and at most maxSize.
    const int64_t wanted = int64_t(size) + high - low;
    const int allowed = wanted < minSize ? minSize : int(std::min<int64_t>(wanted, maxSize));
    // Positive where the minimum kept the size larger than wanted, negative where the maximum cut
    // it.
    const float refused = float(allowed - wanted);
    return {isCentered ? BrixMath::EvenBelow(allowed) : allowed, BrixMath::Lerp(float(low), float(high), pivot),
            low != 0 ? -refused * (1 - pivot) : refused * pivot};
}

void BrixMath::AdjustWidget(const Ref<UIWidget>& w, float left, float bottom, float right, float top, int minWidth,
                            int minHeight, int maxWidth, int maxHeight) {
    const Vector2 pivot = w->pivotOffset();
    // The stricter of the caller's minimum and the widget's own applies.
    const AdjustedAxis x = AdjustAxis(w->width(), pivot.x, left, right, std::max(minWidth, w->minWidth()), maxWidth);
    const AdjustedAxis y =
        AdjustAxis(w->height(), pivot.y, bottom, top, std::max(minHeight, w->minHeight()), maxHeight);

    const Ref<Transform> own = w->cachedTransform();
    const Quaternion rotation = own->localRotation();
    // Both moves run along the widget's own axes, while the local position is in the parent's, so
    // they are turned by the rotation first.
    const Vector2 move = rotation * Vector3{x.pivotMove, y.pivotMove, 0};
    const Vector3 position = own->localPosition() + Vector3(move) + rotation * Vector3{x.correction, y.correction, 0};
    own->SetLocalPosition(position);
    w->SetDimensions(x.size, y.size);

    const Vector2 size{float(x.size), float(y.size)};
    // The position is that of the pivot, so the pivot's share of the size leads back to the lower
    // left corner. At (50, 20) with a centred pivot and a size of 100 by 40, the corner is (0, 0).
    const Vector2 corner = Vector2(position) - Vector2::Scale(pivot, size);
    w->MoveAnchorsTo(corner.x, corner.y, corner.x + size.x, corner.y + size.y);
}

// Between the screen, the world and the UI

static Ref<Camera> FindCameraOf(const Ref<Transform>& t) {
    return BrixTools::FindCameraForLayer(t->gameObject()->layer());
}

// The layer of seen chooses the camera, and space the coordinates of the result. Without a camera,
// the position comes back unconverted, in screen pixels.
static Vector2 ScreenToLocal(const Vector2& pos, const Ref<Transform>& seen, const Ref<Transform>& space) {
    if (const Ref<Camera> camera = FindCameraOf(seen))
        return space->InverseTransformPoint(camera->ScreenToWorldPoint(pos));
    Debug::LogWarning("No camera draws layer " + Script::ToString(seen->gameObject()->layer()));
    return pos;
}

Vector2 BrixMath::ScreenToPixels(const Vector2& pos, const Ref<Transform>& relativeTo) {
    return ScreenToLocal(pos, relativeTo, relativeTo);
}

Vector2 BrixMath::ScreenToParentPixels(const Vector2& pos, const Ref<Transform>& relativeTo) {
    const Ref<Transform> parent = relativeTo->parent();
    // The camera is still that of the object itself, even if its parent is on another layer.
    // Without a parent, its own space is used.
    return ScreenToLocal(pos, relativeTo, parent ? parent : relativeTo);
}

// The viewport links the two cameras: a point in the middle of one view lands in the middle of the
// other. The result fits as a local position of relativeTo, and is in world space if that is null
// or has no parent.
Vector3 BrixMath::WorldToLocalPoint(const Vector3& worldPos, const Ref<Camera>& worldCam, const Ref<Camera>& uiCam,
                                    const Ref<Transform>& relativeTo) {
    const Vector3 point = uiCam->ViewportToWorldPoint(worldCam->WorldToViewportPoint(worldPos));
    const Ref<Transform> parent = relativeTo ? relativeTo->parent() : nullptr;
    return parent ? parent->InverseTransformPoint(point) : point;
}

void BrixMath::OverlayPosition(const Ref<Transform>& trans, const Vector3& worldPos, const Ref<Camera>& worldCam,
                               const Ref<Camera>& myCam) {
    Vector3 seen = worldCam->WorldToViewportPoint(worldPos);
    constexpr float kOutOfView = -10;                                 // in widths of the view
    // Dividing by a negative depth mirrors a point behind a perspective camera back into view, so
    // it is moved far to the left instead. An orthographic camera doesn't divide by depth.
    const bool isMirrored = seen.z <= 0 && !worldCam->orthographic(); // it lies behind the camera
    if (isMirrored) seen.x = kOutOfView;
    // The transform keeps its own distance: the point's may lie beyond what the UI's camera shows.
    seen.z = myCam->WorldToViewportPoint(trans->position()).z;
    const Vector3 point = myCam->ViewportToWorldPoint(seen);
    const Ref<Transform> parent = trans->parent();
    trans->SetLocalPosition(parent ? parent->InverseTransformPoint(point) : point);
}

void BrixMath::OverlayPosition(const Ref<Transform>& trans, const Vector3& worldPos, const Ref<Camera>& worldCam) {
    // If no camera draws the transform's layer, it stays where it is.
    if (const Ref<Camera> myCam = FindCameraOf(trans)) OverlayPosition(trans, worldPos, worldCam, myCam);
}

void BrixMath::OverlayPosition(const Ref<Transform>& trans, const Ref<Transform>& target) {
    // The target's layer chooses the world camera, then the overload above finds the one of the
    // transform.
    if (const Ref<Camera> worldCam = FindCameraOf(target)) OverlayPosition(trans, target->position(), worldCam);
}

} // namespace UlmarEngine::Brix
