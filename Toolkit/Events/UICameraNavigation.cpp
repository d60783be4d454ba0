// What keys and pads highlight: where they begin, and that they stay within a dialogue that covers the rest.
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

// ---- What is in reach

bool UICamera::IsHidden(const Ref<GameObject>& go) {
    const Ref<UIRect> rect = BrixTools::FindInParents<UIRect>(go);
    return (rect && rect->finalAlpha == 0) || !BrixTools::HasSpace(go->transform());
}

bool UICamera::IsAbove(const Ref<GameObject>& go, const Ref<GameObject>& other) {
    const Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go), below = BrixTools::FindInParents<UIPanel>(other);
    const Ref<UICamera> events = FindCameraForLayer(go->layer()), eventsBelow = FindCameraForLayer(other->layer());
    if (!panel || !below || !events || !eventsBelow) return false;
    const int order = CompareFunc(events, eventsBelow);
    return order < 0 || (order == 0 && panel->depth() > below->depth());
}

bool UICamera::IsOutOfReach(const Ref<GameObject>& go) {
    if (IsHidden(go)) return true;
    const Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(go);
    const Ref<UICamera> events = FindCameraForLayer(go->layer());
    if (!panel || !events) return false;
    const Ref<UIWidget> widget = go->GetComponent<UIWidget>();
    Vector3 center = widget ? widget->worldCenter() : go->transform()->position();
    if (!IsVisible(center, go)) {
        const Corners window = panel->worldCorners();
        center = (window[0] + window[2]) * 0.5f;
    }

    const Vector2 place(events->cachedCamera()->WorldToScreenPoint(center));
    const Ref<GameObject> top = FindHit(Vector3(place)).go;
    return top && !IsHidden(top) && IsAbove(top, go) && !BrixTools::IsChild(go->transform(), top->transform());
}

// ---- Where the controller is

/// Finds where the controller begins: at a control that asks for it, or else at the first one. In a dialogue that has
/// just covered a control, it begins anew. Once that has closed, it returns to the last control before.
static Ref<GameObject> FindNavigationStart(const Ref<GameObject>& covered) {
    const auto rank = [&](const UIKeyNavigation& entry) {
        return std::pair(covered ? 0 : entry.lastVisit(), entry.startsSelected);
    };
    Ref<UIKeyNavigation> best;
    for (const Ref<UIKeyNavigation>& entry : UIKeyNavigation::list) {
        if (entry->constraint == UIKeyNavigation::Constraint::Explicit && entry->lastVisit() == 0) continue;
        if (best && rank(*entry) <= rank(*best)) continue;
        if (covered && !UICamera::IsAbove(entry->gameObject(), covered)) continue;
        if (entry->isColliderEnabled() && !UICamera::IsOutOfReach(entry->gameObject())) best = entry;
    }
    return best ? best->gameObject() : nullptr;
}

Ref<GameObject> UICamera::controllerNavigationObject() {
    const bool isInUse = currentScheme() == ControlScheme::Controller;
    Ref<GameObject> last = controller->current;
    if (!BrixTools::GetActive(last) || IsHidden(last)) last = nullptr; // its window has closed, maybe with a popup list
    // An open popup list covers the control that steers it. Any other window that covers the last control takes over.
    if (last && (!isInUse || UIPopupList::isOpen() || !IsOutOfReach(last))) return last;

    Ref<GameObject> start;
    if (isInUse && current && current->useController) start = FindNavigationStart(last);
    if (start) SetHoveredObject(start);
    return controller->current = start ? mHover : nullptr;
}

void UICamera::SetControllerNavigationObject(Ref<GameObject> go) {
    if (controller->current && controller->current != go) {
        RaiseLeave(onHover, kOnHover, controller->current);
        controller->current = nullptr;
    }
    SetHoveredObject(go);
}

} // namespace UlmarEngine::Brix
