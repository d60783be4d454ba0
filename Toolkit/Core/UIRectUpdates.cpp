// When a rect lays itself out from its anchors: in each frame's update, or only once, as updateAnchors says; at once
// where somebody asks for that; and before it is drawn, if its targets have moved since.
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIRect::Update() {
    if (!mAnchorsCached) ResetAnchors();
    const int frame = Time::frameCount();
    if (mUpdateFrame == frame) return;
    // As a window opens, a rect that is anchored to this one may be enabled first, and asks for its new place.
    const bool isOpening = mIsDisabled && enabled() && gameObject()->activeInHierarchy();
    const bool isDue = mUpdateAnchors || (isOpening && updateAnchors == AnchorUpdate::OnEnable);
    if (isDue || updateAnchors == AnchorUpdate::OnUpdate) UpdateAnchorsInternal(frame);
    OnUpdate();
}

void UIRect::UpdateAnchorsInternal(int frame) {
    mUpdateFrame = frame;       // before the targets are visited, so that a cycle of anchors ends
    mUpdateAnchors = !mStarted; // as a level begins, its root has no scale yet, and a script fills a new row last
    if (!HasAnchorTarget()) return;
    if (!BrixTools::HasSpace(cachedTransform()->parent())) { // a closed window keeps its layout until it grows again
        mUpdateAnchors = true;
        mUpdateFrame = -1; // it may grow in this frame, before a rect that is anchored to this one is laid out
        return;
    }
    for (const AnchorPoint* anchor : Anchors())
        if (anchor->target && anchor->rect && anchor->rect->mUpdateFrame != frame) anchor->rect->Update();
    mFollowsView = false;
    OnAnchor();
    mAnchoredPosition = cachedTransform()->localPosition();
}

void UIRect::UpdateAnchors() {
    if (!isAnchored()) return;
    if (!mAnchorsCached) ResetAnchors(); // a broadcast may come before the first update
    UpdateAnchorsInternal(Time::frameCount());
}

void UIRect::CatchUpWithTargets() {
    if (updateAnchors != AnchorUpdate::OnUpdate) return;
    UpdateAnchors();
    mUpdateFrame = -1; // targets may go on moving
}

void UIRect::FollowAnchors(const Ref<GameObject>& top) {
    for (const Ref<UIRect>& rect : top->GetComponentsInChildren<UIRect>())
        if (rect->mUpdateAnchors || rect->updateAnchors == AnchorUpdate::OnUpdate || rect->IsStale())
            rect->UpdateAnchors();
}

// Once more before drawing

bool UIRect::HasMoved() { return cachedTransform()->hasChanged(); }

bool UIRect::IsStale() {
    const auto isAnyTarget = [&](auto change) {
        return std::ranges::any_of(Anchors(), [&](const AnchorPoint* anchor) {
            return anchor->target && anchor->rect && change(*anchor->rect);
        });
    };
    if (updateAnchors == AnchorUpdate::OnUpdate)
        return mFollowsView || HasMoved() ||
               isAnyTarget([](UIRect& target) { return target.HasNewSize() || target.HasMoved(); });
    // A script fills a pooled row once it has switched it on. Anchors that are computed on enable follow that.
    const bool isNew = Time::frameCount() - mEnableFrame <= 1;
    return isNew && isAnyTarget([](const UIRect& target) { return target.HasNewSize(); });
}

bool UIRect::WasMovedAway() {
    return updateAnchors == AnchorUpdate::OnUpdate && cachedTransform()->localPosition() != mAnchoredPosition;
}

void UIRect::FollowTargets() {
    if (std::exchange(mFollowedIn, mPanelUpdate) == mPanelUpdate) return;
    if (parent()) parent()->FollowTargets();
    if (!HasAnchorTarget()) return;
    for (const AnchorPoint* anchor : Anchors())
        if (anchor->target && anchor->rect) anchor->rect->FollowTargets();
    if (!IsStale() || WasMovedAway()) return;
    UpdateAnchors();
    AnnounceNewSize();
}

} // namespace UlmarEngine::Brix
