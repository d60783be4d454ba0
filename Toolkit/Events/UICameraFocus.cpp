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
