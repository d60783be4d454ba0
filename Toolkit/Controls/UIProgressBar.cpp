/*
 * Turns a stored fraction into a picture and back. SetValue clamps and stores the number, value()
 * snaps it to the steps, and ForceUpdate fills or crops the foreground and then places the thumb.
 * Swapping a widget only raises mIsDirty, which Update turns into a redraw. In the other
 * direction, ScreenToValue takes a screen point through the bar's plane to LocalToValue. Handlers
 * run inside NotifyChange, which publishes the bar as the static current.
 */
#include "Toolkit/Controls/UIProgressBar.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Controls/ControlCollider.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Images/UIBasicSprite.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIProgressBar::Describe(Description<UIProgressBar>& type) {
    type.Class<UIWidgetContainer>("UIProgressBar");
    type.Field("thumb", &UIProgressBar::thumb);
    type.Field("mBG", &UIProgressBar::mBG, SerializeField());
    type.Field("mFG", &UIProgressBar::mFG, SerializeField());
    type.Field("mValue", &UIProgressBar::mValue, SerializeField());
    type.Field("mFill", &UIProgressBar::mFill, SerializeField());
    type.Field("numberOfSteps", &UIProgressBar::numberOfSteps);
    type.Field("onChange", &UIProgressBar::onChange);
    type.Property("value", &UIProgressBar::value, &UIProgressBar::SetValue);
    type.Property("alpha", &UIProgressBar::alpha, &UIProgressBar::SetAlpha);
    type.Property("fillDirection", &UIProgressBar::fillDirection, &UIProgressBar::SetFillDirection);
    type.Method("Start", &UIProgressBar::Start);
    type.Method("Update", &UIProgressBar::Update);
    type.Method("OnValidate", &UIProgressBar::OnValidate);
    type.Method("OnPan", &UIProgressBar::OnPan);
    type.Method("ForceUpdate", &UIProgressBar::ForceUpdate);
    // If this static stayed set, Start would skip the first notification of later bars.
    type.ResetStatics([] { current = nullptr; });
}

void UIProgressBar::Start() {
    // Must come first: an override may replace mValue and mFill, which the handlers and the redraw
    // below read.
    Upgrade();
    if (Application::isPlaying()) {
        if (mBG) mBG->autoResizeBoxCollider = true;
        OnStart();
        if (!current) NotifyChange();
    }
    ForceUpdate();
}

void UIProgressBar::Update() {
    if (mFG && !mFG->enabled()) mFG->UpdateAnchors(); // an empty bar's foreground is disabled, and may be the track
    if (mIsDirty || (thumb && GetTrackSize() != mTrackSize)) ForceUpdate();
}

void UIProgressBar::OnValidate() {
    constexpr int kMostSteps = 20;
    const bool isLive = isActiveAndEnabled();
    // Converts before clamping, so that a value taken from old fields is brought into range too.
    if (isLive) Upgrade();
    mValue = Mathf::Clamp01(mValue);
    numberOfSteps = Mathf::Clamp(numberOfSteps, 0, kMostSteps);
    if (isLive) ForceUpdate();
}

const Ref<Transform>& UIProgressBar::cachedTransform() {
    if (!mTrans) mTrans = transform();
    return mTrans;
}

const Ref<Camera>& UIProgressBar::cachedCamera() {
    // Looked up only while mCam is empty; UISlider stores the event's camera there before it asks
    // for a value.
    if (!mCam) mCam = BrixTools::FindCameraForLayer(gameObject()->layer());
    return mCam;
}

// --- The value

float UIProgressBar::value() const {
    if (numberOfSteps < 2) return mValue;
    const float intervals = float(numberOfSteps - 1);
    // With 5 steps there are 4 intervals, so 0.3 becomes 1.2, rounds to 1 and shows as 0.25. Fewer
    // than 2 steps would leave no interval to divide by.
    return Mathf::Round(mValue * intervals) / intervals;
}

void UIProgressBar::SetValue(float newValue) {
    const float shown = value();
    mValue = Mathf::Clamp01(newValue);
    // Compares snapped values: with 5 steps, going from 0.3 to 0.35 still shows 0.25, so nothing
    // is redrawn or reported, yet mValue keeps 0.35.
    if (value() == shown) return;
    ForceUpdate();
    if (isActiveAndEnabled() && EventDelegate::IsValid(onChange)) NotifyChange();
}

void UIProgressBar::NotifyChange() {
    const CurrentScope scope(current, this);
    EventDelegate::Execute(onChange);
}

void UIProgressBar::OnPan(Vector2 delta) {
    if (!enabled()) return;
    const float step = isHorizontal() ? delta.x : delta.y;
    // Clamped here as well as in SetValue, because the last line writes mValue directly. With 5
    // steps, three pans of 0.05 from 0.25 reach 0.4, which shows as 0.5.
    const float panned = Mathf::Clamp01(isInverted() ? mValue - step : mValue + step);
    SetValue(panned);
    mValue = panned; // lets small steps add up, even if a handler sets the snapped value
}

float UIProgressBar::ScreenToValue(const Vector2& screenPos) {
    // This call also fills mCam, which the ray below needs. Without a camera or a hit, the shown
    // value is returned.
    if (!cachedCamera()) return value();
    const Ref<Transform>& bar = cachedTransform();
    const Plane plane(bar->rotation() * Vector3::back(), bar->position());
    const std::optional<Vector3> hit = DragMath::Intersect(plane, mCam->ScreenPointToRay(screenPos));
    if (!hit) return value();
    return LocalToValue((mFG ? mFG->cachedTransform() : bar)->InverseTransformPoint(*hit));
}

