// Sending messages, and the three objects that have the user's attention: hovered, selected, and with a tooltip.
#include "Toolkit/Buttons/UIKeyNavigation.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

static constexpr int kDeepestNesting = 10;

void UICamera::Notify(Ref<GameObject> go, const String& funcName, const Value& obj) {
    if (mNotifying > kDeepestNesting) return;
    // While a popup list is open, a controller still hovers over the control that opened it, but steers the list.
    if (currentScheme() == ControlScheme::Controller && UIPopupList::isOpen() && UIPopupList::current->source == go)
        go = UIPopupList::current->gameObject();
    if (!BrixTools::GetActive(go)) return;

    struct Nesting {
        Nesting() { ++mNotifying; }
        ~Nesting() { --mNotifying; }
    } nesting;
    go->SendMessage(funcName, obj, SendMessageOptions::DontRequireReceiver);
    if (mGenericHandler && mGenericHandler != go)
        mGenericHandler->SendMessage(funcName, obj, SendMessageOptions::DontRequireReceiver);
}

/// Receivers expect a current pointer. If code changes the hover or the selection, the controller's pointer is used.
class UICamera::BorrowedPointer {
public:
    BorrowedPointer() {
        if (!mIsBorrowed) return;
        currentTouch = controller;
        currentTouchID = kNoTouchID;
    }
    BorrowedPointer(const BorrowedPointer&) = delete;
    ~BorrowedPointer() {
        if (!mIsBorrowed) return;
        current = mCurrent;
        currentCamera = current ? current->cachedCamera() : nullptr;
        currentTouch = nullptr;
        currentTouchID = kNoTouchID;
    }

    void CancelClick() const {
        if (currentTouch) currentTouch->clickNotification = ClickNotification::None;
    }
    void UseCameraOf(const Ref<GameObject>& go) const {
        const Ref<UICamera> found = mIsBorrowed && go ? FindCameraForLayer(go->layer()) : nullptr;
        if (!found) return;
        current = found;
        currentCamera = found->cachedCamera();
    }

private:
    const bool mIsBorrowed = !currentTouch;
    const Ref<UICamera> mCurrent = current;
};

static void LetControllerFollow(const Ref<GameObject>& go) {
    const Ref<UIKeyNavigation> navigation = go ? go->GetComponent<UIKeyNavigation>() : nullptr;
    if (!navigation) return;
    UICamera::controller->current = go;
    navigation->NoteVisit();
}

// ---- Hover

Ref<GameObject> UICamera::hoveredObject() {
    if (currentTouch && currentTouch->dragStarted) return currentTouch->current;
    if (!BrixTools::GetActive(mHover)) mHover = nullptr;
    return mHover;
}

void UICamera::SetHoveredObject(Ref<GameObject> go) {
    if (mHover == go) return;
    const BorrowedPointer pointer;
    HideTooltip();
    if (mSelected && mSelected != go && currentScheme() == ControlScheme::Controller) {
        RaiseLeave(onSelect, kOnSelect, mSelected);
        mSelected = nullptr;
    }
    RaiseLeave(onHover, kOnHover, mHover);

    mHover = go;
    pointer.CancelClick();
    if (!go) return;
    LetControllerFollow(go);
    pointer.UseCameraOf(go);
    Raise(onHover, kOnHover, go, true);
}

// ---- Selection

Ref<GameObject> UICamera::selectedObject() {
    if (!BrixTools::GetActive(mSelected)) mSelected = nullptr;
    return mSelected;
}

void UICamera::SetSelectedObject(Ref<GameObject> go) {
    if (mSelected == go) {
        SetHoveredObject(go);
        controller->current = go;
        return;
    }
    HideTooltip();
    const BorrowedPointer pointer;
    ReplaceSelection(go);
    pointer.CancelClick();
    pointer.UseCameraOf(go);
    AnnounceSelection();
}

void UICamera::ReplaceSelection(const Ref<GameObject>& go) {
    mInputFocus = false;
    RaiseLeave(onSelect, kOnSelect, mSelected);
    mSelected = go;
    LetControllerFollow(go);
}

void UICamera::AnnounceSelection() {
    if (!mSelected) return;
    mInputFocus = mSelected->activeInHierarchy() && mSelected->GetComponent<UIInput>();
    Raise(onSelect, kOnSelect, mSelected, true);
}

bool UICamera::inputHasFocus() {
    if (!BrixTools::GetActive(mSelected)) mInputFocus = false;
    return mInputFocus;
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

/// A dialogue that has opened over the control takes the controller.
static bool IsBehindDialogue(const Ref<GameObject>& go) {
    return UICamera::currentScheme() == UICamera::ControlScheme::Controller && !UIPopupList::isOpen() &&
           go->GetComponent<UIKeyNavigation>() && UICamera::IsOutOfReach(go);
}

Ref<GameObject> UICamera::controllerNavigationObject() {
    Ref<GameObject> last = controller->current;
    if (!BrixTools::GetActive(last) || IsHidden(last)) last = nullptr;
    if (last && !IsBehindDialogue(last)) return last;
    Ref<GameObject> start;
    if (currentScheme() == ControlScheme::Controller && current && current->useController)
        start = FindNavigationStart(last);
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

// ---- Tooltip

bool UICamera::ShowTooltip(Ref<GameObject> go) {
    if (mTooltip == go) return false;
    if (mTooltip) Raise(onTooltip, kOnTooltip, mTooltip, false);
    mTooltip = go;
    mTooltipTime = 0;
    if (go) Raise(onTooltip, kOnTooltip, go, true);
    return true;
}

} // namespace UlmarEngine::Brix
