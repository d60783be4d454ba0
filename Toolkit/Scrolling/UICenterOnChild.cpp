#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "ScriptApi/Services/Debug.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Scrolling/UIWrapContent.h"
#include "Toolkit/Tweens/SettledItems.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UICenterOnChild::Describe(Description<UICenterOnChild>& type) {
    type.Class<ScriptBehaviour>("UICenterOnChild");
    type.Field("springStrength", &UICenterOnChild::springStrength);
    type.Field("nextPageThreshold", &UICenterOnChild::nextPageThreshold);
    type.Property("centeredObject", &UICenterOnChild::centeredObject);
    type.Method("Start", &UICenterOnChild::Start);
    type.Method("OnEnable", &UICenterOnChild::OnEnable);
    type.Method("OnDisable", &UICenterOnChild::OnDisable);
    type.Method("Update", &UICenterOnChild::Update);
    type.Method("OnValidate", &UICenterOnChild::OnValidate);
    type.Method("Recenter", &UICenterOnChild::Recenter);
    type.Method("CenterOn", &UICenterOnChild::CenterOn);
}

void UICenterOnChild::OnEnable() {
    if (mScrollView) mScrollView->centerOnChild = this;
    // A prefab's copy is enabled before it gets its parent. In that case Start recentres.
    if (mScrollView || BrixTools::FindInParents<UIScrollView>(gameObject())) Open();
}

void UICenterOnChild::Start() { Open(); }

void UICenterOnChild::Open() {
    if (!ConnectScrollView()) return;
    if (mChosen) // by a script, while the window was closed or has just opened
        MoveToMiddle(mChosen);
    else
        Recenter();
}

void UICenterOnChild::OnDisable() {
    mChosen = nullptr;
    if (mScrollView && mScrollView->centerOnChild == Ref(this)) mScrollView->centerOnChild = nullptr;
}

void UICenterOnChild::Update() {
    if (mWait == Wait::None || !BrixTools::HasSpace(transform())) return;
    if (mWait == Wait::ForSpace) {
        mWait = Wait::ForLayout; // tables and the view lay out later in this frame
        return;
    }
    if (const Ref<Transform> awaited = mAwaited) // a copy, as MoveToMiddle clears the field
        MoveToMiddle(awaited);
    else
        Recenter();
}

void UICenterOnChild::OnDragFinished() {
    if (BrixTools::IsActive(this)) Recenter();
}

bool UICenterOnChild::ConnectScrollView() {
    if (mScrollView) return true;
    mScrollView = BrixTools::FindInParents<UIScrollView>(gameObject());
    if (!mScrollView) {
        Debug::LogWarning(String(GetType().name) + " needs a UIScrollView on its game object or above it", this);
        SetEnabled(false);
        return false;
    }
    const Delegate<void()> recenter(this, &UICenterOnChild::OnDragFinished);
    mScrollView->centerOnChild = this;
    mScrollView->onDragFinished += recenter;
    for (const Ref<UIProgressBar>& bar : {mScrollView->horizontalScrollBar, mScrollView->verticalScrollBar})
        if (bar) bar->onDragFinished += recenter;
    return true;
}

static Vector3 GetMiddle(const UIScrollView& view) {
    const Corners corners = view.panel()->worldCorners();
    return (corners[0] + corners[2]) * 0.5f;
}

Ref<SpringPanel> UICenterOnChild::BringToMiddle(const UIScrollView& view, const Vector3& point, float strength) {
    const Ref<Transform> panel = view.panel()->transform();
    const Vector3 away = panel->InverseTransformPoint(point) - panel->InverseTransformPoint(GetMiddle(view));
    const Vector3 offset{view.canMoveHorizontally() ? away.x : 0, view.canMoveVertically() ? away.y : 0, 0};
    return SpringPanel::Begin(panel->gameObject(), panel->localPosition() - offset, strength);
}

/// Returns the point that the momentum would bring to the middle of the panel, in world space.
Vector3 UICenterOnChild::GetPickingPoint() const {
    constexpr float kSecondsToRest = 2, kPercent = 0.01f;
    Vector3 velocity = mScrollView->currentMomentum() * mScrollView->momentumAmount;
    return GetMiddle(*mScrollView) - BrixMath::SpringDampen(velocity, DragMath::kFriction, kSecondsToRest) * kPercent;
}

List<Ref<Transform>> UICenterOnChild::GetActiveChildren() const {
    List<Ref<Transform>> children;
    if (const Ref<UIGrid> grid = GetComponent<UIGrid>())
        children = grid->GetChildList();
    else
        for (const Ref<Transform>& child : *transform()) children.Add(child);
    children.RemoveAll([](const Ref<Transform>& child) { return !child->gameObject()->activeInHierarchy(); });
    return children;
}

/// Returns -1 if the current swipe turns to the previous child, 1 if it turns to the next one, else 0.
int UICenterOnChild::GetPageStep() const {
    if (!(nextPageThreshold > 0) || !UICamera::currentTouch) return 0;
    const Vector3 swipe = transform()->rotation() * Vector3(UICamera::currentTouch->totalDelta);
    float length = swipe.magnitude();
    if (mScrollView->movement == UIScrollView::Movement::Horizontal) length = swipe.x;
    if (mScrollView->movement == UIScrollView::Movement::Vertical) length = -swipe.y; // columns run down
    if (Mathf::Abs(length) <= nextPageThreshold) return 0;
    return length > 0 ? -1 : 1;
}

void UICenterOnChild::Recenter() {
    if (!ConnectScrollView() || !mScrollView->panel() || transform()->childCount() == 0) return;
    if (!BrixTools::HasSpace(transform())) {
        MoveToMiddle(nullptr);
        return;
    }
    const List<Ref<Transform>> children = GetActiveChildren();
    if (children.empty()) {
        MoveToMiddle(nullptr);
        return;
    }
    const Vector3 point = GetPickingPoint();
    const auto distance = [&](const Ref<Transform>& child) { return (child->position() - point).sqrMagnitude(); };
    int chosen = 0;
    {
        const SettledItems items(transform());
        chosen = int(std::ranges::min_element(children, {}, distance) - children.begin());
    }

    if (children[chosen]->gameObject() == mCenteredObject) {
        chosen += GetPageStep();
        chosen = GetComponent<UIWrapContent>() ? BrixMath::RepeatIndex(chosen, children.Count())
                                               : BrixMath::ClampIndex(chosen, children.Count());
    }
    MoveToMiddle(children[chosen]);
}

void UICenterOnChild::CenterOn(const Ref<Transform>& target) {
    mChosen = target;
    if (target && mScrollView) mScrollView->StopCoasting(); // or it would choose another child
    MoveToMiddle(target);
}

void UICenterOnChild::MoveToMiddle(const Ref<Transform>& target) {
    if (!mScrollView || !mScrollView->panel()) return;
    const bool hasSpace = BrixTools::HasSpace(transform());
    mWait = hasSpace ? Wait::None : Wait::ForSpace;
    mAwaited = hasSpace ? nullptr : target;
    if (!hasSpace) return;
    mCenteredObject = target ? target->gameObject() : nullptr;
    if (target) {
        const SettledItems items(transform());
        BringToMiddle(*mScrollView, target->position(), springStrength)->onFinished = onFinished;
    }
    if (onCenter != nullptr) onCenter(Ref(mCenteredObject));
}

} // namespace UlmarEngine::Brix
