#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIDragScrollView::Describe(Description<UIDragScrollView>& type) {
    type.Class<ScriptBehaviour>("UIDragScrollView");
    type.Field("scrollView", &UIDragScrollView::scrollView);
    type.Field("draggablePanel", &UIDragScrollView::draggablePanel, SerializeField());
    type.Method("OnEnable", &UIDragScrollView::OnEnable);
    type.Method("Start", &UIDragScrollView::Start);
    type.Method("OnPress", &UIDragScrollView::OnPress);
    type.Method("OnDrag", &UIDragScrollView::OnDrag);
    type.Method("OnScroll", &UIDragScrollView::OnScroll);
    type.Method("OnPan", &UIDragScrollView::OnPan);
}

void UIDragScrollView::OnEnable() {
    mTrans = transform();
    if (!scrollView && draggablePanel) scrollView = std::exchange(draggablePanel, nullptr);
    if (mStarted && (mAutoFind || !mScroll)) FindScrollView();
}

void UIDragScrollView::Start() {
    mStarted = true;
    FindScrollView();
}

void UIDragScrollView::FindScrollView() {
    const Ref<UIScrollView> above = BrixTools::FindInParents<UIScrollView>(mTrans);
    if (!scrollView || mAutoFind || scrollView == above) {
        scrollView = above;
        mAutoFind = true;
    }
    mScroll = scrollView;
}

void UIDragScrollView::OnPress(bool pressed) {
    if (mAutoFind && mScroll != scrollView) {
        mScroll = scrollView;
        mAutoFind = false;
    }
    if (pressed && mAutoFind) FindScrollView(); // a script may have moved the row to another list
    if (!IsConnected()) return;
    scrollView->Press(pressed);
    if (!pressed && mAutoFind) FindScrollView();
}

void UIDragScrollView::OnDrag() {
    if (IsConnected()) scrollView->Drag();
}

void UIDragScrollView::OnScroll(float delta) {
    if (mAutoFind && mScroll == scrollView) FindScrollView(); // as in OnPress
    if (IsConnected()) scrollView->Scroll(delta);
}

void UIDragScrollView::OnPan(Vector2 delta) {
    if (IsConnected()) scrollView->OnPan(delta);
}

} // namespace UlmarEngine::Brix