float UIProgressBar::LocalToValue(const Vector2& localPos) {
    if (!mFG) return value();
    const Corners corners = mFG->localCorners();
    const int axis = isHorizontal() ? 0 : 1;
    // Corner 0 is the low end and corner 2 the high end. On a track from -100 to 100, position 50
    // gives 150 / 200 = 0.75, or 0.25 if inverted.
    const float fraction = (localPos[axis] - corners[0][axis]) / (corners[2][axis] - corners[0][axis]);
    return isInverted() ? 1 - fraction : fraction;
}

// --- The look

void UIProgressBar::SetForegroundWidget(const Ref<UIWidget>& widget) {
    // Several swaps before the next Update cost a single redraw.
    if (std::exchange(mFG, widget) != widget) mIsDirty = true;
}

void UIProgressBar::SetBackgroundWidget(const Ref<UIWidget>& widget) {
    if (std::exchange(mBG, widget) != widget) mIsDirty = true;
}

void UIProgressBar::SetFillDirection(FillDirection direction) {
    if (std::exchange(mFill, direction) != direction) ForceUpdate();
}

float UIProgressBar::alpha() const {
    if (mFG) return mFG->alpha();
    return mBG ? mBG->alpha() : 1;
}

void UIProgressBar::SetAlpha(float alpha) {
    // The thumb is only a transform, so its widget is looked up here; absent widgets are skipped
    // as null.
    for (const Ref<UIWidget>& widget : {mFG, mBG, thumb ? thumb->GetComponent<UIWidget>() : nullptr}) {
        if (!widget) continue;
        widget->SetAlpha(alpha);
        ControlCollider::SetEnabled(*widget, widget->alpha() > UIWidget::kInvisibleAlpha);
    }
}

void UIProgressBar::ForceUpdate() {
    constexpr float kEmpty = 0.001f;
    using SpriteFill = UIBasicSprite::FillDirection;
    // Cleared before the thumb is placed, because SetThumbPosition may raise it again to ask for
    // another try.
    mIsDirty = false;
    const float shown = value();
    const Ref<UIBasicSprite> sprite = mFG.As<UIBasicSprite>();
    if (sprite && sprite->type() == UIBasicSprite::Type::Filled) {
        // Sprites with another kind of fill keep their direction and take only the amount.
        if (sprite->fillDirection() == SpriteFill::Horizontal || sprite->fillDirection() == SpriteFill::Vertical) {
            sprite->SetFillDirection(isHorizontal() ? SpriteFill::Horizontal : SpriteFill::Vertical);
            sprite->SetInvert(isInverted());
        }
        sprite->SetFillAmount(shown);
    } else if (mFG) {
        DrawRange(0, shown);
        mFG->SetEnabled(!(shown < kEmpty)); // an empty sliced sprite would still show its borders
    }
    if (thumb && (mFG || mBG)) PlaceThumb(mFG ? mFG : mBG);
}

void UIProgressBar::DrawRange(float from, float to) {
    // Mirroring also swaps the ends, so low stays below high: 0 to 0.3 becomes 0.7 to 1.
    const float low = isInverted() ? 1 - to : from;
    const float high = isInverted() ? 1 - from : to;
    mFG->SetDrawRegion(isHorizontal() ? Vector4{low, 0, high, 1} : Vector4{0, low, 1, high});
}

/// Puts the thumb on the middle line of the track, between its borders.
void UIProgressBar::PlaceThumb(const Ref<UIWidget>& track) {
    const Corners corners = track->localCorners();
    const Vector4 border = track->border();
    const Vector3 low = corners[0] + Vector3{border.x, border.y, 0};
    const Vector3 high = corners[2] - Vector3{border.z, border.w, 0};
    const int axis = isHorizontal() ? 0 : 1;
    Vector3 position = (low + high) * 0.5f;
    // A track from -100 to 100 with borders of 10 leaves -90 to 90, so 0.25 puts the thumb at -45,
    // or at 45 if inverted.
    position[axis] = Mathf::Lerp(low[axis], high[axis], isInverted() ? 1 - value() : value());
    SetThumbPosition(track->transform()->TransformPoint(position));
}

Vector2 UIProgressBar::GetTrackSize() const {
    // Has to choose the same track as ForceUpdate, or Update would watch the wrong widget for a
    // change of size.
    const Ref<UIWidget>& track = mFG ? mFG : mBG;
    return track ? Vector2{float(track->width()), float(track->height())} : Vector2();
}

void UIProgressBar::SetThumbPosition(const Vector3& worldPos) {
    mTrackSize = GetTrackSize();
    // While this stays true, Update calls ForceUpdate every frame, until the parent has space and
    // the thumb can be placed.
    mIsDirty = !BrixTools::HasSpace(thumb->parent()); // a window that grows from nothing has no places yet
    if (mIsDirty) return;
    // A move makes the panel refill its geometry, so the thumb stays where a difference couldn't be seen.
    constexpr float kLocalTolerance = 0.001f, kWorldTolerance = 0.00001f;
    if (const Ref<Transform> parent = thumb->parent()) {
        const Vector3 local = parent->InverseTransformPoint(worldPos);
        // Below a parent the thumb sits on whole units with z at 0. The comparison uses this
        // rounded target, so one at 12 stays put when 12.4 is asked for.
        const Vector3 whole{Mathf::Round(local.x), Mathf::Round(local.y), 0};
        if (Vector3::Distance(thumb->localPosition(), whole) > kLocalTolerance) thumb->SetLocalPosition(whole);
    } else if (Vector3::Distance(thumb->position(), worldPos) > kWorldTolerance) {
        thumb->SetPosition(worldPos);
    }
}

} // namespace UlmarEngine::Brix
