// A panel's rectangle: the clip region, what is visible in it, and keeping content inside.
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Tweens/SpringPosition.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

// An ignored value isn't stored, so the next one is still compared with the last accepted value,
// and small steps add up until they count.
constexpr float kLeastRegionChange = 0.001f; // smaller changes are ignored; in the panel's units
constexpr float kLeastRegionSize = 2;
constexpr float kConstrainStrength = 13; // the strength of the spring that pulls content back

// SetClipOffset passes Vector2s; both are widened in the same way, so the two added components
// never differ.
static bool Differ(const Vector4& a, const Vector4& b) {
    for (int i = 0; i < 4; ++i)
        if (Mathf::Abs(a[i] - b[i]) > kLeastRegionChange) return true;
    return false;
}

// Turns centre and size into left, bottom, right, top: {100, 50, 300, 200} gives {-50, -50, 250,
// 150}.
static Vector4 EdgesOf(const Vector4& region) {
    const float left = region.x - region.z * 0.5f, bottom = region.y - region.w * 0.5f;
    return {left, bottom, left + region.z, bottom + region.w};
}

// The region

void UIPanel::SetClipping(Clipping clipping) {
    if (mClipping == clipping) return;
    mClipping = clipping;
    InvalidateClipping();
}

void UIPanel::SetBaseClipRegion(const Vector4& region) {
    if (!Differ(mClipRange, region)) return;
    mClipRange = region;
    // The region is stored and the caches are dropped before anyone is told, so the scroll view
    // and the listeners already see the new state.
    InvalidateClipping();
    if (const Ref<UIScrollView> scrollView = GetComponent<UIScrollView>()) scrollView->FollowWindow();
    if (onClipMove != nullptr) onClipMove(this);
}

// The offset moves the region without changing mClipRange. Unlike SetBaseClipRegion, this does not
// call FollowWindow on a scroll view.
void UIPanel::SetClipOffset(const Vector2& offset) {
    if (!Differ(mClipOffset, offset)) return;
    mClipOffset = offset;
    InvalidateClipping();
    if (onClipMove != nullptr) onClipMove(this);
}

// Nothing is invalidated here, because the visibility tests use the region's full size and not the
// softness.
void UIPanel::SetClipSoftness(const Vector2& softness) { mClipSoftness = softness; }

void UIPanel::InvalidateClipping() {
    mResized = true;
    mMatrixFrame = -1;
    // IsVisible for a widget tests every panel above its own, so a change here can show or hide
    // widgets of panels further down. These must check their widgets again too.
    for (const Ref<UIPanel>& other : list)
        for (Ref<UIPanel> above = other->mParentPanel; above; above = above->mParentPanel) // also disabled panels
            if (above.Record() == &Record()) {
                other->mResized = true;
                other->mMatrixFrame = -1;
            }
}

// Only SoftClip and TextureMask count. A clipping panel, in a panel without clipping, in another
// clipping panel gives 1 + 0 + 1 = 2.
int UIPanel::clipCount() const { return hasClipping() + (mParentPanel ? mParentPanel->clipCount() : 0); }

Vector2 UIPanel::GetViewSize() const {
    return mClipping != Clipping::None ? Vector2{mClipRange.z, mClipRange.w} : BrixTools::screenSize();
}

// With an adjustment of 0.5, a screen of 1920 by 1080 pixels is 960 by 540 units.
Vector2 UIPanel::GetWindowSize() {
    const Ref<UIRoot> uiRoot = root();
    return BrixTools::screenSize() * (uiRoot ? uiRoot->pixelSizeAdjustment() : 1);
}

// Without a region the offset is ignored, and the rectangle is the screen's size around the
// origin.
Vector4 UIPanel::finalClipRegion() const {
    const Vector2 size = GetViewSize();
    if (mClipping == Clipping::None) return {0, 0, size.x, size.y};
    return {mClipRange.x + mClipOffset.x, mClipRange.y + mClipOffset.y, size.x, size.y};
}

Vector4 UIPanel::ClipEdges() const { return EdgesOf(finalClipRegion()); }

