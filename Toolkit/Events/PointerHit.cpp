/*
 * Finds the object under a screen position. FindPointerHit walks the event cameras in list order,
 * and CastRay selects one of four searches by the camera's event type. The world searches take a
 * single hit and may pass it on from the collider to the object of a rigidbody. The widget
 * searches collect all hits and let KeepTopmost choose among them, by depth and, on a tie, by
 * Covers. The searches share one PointerHit, and the walk ends as soon as its object is set.
 */
#include "Toolkit/Events/PointerHit.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using DepthEntry = UICamera::DepthEntry;

/// The point where the ray meets z = 0, the plane of 2D physics.
static std::optional<Vector3> Intersect2DPlane(const Ray& ray) {
    float distance = 0;
    if (!Plane(Vector3::back(), 0).Raycast(ray, distance)) return std::nullopt;
    return ray.GetPoint(distance);
}

// ---- The world

static void RaycastWorld3D(const Ray& ray, float distance, int mask, PointerHit& found) {
    if (!Physics::Raycast(ray, found.hit, distance, mask)) return;
    found.point = found.hit.point();
    found.go = found.hit.collider()->gameObject();
    if (UICamera::first()->eventsGoToColliders) return;
    if (const Ref<Rigidbody> body = UICamera::FindRootRigidbody(found.go->transform())) found.go = body->gameObject();
}

static void RaycastWorld2D(const Ray& ray, int mask, bool toCollider, PointerHit& found) {
    const std::optional<Vector3> point = Intersect2DPlane(ray);
    const Ref<Collider2D> hit = point ? Physics2D::OverlapPoint(*point, mask) : nullptr;
    if (!hit) return;
    found.point = *point;
    found.go = hit->gameObject();
    if (toCollider) return;
    if (const Ref<Rigidbody2D> body = UICamera::FindRootRigidbody2D(hit->transform())) found.go = body->gameObject();
}

// ---- Widgets

static bool CanBeHit(const DepthEntry& entry) {
    // A widget decides for itself, by its visibility and its optional hitCheck.
    if (const Ref<UIWidget> widget = entry.go->GetComponent<UIWidget>())
        return widget->isVisible() && (widget->hitCheck == nullptr || widget->hitCheck(entry.point));
    const Ref<UIRect> rect = BrixTools::FindInParents<UIRect>(entry.go);
    // An object without a widget follows the nearest UIRect above it, so that the colliders of a
    // faded-out window take no events. Without a UIRect it can be hit.
    return !rect || rect->finalAlpha >= UIWidget::kInvisibleAlpha;
}

/// Of two objects at the same depth, the child covers its parent, since a slot that is only a collider has the depth of
/// its icon. Otherwise the picture that is drawn later covers the other.
static bool Covers(const Ref<GameObject>& candidate, const Ref<GameObject>& other) {
    if (BrixTools::IsChild(other->transform(), candidate->transform())) return true;
    if (BrixTools::IsChild(candidate->transform(), other->transform())) return false;
    const Ref<UIWidget> upper = candidate->GetComponent<UIWidget>(), lower = other->GetComponent<UIWidget>();
    // No drawing order is known here, so the object that was found first stays on top.
    if (!upper || !lower || !upper->drawCall || !lower->drawCall) return false;
    if (upper->panel != lower->panel) return UIPanel::CompareFunc(upper->panel, lower->panel) > 0;
    const List<Ref<UIWidget>>& drawn = upper->panel->widgets;
    // Within one panel, the place in its widget list decides: the widget at index 5 covers the one
    // at index 2.
    return drawn.IndexOf(upper) > drawn.IndexOf(lower);
}

