// What the object under a pointer is to the event camera, and what scripts may ask about colliders.
#include "ScriptApi/Physics/Collider2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "Toolkit/Events/PointerHit.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UICamera::Raycast(const Ref<MouseOrTouch>& touch) {
    if (!Raycast(Vector3(touch->pos))) mRayHitObject = fallThrough;
    if (!mRayHitObject) mRayHitObject = mGenericHandler;
    touch->last = std::exchange(touch->current, mRayHitObject);
    mLastPos = touch->pos;
}

bool UICamera::Raycast(const Vector3& inPos) {
    const PointerHit found = FindPointerHit(inPos);
    currentCamera = found.camera;
    lastHit = found.hit;
    lastWorldPosition = found.point;
    mRayHitObject = found.go;
    return bool(found.go);
}

bool UICamera::IsVisible(const Vector3& worldPoint, const Ref<GameObject>& go) {
    for (Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go); panel; panel = panel->parentPanel())
        if (!panel->IsVisible(worldPoint)) return false;
    return true;
}

template <class Body> static Ref<Body> FindBodyAbove(Ref<Transform> trans) {
    for (; trans && !trans->GetComponent<UIPanel>(); trans = trans->parent())
        if (Ref<Body> body = trans->GetComponent<Body>()) return body;
    return nullptr;
}
Ref<Rigidbody> UICamera::FindRootRigidbody(Ref<Transform> trans) { return FindBodyAbove<Rigidbody>(trans); }
Ref<Rigidbody2D> UICamera::FindRootRigidbody2D(Ref<Transform> trans) { return FindBodyAbove<Rigidbody2D>(trans); }

bool UICamera::HasCollider(const Ref<GameObject>& go) {
    if (!go) return false;
    if (const Ref<Collider> solid = go->GetComponent<Collider>()) return solid->enabled();
    const Ref<Collider2D> flat = go->GetComponent<Collider2D>();
    return flat && flat->enabled();
}

} // namespace UlmarEngine::Brix