void UIPanel::SetRect(float x, float y, float width, float height) {
    // An even size around a whole centre puts the edges on whole units: 100 around 10 spans -40 to
    // 60.
    const auto toSize = [](float length) {
        return Mathf::Max(float(BrixMath::EvenBelow(BrixMath::RoundHalfUp(length))), kLeastRegionSize);
    };
    SetBaseClipRegion({Mathf::Floor(x + 0.5f), Mathf::Floor(y + 0.5f), toSize(width), toSize(height)});
    MoveAnchorsTo(x, y, x + width, y + height);
}

void UIPanel::OnAnchor() {
    if (mClipping == Clipping::None) return;
    // Anchored edges come in the parent's space; free ones are the region's own, and stay as they are.
    auto [left, bottom, right, top] = FindAnchoredEdges(EdgesOf(mClipRange)).edges;
    // SetBaseClipRegion expects a region without the offset, so position and offset are both taken
    // off. With the panel at x = 100 and an offset of 30, an anchored edge at 250 is stored as
    // 120; adding both again gives 250, so scrolling doesn't move the edge.
    const Vector2 origin = Vector2(cachedTransform()->localPosition()) + mClipOffset;
    if (leftAnchor.target) left -= origin.x;
    if (rightAnchor.target) right -= origin.x;
    if (bottomAnchor.target) bottom -= origin.y;
    if (topAnchor.target) top -= origin.y;

    // The centre stays midway even if the edges cross: left 10 and right 6 with a softness of 4
    // give centre 8 and width 4.
    SetBaseClipRegion({Mathf::Lerp(left, right, 0.5f), Mathf::Lerp(bottom, top, 0.5f),
                       std::max({right - left, kLeastRegionSize, mClipSoftness.x}),
                       std::max({top - bottom, kLeastRegionSize, mClipSoftness.y})});
}

// Corners and sides

Corners UIPanel::localCorners() {
    return mClipping != Clipping::None ? CornersOf(ClipEdges()) : ToLocal(worldCorners(), cachedTransform());
}

Corners UIPanel::worldCorners() {
    if (mClipping != Clipping::None) return ToWorld(CornersOf(ClipEdges()), cachedTransform());
    if (anchorCamera()) return BrixTools::GetWorldCorners(mCam, cameraRayDistance());
    // With neither region nor camera, the corners are those of a screen-sized rectangle around the
    // origin, moved by the panel's position if anchorOffset is set.
    Corners corners = CornersOf(ClipEdges());
    if (anchorOffset)
        for (Vector3& corner : corners) corner += cachedTransform()->position();
    return corners;
}

Sides UIPanel::GetSides(const Ref<Transform>& relativeTo) {
    if (mClipping != Clipping::None) return ToLocal(ToWorld(SidesOf(ClipEdges()), cachedTransform()), relativeTo);
    if (!anchorOffset || !anchorCamera()) return UIRect::GetSides(relativeTo);
    // The position is in world space, so it is added before the sides are converted to relativeTo.
    Sides sides = UIRect::GetSides(nullptr);
    for (Vector3& side : sides) side += cachedTransform()->position();
    return ToLocal(sides, relativeTo);
}

// Visibility

void UIPanel::UpdateTransformMatrix() {
    const Ref<Transform>& own = cachedTransform();
    if (own->hasChanged()) {
        // The flag is cleared so that later calls in this frame can use the cached values until
        // the transform changes again.
        own->SetHasChanged(false);
        mMatrixFrame = -1;
        mResized = true; // its widgets may have come into a region above it, or left one
    }
    const int frame = Time::frameCount();
    // The work is done once a frame, unless something has set mMatrixFrame back to -1, which no
    // frame count equals.
    if (std::exchange(mMatrixFrame, frame) == frame) return;

    worldToLocal = own->worldToLocalMatrix();
    // With centre 0, 0, offset 0, -50 and size 300 by 200, mMin is -150, -150 and mMax is 150, 50.
    const Vector2 center = mClipOffset + Vector2{mClipRange.x, mClipRange.y};
    const Vector2 half = GetViewSize() * 0.5f;
    mMin = center - half;
    mMax = center + half;
}

