// Finding the object under a pointer.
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

void UICamera::Raycast(const Ref<MouseOrTouch>& touch) {
    if (!Raycast(Vector3(touch->pos))) mRayHitObject = fallThrough;
    if (!mRayHitObject) mRayHitObject = mGenericHandler;
    touch->last = std::exchange(touch->current, mRayHitObject);
    mLastPos = touch->pos;
}

bool UICamera::Raycast(const Vector3& inPos) {
    const PointerHit found = FindHit(inPos);
    currentCamera = found.camera;
    lastHit = found.hit;
    lastWorldPosition = found.point;
    mRayHitObject = found.go;
    return bool(found.go);
}

UICamera::PointerHit UICamera::FindHit(const Vector3& inPos) {
    PointerHit found{currentCamera, lastHit, lastWorldPosition, nullptr};
    for (const Ref<UICamera>& events : list) {
        if (!BrixTools::GetActive(events) || !events->cachedCamera()) continue;
        const Ref<Camera> eye = found.camera = events->cachedCamera();
        const Vector3 inView = eye->ScreenToViewportPoint(inPos);
        if (!(inView.x >= 0 && inView.x <= 1 && inView.y >= 0 && inView.y <= 1)) continue;

        const float range = events->rangeDistance;
        const float distance = range > 0 ? range : eye->farClipPlane() - eye->nearClipPlane();
        events->CastRay(eye->ScreenPointToRay(inPos), distance, eye->cullingMask() & events->eventReceiverMask, found);
        if (found.go) break;
    }
    return found;
}

void UICamera::CastRay(const Ray& ray, float distance, int mask, PointerHit& found) {
    switch (eventType) {
    case EventType::World_3D: RaycastWorld3D(ray, distance, mask, found); break;
    case EventType::UI_3D: RaycastWidgets3D(ray, distance, mask, found); break;
    case EventType::World_2D: RaycastWorld2D(ray, mask, found); break;
    case EventType::UI_2D: RaycastWidgets2D(ray, mask, found); break;
    }
}

/// The point where the ray meets z = 0, the plane of 2D physics.
static std::optional<Vector3> Intersect2DPlane(const Ray& ray) {
    float distance = 0;
    if (!Plane(Vector3::back(), 0).Raycast(ray, distance)) return std::nullopt;
    return ray.GetPoint(distance);
}

// ---- The world

template <class Body> static Ref<Body> FindBodyAbove(Ref<Transform> trans) {
    for (; trans && !trans->GetComponent<UIPanel>(); trans = trans->parent())
        if (Ref<Body> body = trans->GetComponent<Body>()) return body;
    return nullptr;
}
Ref<Rigidbody> UICamera::FindRootRigidbody(Ref<Transform> trans) { return FindBodyAbove<Rigidbody>(trans); }
Ref<Rigidbody2D> UICamera::FindRootRigidbody2D(Ref<Transform> trans) { return FindBodyAbove<Rigidbody2D>(trans); }

void UICamera::RaycastWorld3D(const Ray& ray, float distance, int mask, PointerHit& found) {
    if (!Physics::Raycast(ray, found.hit, distance, mask)) return;
    found.point = found.hit.point();
    found.go = found.hit.collider()->gameObject();
    if (first()->eventsGoToColliders) return;
    if (const Ref<Rigidbody> body = FindRootRigidbody(found.go->transform())) found.go = body->gameObject();
}

void UICamera::RaycastWorld2D(const Ray& ray, int mask, PointerHit& found) const {
    const std::optional<Vector3> point = Intersect2DPlane(ray);
    const Ref<Collider2D> hit = point ? Physics2D::OverlapPoint(*point, mask) : nullptr;
    if (!hit) return;
    found.point = *point;
    found.go = hit->gameObject();
    if (eventsGoToColliders) return;
    if (const Ref<Rigidbody2D> body = FindRootRigidbody2D(hit->transform())) found.go = body->gameObject();
}

// ---- Widgets

static bool CanBeHit(const DepthEntry& entry) {
    if (const Ref<UIWidget> widget = entry.go->GetComponent<UIWidget>())
        return widget->isVisible() && (widget->hitCheck == nullptr || widget->hitCheck(entry.point));
    const Ref<UIRect> rect = BrixTools::FindInParents<UIRect>(entry.go);
    return !rect || rect->finalAlpha >= UIWidget::kInvisibleAlpha;
}

bool UICamera::IsVisible(const Vector3& worldPoint, const Ref<GameObject>& go) {
    for (Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go); panel; panel = panel->parentPanel())
        if (!panel->IsVisible(worldPoint)) return false;
    return true;
}

/// Keeps the candidate with the greatest depth that no panel clips. Of equal ones it is the first, unless the other
/// lies below it in the hierarchy: a slot that is only a collider has the depth of its icon. The depth of an only hit
/// is not calculated.
static void KeepTopmost(DepthEntry& topmost, DepthEntry candidate, bool isOnlyHit) {
    constexpr int kAllWidgetsDisabled = INT32_MAX;
    if (!candidate.go || !CanBeHit(candidate)) return;
    candidate.depth = isOnlyHit ? 0 : BrixTools::CalculateRaycastDepth(candidate.go);
    if (candidate.depth == kAllWidgetsDisabled || (topmost.go && candidate.depth < topmost.depth)) return;
    if (topmost.go && candidate.depth == topmost.depth &&
        !BrixTools::IsChild(topmost.go->transform(), candidate.go->transform()))
        return;
    if (UICamera::IsVisible(candidate)) topmost = std::move(candidate);
}

void UICamera::RaycastWidgets3D(const Ray& ray, float distance, int mask, PointerHit& found) {
    const Array<RaycastHit> hits = Physics::RaycastAll(ray, distance, mask);
    DepthEntry topmost;
    for (const RaycastHit& hit : hits)
        if (hit.collider()) KeepTopmost(topmost, {0, hit, hit.point(), hit.collider()->gameObject()}, hits.size() == 1);
    if (topmost.go) found = {found.camera, topmost.hit, topmost.point, topmost.go};
}

void UICamera::RaycastWidgets2D(const Ray& ray, int mask, PointerHit& found) {
    const std::optional<Vector3> point = Intersect2DPlane(ray);
    if (!point) return;
    found.point = *point;
    const Array<Ref<Collider2D>> hits = Physics2D::OverlapPointAll(*point, mask);
    DepthEntry topmost;
    for (const Ref<Collider2D>& hit : hits)
        if (hit) KeepTopmost(topmost, {0, {}, *point, hit->gameObject()}, hits.size() == 1);
    found.go = topmost.go;
}

bool UICamera::HasCollider(const Ref<GameObject>& go) {
    if (!go) return false;
    if (const Ref<Collider> solid = go->GetComponent<Collider>()) return solid->enabled();
    const Ref<Collider2D> flat = go->GetComponent<Collider2D>();
    return flat && flat->enabled();
}

} // namespace UlmarEngine::Brix