/// Keeps the candidate with the greatest depth that no panel clips. The depth of an only hit is not calculated.
static void KeepTopmost(DepthEntry& topmost, DepthEntry candidate, bool isOnlyHit) {
    constexpr int kAllWidgetsDisabled = INT32_MAX;
    if (!candidate.go || !CanBeHit(candidate)) return;
    candidate.depth = isOnlyHit ? 0 : BrixTools::CalculateRaycastDepth(candidate.go);
    // As the largest int, the marker would beat all real depths if it were not rejected here.
    if (candidate.depth == kAllWidgetsDisabled || (topmost.go && candidate.depth < topmost.depth)) return;
    if (topmost.go && candidate.depth == topmost.depth && !Covers(candidate.go, topmost.go)) return;
    // A clipped candidate leaves the earlier choice in place. Of the depths 3, 7 and 5, with 7
    // clipped, 3 is kept at first and 5 then replaces it.
    if (UICamera::IsVisible(candidate)) topmost = std::move(candidate);
}

static void RaycastWidgets3D(const Ray& ray, float distance, int mask, PointerHit& found) {
    const Array<RaycastHit> hits = Physics::RaycastAll(ray, distance, mask);
    DepthEntry topmost;
    for (const RaycastHit& hit : hits)
        if (hit.collider()) KeepTopmost(topmost, {0, hit, hit.point(), hit.collider()->gameObject()}, hits.size() == 1);
    // Without a topmost widget nothing is written, so the previous hit and point remain in
    // `found`.
    if (topmost.go) found = {found.camera, topmost.hit, topmost.point, topmost.go};
}

static void RaycastWidgets2D(const Ray& ray, int mask, PointerHit& found) {
    const std::optional<Vector3> point = Intersect2DPlane(ray);
    if (!point) return;
    // Set before the search, so the point is reported even where there is no widget.
    // RaycastWorld2D sets it just for a hit.
    found.point = *point;
    const Array<Ref<Collider2D>> hits = Physics2D::OverlapPointAll(*point, mask);
    DepthEntry topmost;
    for (const Ref<Collider2D>& hit : hits)
        if (hit) KeepTopmost(topmost, {0, {}, *point, hit->gameObject()}, hits.size() == 1);
    found.go = topmost.go;
}

// ---- The event cameras

static void CastRay(const UICamera& events, const Ray& ray, float distance, int mask, PointerHit& found) {
    using enum UICamera::EventType;
    switch (events.eventType) {
    case World_3D: return RaycastWorld3D(ray, distance, mask, found);
    case UI_3D: return RaycastWidgets3D(ray, distance, mask, found);
    case World_2D: return RaycastWorld2D(ray, mask, events.eventsGoToColliders, found);
    case UI_2D: return RaycastWidgets2D(ray, mask, found);
    }
}

PointerHit FindPointerHit(const Vector3& screenPosition) {
    // Starts from the previous results. If no camera finds anything, the hit may still be the old
    // one, so callers must go by `go`, which is then null.
    PointerHit found{UICamera::currentCamera, UICamera::lastHit, UICamera::lastWorldPosition, nullptr};
    for (const Ref<UICamera>& events : UICamera::list) {
        if (!BrixTools::GetActive(events) || !events->cachedCamera()) continue;
        // Stored before the tests below, so without a hit the result names the last usable camera
        // that was tried.
        const Ref<Camera> eye = found.camera = events->cachedCamera();
        const Vector3 inView = eye->ScreenToViewportPoint(screenPosition);
        // Written as a negated "inside" test, so that NaN coordinates, for which all these
        // comparisons are false, are skipped too.
        if (!(inView.x >= 0 && inView.x <= 1 && inView.y >= 0 && inView.y <= 1)) continue;

        const float range = events->rangeDistance;
        // A range of 0 or less means the depth of the view: planes at 0.3 and 1000 give 999.7.
        const float distance = range > 0 ? range : eye->farClipPlane() - eye->nearClipPlane();
        // A layer must be both drawn by the camera and accepted for events: 0b0110 and 0b0011
        // leave 0b0010.
        const int mask = eye->cullingMask() & events->eventReceiverMask;
        CastRay(*events, eye->ScreenPointToRay(screenPosition), distance, mask, found);
        // The first camera with a hit wins, so the order of UICamera::list decides which camera's
        // objects take the event.
        if (found.go) break;
    }
    return found;
}

} // namespace UlmarEngine::Brix
