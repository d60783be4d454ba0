#include "Toolkit/Events/Reach.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/PointerHit.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

bool Reach::IsHidden(const Ref<GameObject>& go) {
    const Ref<UIRect> rect = BrixTools::FindInParents<UIRect>(go);
    return (rect && rect->finalAlpha == 0) || !BrixTools::HasSpace(go->transform());
}

bool Reach::IsAbove(const Ref<GameObject>& go, const Ref<GameObject>& other) {
    const Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go), below = BrixTools::FindInParents<UIPanel>(other);
    const Ref<UICamera> events = UICamera::FindCameraForLayer(go->layer()),
                        eventsBelow = UICamera::FindCameraForLayer(other->layer());
    if (!panel || !below || !events || !eventsBelow) return false;
    const int order = UICamera::CompareFunc(events, eventsBelow);
    return order < 0 || (order == 0 && panel->depth() > below->depth());
}

bool Reach::IsOutOfReach(const Ref<GameObject>& go) {
    if (IsHidden(go)) return true;
    const Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go);
    const Ref<UICamera> events = UICamera::FindCameraForLayer(go->layer());
    if (!panel || !events) return false;
    const Ref<UIWidget> widget = go->GetComponent<UIWidget>();
    Vector3 center = widget ? widget->worldCenter() : go->transform()->position();
    if (!UICamera::IsVisible(center, go)) {
        const Corners window = panel->worldCorners();
        center = (window[0] + window[2]) * 0.5f;
    }

    const Vector2 place(events->cachedCamera()->WorldToScreenPoint(center));
    const Ref<GameObject> top = FindPointerHit(Vector3(place)).go;
    return top && !IsHidden(top) && IsAbove(top, go) && !BrixTools::IsChild(go->transform(), top->transform());
}

} // namespace UlmarEngine::Brix
