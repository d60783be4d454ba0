/*
 * Draws the value as a bar of length mSize that slides along the track, and reads pointer
 * positions by the same geometry. ForceUpdate maps a value to the bar's middle and LocalToValue is
 * its inverse, so a change to one needs the matching change in the other. Dragging comes from
 * UISlider.
 */
#include "Toolkit/Controls/UIScrollBar.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

void UIScrollBar::Describe(Description<UIScrollBar>& type) {
    type.Class<UISlider>("UIScrollBar");
    type.Field("mSize", &UIScrollBar::mSize, SerializeField());
    type.Field("mScroll", &UIScrollBar::mScroll, SerializeField());
    type.Field("mDir", &UIScrollBar::mDir, SerializeField());
    type.Property("scrollValue", &UIScrollBar::scrollValue, &UIScrollBar::SetScrollValue);
    type.Property("barSize", &UIScrollBar::barSize, &UIScrollBar::SetBarSize);
}

void UIScrollBar::Upgrade() {
    // Runs the conversion once, so later calls from OnValidate don't put the old value back.
    if (mDir == Direction::Upgraded) return;
    mValue = mScroll;
    if (mDir == Direction::Horizontal)
        mFill = mInverted ? FillDirection::RightToLeft : FillDirection::LeftToRight;
    else
        mFill = mInverted ? FillDirection::BottomToTop : FillDirection::TopToBottom;
    mDir = Direction::Upgraded;
}

void UIScrollBar::OnStart() {
    UISlider::OnStart();
    // A foreground on the bar's own object is left out, as that object may already be listened to
    // as the track.
    if (!mFG || mFG->gameObject() == gameObject() || !ControlCollider::Exists(*mFG)) return;
    ListenToHandle(mFG->gameObject());
    mFG->autoResizeBoxCollider = true;
}

void UIScrollBar::SetBarSize(float size) {
    size = Mathf::Clamp01(size);
    if (size == mSize) return;
    mSize = size;
    mIsDirty = true;
    // An inactive bar keeps mIsDirty, so Update redraws it once it is active.
    if (!isActiveAndEnabled()) return;
    if (!current) NotifyChange();
    ForceUpdate();
}

void UIScrollBar::ForceUpdate() {
    if (!mFG) {
        UIProgressBar::ForceUpdate();
        return;
    }
    mIsDirty = false;
    const float half = Mathf::Clamp01(mSize) * 0.5f;
    // Half the bar is kept free at both ends. With size 0.4 and value 0.25, the middle is 0.2 +
    // 0.6 * 0.25 = 0.35 and the bar covers 0.15 to 0.55.
    const float middle = Mathf::Lerp(half, 1 - half, value());
    DrawRange(middle - half, middle + half);
    if (!thumb) return;
    // Read after DrawRange, since the thumb goes to the centre of the part now drawn.
    const Vector4 edges = mFG->drawingDimensions();
    SetThumbPosition(mFG->transform()->TransformPoint((edges.x + edges.z) * 0.5f, (edges.y + edges.w) * 0.5f, 0));
}

/// The middle of the bar follows the pointer.
float UIScrollBar::LocalToValue(const Vector2& localPos) {
    if (!mFG) return value();
    const Corners corners = mFG->localCorners();
    const int axis = isHorizontal() ? 0 : 1;
    const float half = Mathf::Clamp01(mSize) * 0.5f;
    // On a track from 0 to 200 with size 0.4, the middle can travel from 40 to 160, so a pointer
    // at 70 gives 30 / 120 = 0.25.
    const float low = Mathf::Lerp(corners[0][axis], corners[2][axis], half);
    const float high = Mathf::Lerp(corners[0][axis], corners[2][axis], 1 - half);
    // A bar as long as the track has no room to move, and the division below would be by zero.
    if (high == low) return value();
    return (isInverted() ? high - localPos[axis] : localPos[axis] - low) / (high - low);
}

} // namespace UlmarEngine::Brix