bool UIPanel::IsVisible(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d) {
    UpdateTransformMatrix();
    // Without a region the view is what the camera shows, wherever the panel stands and however it is turned.
    const Ref<Camera> viewer = mClipping == Clipping::None ? anchorCamera() : nullptr;
    const auto toView = [&](const Vector3& corner) {
        return viewer ? viewer->WorldToViewportPoint(corner) : worldToLocal.MultiplyPoint3x4(corner);
    };
    const Vector2 low = viewer ? Vector2::zero() : mMin, high = viewer ? Vector2::one() : mMax;
    // Only the box around the four corners is compared, so a turned rectangle may count as visible
    // when just its box reaches the region.
    Vector3 min = toView(a), max = min;
    for (const Vector3& corner : {b, c, d}) {
        const Vector3 seen = toView(corner);
        min = Vector3::Min(min, seen);
        max = Vector3::Max(max, seen);
    }
    return !(max.x < low.x || max.y < low.y || min.x > high.x || min.y > high.y);
}

bool UIPanel::IsVisible(const Vector3& worldPos) {
    // This is the panel's own alpha, not the final one that includes its parents.
    if (mAlpha < UIWidget::kInvisibleAlpha) return false;
    return !hasClipping() || IsVisible(worldPos, worldPos, worldPos, worldPos);
}

bool UIPanel::IsVisible(const Ref<UIWidget>& w) {
    std::optional<Corners> corners;
    for (Ref<UIPanel> panel = this; panel; panel = panel->mParentPanel) {
        if (!panel->hasClipping() && !w->hideIfOffScreen) continue;
        // The corners are fetched at most once, and only if some panel on the way up needs the
        // test.
        if (!corners) corners = w->worldCorners();
        const auto& [a, b, c, d] = *corners;
        if (!panel->IsVisible(a, b, c, d)) return false;
    }
    return true;
}

bool UIPanel::Affects(const Ref<UIWidget>& w) {
    if (!w || !w->panel) return false;
    // The search climbs from this panel, not from the widget's, and stops where no panel from
    // there upwards clips.
    return Owns(*w) || (hasCumulativeClipping() && mParentPanel && mParentPanel->Affects(w));
}

// Constraints

Vector3 UIPanel::CalculateConstrainOffset(const Vector2& min, const Vector2& max) {
    const auto [left, bottom, right, top] = ClipEdges();
    // The inset shrinks the area on all four sides: a region of 300 by 200 around the origin with
    // a softness of 4 leaves -146 to 146 by -96 to 96.
    const Vector2 inset = softBorderPadding && mClipping == Clipping::SoftClip ? mClipSoftness : Vector2::zero();
    return BrixMath::ConstrainRect(min, max, Vector2{left, bottom} + inset, Vector2{right, top} - inset);
}

bool UIPanel::ConstrainTargetToBounds(const Ref<Transform>& target, Bounds& targetBounds, bool immediate) {
    // Without a region the area is the screen, in pixels.
    const Ref<UIRoot> uiRoot = mClipping == Clipping::None ? root() : nullptr;
    const float scale = uiRoot ? uiRoot->pixelSizeAdjustment() : 1;
    // Bounds are divided into pixels and the result is multiplied back: with a scale of 0.5, an
    // edge at 300 is tested as 600, and an offset of -20 pixels becomes -10 units.
    const Vector3 offset = CalculateConstrainOffset(targetBounds.min() / scale, targetBounds.max() / scale) * scale;
    if (!(offset.sqrMagnitude() > 0)) return false;

    const Vector3 goal = target->localPosition() + offset;
    if (immediate) {
        target->SetLocalPosition(goal);
        // The caller's bounds follow the target only here; with a spring they are left alone,
        // since the target has yet to move.
        targetBounds.center += offset;
        // A spring still running would pull the target away from its new place.
        SpringPosition::Stop(target);
    } else {
        const Ref<SpringPosition> spring = SpringPosition::Begin(target->gameObject(), goal, kConstrainStrength);
        spring->ignoreTimeScale = true;
        // The goal was computed from localPosition, so the spring has to work in local space.
        spring->worldSpace = false;
    }
    return true;
}

bool UIPanel::ConstrainTargetToBounds(const Ref<Transform>& target, bool immediate) {
    // The bounds are measured afresh on each call, and the shifted copy is dropped afterwards.
    // Callers that want to keep it use the other overload.
    Bounds bounds = BrixMath::CalculateRelativeWidgetBounds(cachedTransform(), target);
    return ConstrainTargetToBounds(target, bounds, immediate);
}

} // namespace UlmarEngine::Brix
