/*
 * Brings the panels, their widgets and their draw calls up to date once a frame. The first
 * LateUpdate of a frame serves the whole static list: anchors first, then each panel's transform,
 * layers, widgets and draw calls, and finally the render queues. A widget with new geometry marks
 * its draw call as dirty, and UpdateSelf refills the dirty ones, or all of them after a request
 * for a rebuild. The list is kept sorted by depth, which decides the order of the queues.
 * Callbacks may disable panels and widgets during the update, so its loops run over snapshots and
 * check membership again.
 */
#include "Toolkit/Panels/UIPanel.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/SystemInfo.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptCore/ScopedFlag.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/Snapshot.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <ranges>

namespace UlmarEngine::Brix {

void UIPanel::Describe(Description<UIPanel>& type) {
    type.Class<UIRect>("UIPanel", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Brix Panel"});
    type.Field("showInPanelTool", &UIPanel::showInPanelTool);
    type.Field("generateNormals", &UIPanel::generateNormals);
    type.Field("widgetsAreStatic", &UIPanel::widgetsAreStatic);
    type.Field("cullWhileDragging", &UIPanel::cullWhileDragging);
    type.Field("alwaysOnScreen", &UIPanel::alwaysOnScreen);
    type.Field("anchorOffset", &UIPanel::anchorOffset);
    type.Field("softBorderPadding", &UIPanel::softBorderPadding);
    type.Field("renderQueue", &UIPanel::renderQueue);
    type.Field("startingRenderQueue", &UIPanel::startingRenderQueue);
    type.Field("mClipTexture", &UIPanel::mClipTexture, SerializeField());
    type.Field("mAlpha", &UIPanel::mAlpha, SerializeField());
    type.Field("mClipping", &UIPanel::mClipping, SerializeField());
    type.Field("mClipRange", &UIPanel::mClipRange, SerializeField());
    type.Field("mClipSoftness", &UIPanel::mClipSoftness, SerializeField());
    type.Field("mDepth", &UIPanel::mDepth, SerializeField());
    type.Field("mSortingOrder", &UIPanel::mSortingOrder, SerializeField());
    type.Field("mClipOffset", &UIPanel::mClipOffset, SerializeField());
    type.Property("depth", &UIPanel::depth, &UIPanel::SetDepth);
    type.Property("sortingOrder", &UIPanel::sortingOrder, &UIPanel::SetSortingOrder);
    type.Property("clipping", &UIPanel::clipping, &UIPanel::SetClipping);
    type.Property("baseClipRegion", &UIPanel::baseClipRegion, &UIPanel::SetBaseClipRegion);
    type.Property("clipOffset", &UIPanel::clipOffset, &UIPanel::SetClipOffset);
    type.Property("clipSoftness", &UIPanel::clipSoftness, &UIPanel::SetClipSoftness);
    type.Property("clipTexture", &UIPanel::clipTexture, &UIPanel::SetClipTexture);
    type.Property("width", &UIPanel::width);
    type.Property("height", &UIPanel::height);
    type.Method("Refresh", &UIPanel::Refresh);
    type.Method("SetDirty", &UIPanel::SetDirty);
    type.Method("RebuildAllDrawCalls", &UIPanel::RebuildAllDrawCalls);
    // Runs after the other scripts, so the panels pick up what those changed in the same frame.
    type.Method(FixedTexts::kLateUpdateMessage, &UIPanel::LateUpdate, AfterOtherScripts{.isLast = true});
    type.ResetStatics([] {
        list = {};
        mUpdateFrame = -1;
    });
}

// The list of panels

Ref<UIPanel> UIPanel::Find(const Ref<Transform>& trans, bool createIfMissing, int layer) {
    // A panel that has to be created goes to the root of the hierarchy that trans belongs to, not
    // to trans itself.
    const Ref<UIPanel> found = BrixTools::FindInParents<UIPanel>(trans);
    if (found || !createIfMissing) return found;
    return BrixTools::CreateUI(trans ? BrixTools::GetRoot(trans->gameObject())->transform() : nullptr, false, layer);
}

int UIPanel::CompareFunc(const Ref<UIPanel>& a, const Ref<UIPanel>& b) {
    if (!a || !b || a == b) return 0;
    if (a->mDepth != b->mDepth) return a->mDepth < b->mDepth ? -1 : 1;
    // The instance ID settles equal depths, so that such panels don't swap places from one sort to
    // the next.
    return a->GetInstanceID() < b->GetInstanceID() ? -1 : 1;
}

int UIPanel::nextUnusedDepth() {
    // A highest depth of 7 gives 8. The minimum keeps the addition from overflowing: at INT32_MAX
    // the result is INT32_MAX again.
    return list.empty() ? 0 : std::min(list.back()->mDepth, INT32_MAX - 1) + 1; // the list is sorted by depth
}

void UIPanel::SetDepth(int depth) {
    if (mDepth == depth) return;
    mDepth = depth;
    // Sorted at once, because nextUnusedDepth takes the last panel for the deepest and
    // AssignRenderQueues hands out queues in list order.
    list.Sort(CompareFunc);
}

void UIPanel::SetSortingOrder(int order) {
    if (mSortingOrder == order) return;
    mSortingOrder = order;
    UpdateDrawCalls();
}

// Messages

/// Older desktop devices have the centres of their pixels on whole coordinates.
static bool NeedsHalfPixelOffset() {
    constexpr RuntimePlatform kConsole{10};
    constexpr int kFirstAlignedShaderLevel = 40;
    const RuntimePlatform platform = Application::platform();
    if (platform != RuntimePlatform::WindowsPlayer && platform != RuntimePlatform::WindowsWebPlayer &&
        platform != RuntimePlatform::WindowsEditor && platform != kConsole)
        return false;
    // On these platforms, only a device whose version has the marker and whose shader level is 40
    // or more does without the offset.
    return !SystemInfo::graphicsDeviceVersion().Contains(FixedTexts::kHalfPixelDeviceMarker) ||
           SystemInfo::graphicsShaderLevel() < kFirstAlignedShaderLevel;
}

void UIPanel::Awake() {
    UIRect::Awake();
    mHalfPixelOffset = NeedsHalfPixelOffset();
}

void UIPanel::OnEnable() {
    // Notes the current layer first, so that UpdateLayers reacts only to later changes.
    OnStart();
    UIRect::OnEnable();
}

void UIPanel::OnStart() { mLayer = cachedGameObject()->layer(); }

void UIPanel::OnInit() {
    // Keeps the panel from being listed twice. OnDisable clears the flag, so enabling the panel
    // again lists it anew.
    if (mListed) return;
    UIRect::OnInit();
    FindParent();
    AddBodyForColliders();
    mRebuild = true;
    // No frame has the number -1, so the cached matrix and alpha count as out of date.
    mMatrixFrame = mAlphaFrameID = -1;
    mListed = true;
    list.Add(this);
    list.Sort(CompareFunc);
}

/// Colliders below a kinematic body are cheap to move.
void UIPanel::AddBodyForColliders() {
    // Only a panel with no other panel above it gets a body, and only if it has none yet and its
    // camera handles UI events. Colliders in nested panels are covered by the body further up.
    if (rigidbody() || mParentPanel || !anchorCamera()) return;
    const Ref<UICamera> events = mCam->GetComponent<UICamera>();
    if (!events || events->eventType > UICamera::EventType::UI_3D) return;
    if (const Ref<Rigidbody> body = cachedGameObject()->AddComponent<Rigidbody>()) {
        body->SetIsKinematic(true);
        body->SetUseGravity(false);
    }
}

void UIPanel::OnDisable() {
    DestroyDrawCalls();
    list.Remove(this);
    mListed = false;
    // Without panels nothing needs the pooled draw calls. The reset frame number lets a panel that
    // is enabled later in the same frame still get its update.
    if (list.empty()) {
        UIDrawCall::ReleaseAll();
        mUpdateFrame = -1;
    }
    UIRect::OnDisable();
}

void UIPanel::ParentHasChanged() {
    UIRect::ParentHasChanged();
    FindParent();
}

// Starts at the parent transform, or the panel would find itself.
void UIPanel::FindParent() { mParentPanel = BrixTools::FindInParents<UIPanel>(cachedTransform()->parent()); }

// Alpha

void UIPanel::SetAlpha(float alpha) {
    alpha = Mathf::Clamp01(alpha);
    if (mAlpha == alpha) return;
    mAlpha = alpha;
    // Another alpha can hide or reveal widgets, so UpdateWidgets has to check the visibility of
    // each one again.
    mResized = true;
    SetDirty();
}

float UIPanel::CalculateFinalAlpha(int frameID) {
    // Computed once for each frame number, however many widgets ask. A panel at 0.5 below a rect
    // whose final alpha is 0.5 gets 0.25.
    if (mAlphaFrameID != frameID) {
        mAlphaFrameID = frameID;
        const Ref<UIRect>& above = parent();
        finalAlpha = above ? above->CalculateFinalAlpha(frameID) * mAlpha : mAlpha;
    }
    return finalAlpha;
}

void UIPanel::Invalidate(bool includeChildren) {
    mAlphaFrameID = -1;
    UIRect::Invalidate(includeChildren);
}

void UIPanel::SetDirty() {
    // Asks for a refill of the existing draw calls only, while mRebuild has UpdateSelf fill all of
    // them anew.
    for (const Ref<UIDrawCall>& dc : drawCalls)
        if (dc) dc->isDirty = true;
    Invalidate(true);
}

// The frame

void UIPanel::UpdateAllNow() {
    // The first reset allows an update even if this frame has had one, and the second leaves the
    // regular update of the frame still to come. One call is enough, since LateUpdate handles the
    // whole list.
    mUpdateFrame = -1;
    if (!list.empty()) list[0]->LateUpdate();
    mUpdateFrame = -1;
}

void UIPanel::Refresh() {
    // Only this panel is rebuilt, although the others are updated along with it.
    mRebuild = true;
    UpdateAllNow();
}

void UIPanel::LateUpdate() {
    const int frame = Time::frameCount();
    if (mUpdateFrame == frame || mIsUpdating) return; // a widget's callback may ask for a refresh
    mUpdateFrame = frame;
    const ScopedFlag updating(mIsUpdating);
    const auto isAnchored = [](const Ref<UIWidget>& w) { return w && w->isAnchored(); };
    // The anchors of all panels are settled before the first panel builds geometry, so no panel
    // works with positions that a later one still changes.
    for (const Ref<UIPanel>& panel : Snapshot(list)) {
        panel->FollowTargets();
        for (const Ref<UIWidget>& w : Snapshot(panel->widgets | std::views::filter(isAnchored))) w->FollowTargets();
    }
    ++mPanelUpdate;
    // Callbacks of one panel may disable another that is still in the snapshot, hence the check
    // before each update.
    for (const Ref<UIPanel>& panel : Snapshot(list))
        if (panel->mListed) panel->UpdateSelf();
    // Comes last, because the queues depend on how many draw calls each panel has ended up with.
    AssignRenderQueues();
}

void UIPanel::AssignRenderQueues() {
    int next = UIDrawCall::kFirstRenderQueue;
    for (const Ref<UIPanel>& panel : list) {
        // The first automatic panel starts at 3000. If its last draw call has the queue 3002, the
        // next automatic panel starts at 3003.
        if (panel->renderQueue == RenderQueue::Automatic) panel->startingRenderQueue = next;
        panel->UpdateDrawCalls();
        // The maximum keeps a panel with a low queue of its own from pulling the next ones back.
        // One with a high queue does push them up: after 3500 they go on at 3501.
        if (!panel->drawCalls.empty()) next = std::max(next, panel->drawCalls.back()->renderQueue() + 1);
    }
}

void UIPanel::UpdateSelf() {
    UpdateTransformMatrix();
    UpdateLayers();
    UpdateWidgets();
    if (!mListed) return; // a callback has disabled it
    ForgetLostDrawCalls();

    // The flag is cleared before the fill, so a request that arrives during it holds for the next
    // update.
    if (std::exchange(mRebuild, false))
        FillAllDrawCalls();
    else
        FillDirtyDrawCalls();

    if (std::exchange(mUpdateScroll, false))
        if (const Ref<UIScrollView> scrollView = GetComponent<UIScrollView>()) scrollView->UpdateScrollbars();
}

void UIPanel::UpdateLayers() {
    const int layer = cachedGameObject()->layer();
    if (mLayer == layer) return;
    mLayer = layer;
    // Only widgets whose nearest rect above is this panel take the layer directly.
    for (const Ref<UIWidget>& w : widgets)
        if (w && w->parent() == Ref<UIRect>(this)) w->cachedGameObject()->SetLayer(layer);
    ResetAnchors();
    for (const Ref<UIDrawCall>& dc : drawCalls)
        if (dc) dc->gameObject()->SetLayer(layer);
}

// True while a scroll view of this panel is being dragged, unless cullWhileDragging is set.
// Widgets then count as visible wherever they are.
bool UIPanel::IsCullingSuspended() {
    if (cullWhileDragging) return false;
    for (const Ref<UIScrollView>& scrollView : UIScrollView::list)
        if (scrollView && scrollView->panel() == Ref<UIPanel>(this) && scrollView->isDragging()) return true;
    return false;
}

void UIPanel::UpdateWidgets() {
    const bool clips = hasCumulativeClipping();
    const bool forced = IsCullingSuspended();
    const bool wasForced = std::exchange(mForced, forced);
    // When forced visibility begins or ends, widgets that haven't moved must be checked, too. The
    // exchange stands on the left of the operator, so the flag is cleared in either case.
    const bool resized = std::exchange(mResized, false) || forced != wasForced; // callbacks may set mResized again
    const int frame = Time::frameCount();

    // Widgets that are disabled or destroyed leave the panel, and callbacks may do that to any widget or panel.
    const auto isMine = [this](const UIWidget& w) { return mListed && Owns(w); };
    bool changed = false;
    for (const Ref<UIWidget>& w : Snapshot(widgets)) {
        if (!isMine(*w)) continue;
        // UpdateTransform comes first in the condition, so it runs for each widget even if the
        // rest already holds.
        if (w->UpdateTransform(frame) || resized || w->hideIfOffScreen) { // hideIfOffScreen depends on the camera, too
            if (!isMine(*w)) continue;
            const bool visibleByAlpha = forced || w->CalculateCumulativeAlpha(frame) > UIWidget::kInvisibleAlpha;
            // A widget is tested against the panel only if some region clips it or it asks to be
            // hidden off screen; otherwise it passes.
            const bool visibleByPanel = forced || !(clips || w->hideIfOffScreen) || IsVisible(w);
            w->UpdateVisibility(visibleByAlpha, visibleByPanel);
        }
        if (!w->UpdateGeometry(frame)) continue;
        changed = true;
        // A pending rebuild fills every draw call anyway, and a widget that left during the
        // callbacks must not mark one here.
        if (mRebuild || !isMine(*w)) continue;
        if (w->drawCall)
            w->drawCall->isDirty = true;
        else
            FindDrawCall(w);
    }
    // Called at most once for each update, after the last widget, so listeners see the finished
    // state of them all.
    if (changed && onGeometryUpdated != nullptr) onGeometryUpdated();
}

} // namespace UlmarEngine::Brix
