#include "Toolkit/Core/UIRect.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/Snapshot.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIRect::Describe(Description<UIRect>& type) {
    type.Class<ScriptBehaviour>("UIRect");
    type.Field("leftAnchor", &UIRect::leftAnchor);
    type.Field("rightAnchor", &UIRect::rightAnchor);
    type.Field("bottomAnchor", &UIRect::bottomAnchor);
    type.Field("topAnchor", &UIRect::topAnchor);
    type.Field("updateAnchors", &UIRect::updateAnchors);
    type.Field("finalAlpha", &UIRect::finalAlpha, NonSerialized());
    type.Property("alpha", &UIRect::alpha, &UIRect::SetAlpha);
    type.Property("isAnchored", &UIRect::isAnchored);
    type.Method("Awake", &UIRect::Awake);
    type.Method("OnEnable", &UIRect::OnEnable);
    type.Method(FixedTexts::kStartMessage, &UIRect::Start);
    type.Method(FixedTexts::kUpdateMessage, &UIRect::Update);
    type.Method("OnDisable", &UIRect::OnDisable);
    type.Method(FixedTexts::kUpdateAnchorsMessage, &UIRect::UpdateAnchors);
    type.Method("ResetAnchors", &UIRect::ResetAnchors);
    type.Method("ResetAndUpdateAnchors", &UIRect::ResetAndUpdateAnchors);
    type.Method("ParentHasChanged", &UIRect::ParentHasChanged);
    type.Method("Invalidate", &UIRect::Invalidate);
    type.ResetStatics(SnapshotStack::Release);
}

// Messages

void UIRect::Awake() {
    mStarted = false;
    mGo = gameObject();
    mTrans = transform();
}

void UIRect::OnEnable() {
    mIsDisabled = false;
    if (updateAnchors == AnchorUpdate::OnEnable) {
        mAnchorsCached = false;
        mUpdateAnchors = true;
        mEnableFrame = Time::frameCount();
    }
    if (mStarted) OnInit();
    mUpdateFrame = -1; // targets that are enabled after this rect may still move in this frame
}

void UIRect::Start() {
    if (!isActiveAndEnabled()) return; // ImmediatelyCreateDrawCalls calls it for all, and the engine once it is enabled
    mStarted = true;
    OnInit();
    OnStart();
}

// The tree

void UIRect::OnInit() {
    mChanged = true;
    mUpdateFrame = -1;
    mParentFound = false;
    mRootSet = false;
    RegisterWith(parent());
}

void UIRect::OnDisable() {
    RegisterWith(nullptr);
    mParent = nullptr;
    mRoot = nullptr;
    mRootSet = false;
    mParentFound = false;
    mIsDisabled = true;
}

void UIRect::ParentHasChanged() {
    mParentFound = false;
    mRootSet = false;
    if (mStarted && isActiveAndEnabled()) RegisterWith(parent());
}

void UIRect::RegisterWith(const Ref<UIRect>& newParent) {
    if (mRegisteredWith == newParent) return;
    if (mRegisteredWith) mRegisteredWith->mChildren.Remove(this);
    mRegisteredWith = newParent;
    if (newParent) newParent->mChildren.Add(this);
}

const Ref<UIRect>& UIRect::parent() {
    if (!mParentFound) {
        mParentFound = true;
        mParent = BrixTools::FindInParents<UIRect>(cachedTransform()->parent());
    }
    return mParent;
}

Ref<UIRoot> UIRect::root() {
    if (parent()) return mParent->root();
    if (!mRootSet) {
        mRootSet = true;
        mRoot = BrixTools::FindInParents<UIRoot>(cachedTransform());
    }
    return mRoot;
}

void UIRect::Invalidate(bool includeChildren) {
    mChanged = true;
    if (!includeChildren) return;
    for (const Ref<UIRect>& child : mChildren)
        if (child) child->Invalidate(true);
}

// Anchors

bool UIRect::isFullyAnchored() const {
    return leftAnchor.target && rightAnchor.target && topAnchor.target && bottomAnchor.target;
}

void UIRect::SetAnchor(const Ref<Transform>& t) {
    for (AnchorPoint* anchor : Anchors()) anchor->target = t;
    ResetAndUpdateAnchors();
}

void UIRect::SetAnchor(const Ref<GameObject>& go) { SetAnchor(go ? go->transform() : nullptr); }

void UIRect::SetAnchor(const Ref<GameObject>& go, int left, int bottom, int right, int top) {
    leftAnchor.Set(0, float(left));
    bottomAnchor.Set(0, float(bottom));
    rightAnchor.Set(1, float(right));
    topAnchor.Set(1, float(top));
    SetAnchor(go);
}

