// What keys and pads highlight: where they begin, and that they stay within a dialogue that covers the rest.
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Events/Reach.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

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
        if (covered && !Reach::IsAbove(entry->gameObject(), covered)) continue;
        if (entry->isColliderEnabled() && !Reach::IsOutOfReach(entry->gameObject())) best = entry;
    }
    return best ? best->gameObject() : nullptr;
}

Ref<GameObject> UICamera::controllerNavigationObject() {
    const bool isInUse = currentScheme() == ControlScheme::Controller;
    Ref<GameObject> last = controller->current;
    if (!BrixTools::GetActive(last) || Reach::IsHidden(last))
        last = nullptr; // its window has closed, maybe with a popup list
    // An open popup list covers the control that steers it. Any other window that covers the last control takes over.
    if (last && (!isInUse || UIPopupList::isOpen() || !Reach::IsOutOfReach(last))) return last;

    Ref<GameObject> start;
    if (isInUse && current && current->useController) start = FindNavigationStart(last);
    if (!start) return controller->current = last;
    SetHoveredObject(start);
    return controller->current = mHover;
}

void UICamera::SetControllerNavigationObject(Ref<GameObject> go) {
    if (controller->current && controller->current != go) {
        RaiseLeave(onHover, kOnHover, controller->current);
        controller->current = nullptr;
    }
    SetHoveredObject(go);
}

} // namespace UlmarEngine::Brix
