/*
 * Keeps at most one model at its point and replaces it when a different prefab is attached.
 */
#include "Toolkit/Examples/Inventory/InvAttachmentPoint.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

void InvAttachmentPoint::Describe(Description<InvAttachmentPoint>& type) {
    type.Class<ScriptBehaviour>("InvAttachmentPoint");
    type.Field("slot", &InvAttachmentPoint::slot);
}

Ref<GameObject> InvAttachmentPoint::Attach(const Ref<GameObject>& prefab) {
    if (prefab == mPrefab) return mChild;
    mPrefab = prefab;
    // mChild is cleared along with the old model, so a null prefab leaves the point empty and a
    // later call can't return the destroyed object.
    if (mChild) Destroy(std::exchange(mChild, nullptr));
    if (!prefab) return nullptr;

    const Ref<Transform> point = transform();
    mChild = Instantiate(prefab, point->position(), point->rotation());
    const Ref<Transform> model = mChild->transform();
    model->SetParent(point);
    // Resetting the local values after SetParent makes the model follow the point's own position,
    // rotation and scale, whatever the prefab had.
    model->SetLocalPosition({});
    model->SetLocalRotation(Quaternion::identity());
    model->SetLocalScale(Vector3::one());
    return mChild;
}

} // namespace UlmarEngine::Brix