void UIRect::MoveAnchorsTo(float left, float bottom, float right, float top) {
    if (!isAnchored()) return;
    if (!mAnchorsCached) ResetAnchors();
    const Vector4 wanted{left, bottom, right, top}, current = FindAnchoredEdges(wanted).edges;
    const auto anchors = Anchors();
    for (int edge = 0; edge < 4; ++edge) {
        int& offset = anchors[size_t(edge)]->absolute;
        offset = BrixMath::RoundHalfUp(float(offset) + wanted[edge] - current[edge]);
    }
    mAnchoredPosition = cachedTransform()->localPosition();
}

void UIRect::ResetAnchors() {
    mAnchorsCached = true;
    mCam = BrixTools::FindCameraForLayer(cachedGameObject()->layer());
    for (AnchorPoint* anchor : Anchors()) anchor->FindRect();
    mUpdateAnchors = true;
}

void UIRect::FindCameraFor(AnchorPoint& ap) {
    ap.targetCam = ap.target && !ap.rect ? BrixTools::FindCameraForLayer(ap.target->gameObject()->layer()) : nullptr;
}

void UIRect::ResetAndUpdateAnchors() {
    ResetAnchors();
    UpdateAnchors();
}

UIRect::AnchoredEdges UIRect::FindAnchoredEdges(const Vector4& freeEdges) {
    const Ref<Transform> space = cachedTransform()->parent();
    const auto anchors = Anchors();
    const bool haveOneTarget =
        std::ranges::all_of(anchors, [&](const AnchorPoint* anchor) { return anchor->target == leftAnchor.target; });

    AnchoredEdges found{freeEdges};
    std::optional<Sides> sides;
    Vector3 point;
    for (int edge = 0; edge < 4; ++edge) {
        const AnchorPoint& anchor = *anchors[size_t(edge)];
        if (!anchor.target) continue;
        if (edge == 0 || !haveOneTarget) {
            sides = anchor.GetSides(space);
            if (!sides) point = GetLocalPos(anchor, space);
        }
        if (sides) {
            const auto& [left, top, right, bottom] = *sides;
            point = {BrixMath::Lerp(left.x, right.x, anchor.relative),
                     BrixMath::Lerp(bottom.y, top.y, anchor.relative)};
        }
        const bool isHorizontal = edge % 2 == 0;
        found.edges[edge] = (isHorizontal ? point.x : point.y) + float(anchor.absolute);
    }
    found.isBehindCamera = haveOneTarget && point.z < 0;
    return found;
}

// The camera

Ref<Camera> UIRect::anchorCamera() {
    if (!mAnchorsCached) ResetAnchors();
    return mCam;
}

Sides UIRect::GetSides(const Ref<Transform>& relativeTo) {
    if (anchorCamera()) return BrixTools::GetSides(mCam, cameraRayDistance(), relativeTo);
    const Vector3 position = cachedTransform()->position();
    return ToLocal({position, position, position, position}, relativeTo);
}

float UIRect::cameraRayDistance() {
    if (!anchorCamera()) return 0;
    if (!mCam->orthographic()) {
        const Ref<Transform> eye = mCam->transform();
        const Plane plane(cachedTransform()->rotation() * Vector3::back(), mTrans->position());
        float distance = 0;
        if (plane.Raycast(Ray(eye->position(), eye->forward()), distance)) return distance;
    }
    return Mathf::Lerp(mCam->nearClipPlane(), mCam->farClipPlane(), 0.5f);
}

/// The camera that shows an anchor's target now. After a cut, it isn't the one that was cached, which may come back.
static Ref<Camera> FindViewer(const UIRect::AnchorPoint& anchor) {
    if (anchor.targetCam && anchor.targetCam->isActiveAndEnabled()) return anchor.targetCam;
    const Ref<Camera> other = BrixTools::FindCameraForLayer(anchor.target->gameObject()->layer());
    return other ? other : anchor.targetCam;
}

Vector3 UIRect::GetLocalPos(const AnchorPoint& ac, const Ref<Transform>& trans) {
    const Ref<Camera> viewer = anchorCamera() ? FindViewer(ac) : nullptr;
    if (!viewer) return cachedTransform()->localPosition();
    mFollowsView = true;

    const Vector3 seen = viewer->WorldToViewportPoint(ac.target->position());
    const Rect viewport = viewer->rect();
    Vector3 point = mCam->ViewportToWorldPoint(
        {seen.x * viewport.width + viewport.x, seen.y * viewport.height + viewport.y, seen.z});
    if (trans) point = trans->InverseTransformPoint(point);
    return {Mathf::Floor(point.x + 0.5f), Mathf::Floor(point.y + 0.5f), point.z};
}

} // namespace UlmarEngine::Brix
