#include "Toolkit/Examples/Interface/ExampleDragDropItem.h"
#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void ExampleDragDropItem::Describe(Description<ExampleDragDropItem>& type) {
    type.Class<UIDragDropItem>("ExampleDragDropItem");
    type.Field("prefab", &ExampleDragDropItem::prefab);
}

void ExampleDragDropItem::OnDragDropRelease(const Ref<GameObject>& surface) {
    const Ref<ExampleDragDropSurface> ground = surface ? surface->GetComponent<ExampleDragDropSurface>() : nullptr;
    if (!ground || !prefab) {
        UIDragDropItem::OnDragDropRelease(surface);
        return;
    }
    const Ref<Transform> placed = BrixTools::AddChild(surface, prefab)->transform();
    placed->SetLocalScale(surface->transform()->localScale());
    placed->SetPosition(UICamera::lastWorldPosition);
    if (ground->rotatePlacedObject)
        placed->SetRotation(Quaternion::LookRotation(UICamera::lastHit.normal()) * Quaternion::Euler(90, 0, 0));
    BrixTools::Destroy(gameObject());
    OnDragDropEnd();
}

} // namespace UlmarEngine::Brix
