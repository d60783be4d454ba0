#include "Toolkit/Controls/UIColorPicker.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Images/UITexture.h"
#include "Toolkit/Scrolling/DragMath.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <limits>

namespace UlmarEngine::Brix {

void UIColorPicker::Describe(Description<UIColorPicker>& type) {
    type.Class<ScriptBehaviour>("UIColorPicker");
    type.Field("value", &UIColorPicker::value);
    type.Field("selectionWidget", &UIColorPicker::selectionWidget);
    type.Field("onChange", &UIColorPicker::onChange);
    type.Method("Start", &UIColorPicker::Start);
    type.Method("Update", &UIColorPicker::Update);
    type.Method("OnDestroy", &UIColorPicker::OnDestroy);
    type.Method("OnPress", &UIColorPicker::OnPress);
    type.Method("OnDrag", &UIColorPicker::OnDrag);
    type.Method("OnPan", &UIColorPicker::OnPan);
    type.ResetStatics([] {
        current = nullptr;
        mRed = mGreen = mBlue = nullptr;
    });
}

// --- The field

static Ref<AnimationCurve> MakeEvenCurve(std::initializer_list<float> values) {
    Array<Keyframe> keys;
    for (const float value : values) keys.Add({float(keys.size()) / float(values.size() - 1), value});
    return New<AnimationCurve>(keys);
}

Vector3 UIColorPicker::GetHue(float x) {
    if (!mRed) { // red, yellow, green, cyan, blue, magenta, red, grey
        mRed = MakeEvenCurve({1, 1, 0, 0, 0, 1, 1, 0.5f});
        mGreen = MakeEvenCurve({0, 1, 1, 1, 0, 0, 0, 0.5f});
        mBlue = MakeEvenCurve({0, 0, 0, 1, 1, 1, 0, 0.5f});
    }
    return {mRed->Evaluate(x), mGreen->Evaluate(x), mBlue->Evaluate(x)};
}

static Color Shade(const Vector3& hue, float y) {
    const Vector3 shaded = y < 0.5f ? hue * (2 * y) : Vector3::Lerp(hue, Vector3::one(), 2 * y - 1);
    return {shaded.x, shaded.y, shaded.z};
}

Color UIColorPicker::Sample(float x, float y) { return Shade(GetHue(x), y); }

/// Returns the point that a texel shows. Texel (1, 1) shows the origin, so the first row and column lie below 0.
Vector2 UIColorPicker::GetTexelPoint(int index) const {
    return {float(index % mWidth - 1) / float(mWidth), float(index / mWidth - 1) / float(mHeight)};
}

Array<Color> UIColorPicker::PaintField() const {
    Array<Vector3> hues;
    for (int x = 0; x < mWidth; ++x) hues.Add(GetHue(GetTexelPoint(x).x));
    Array<Color> texels;
    texels.reserve(size_t(mWidth) * size_t(mHeight));
    for (int y = 0; y < mHeight; ++y) {
        const float brightness = GetTexelPoint(y * mWidth).y;
        for (const Vector3& hue : hues) texels.Add(Shade(hue, brightness));
    }
    return texels;
}

void UIColorPicker::Start() {
    mTrans = transform();
    mUITex = GetComponent<UITexture>();
    mCam = UICamera::FindCameraForLayer(gameObject()->layer());
    if (!mUITex) return;
    mWidth = mUITex->width();
    mHeight = mUITex->height();
    mTex = New<Texture2D>(mWidth, mHeight, TextureFormat::RGB24, false);
    mTex->SetPixels(PaintField());
    mTex->SetFilterMode(FilterMode::Trilinear);
    mTex->SetWrapMode(TextureWrapMode::Clamp);
    mTex->Apply();
    mUITex->SetMainTexture(mTex);
    Select(value);
}

void UIColorPicker::Update() {
    if (mMarkerWaits) PlaceMarker(false);
}

void UIColorPicker::OnDestroy() {
    if (mTex) Destroy(std::exchange(mTex, nullptr));
}

// --- Picking

void UIColorPicker::OnPress(bool pressed) {
    if (enabled() && pressed && !CurrentPointer::IsController()) Sample();
}

void UIColorPicker::OnDrag() {
    if (enabled()) Sample();
}

void UIColorPicker::OnPan(Vector2 delta) {
    if (enabled()) Select(mPos + delta);
}

void UIColorPicker::Select(Vector2 v) {
    mPos = {Mathf::Clamp01(v.x), Mathf::Clamp01(v.y)};
    PlaceMarker(true);
    Pick(Sample(mPos.x, mPos.y));
}

Vector2 UIColorPicker::Select(Color c) {
    if (!mUITex) {
        value = c;
        return mPos;
    }
    const Array<Color> texels = PaintField();
    float least = std::numeric_limits<float>::max();
    for (int i = 0; i < texels.Count(); ++i) {
        const float distance = Vector3{texels[i].b - c.b, texels[i].r - c.r, texels[i].g - c.g}.sqrMagnitude();
        if (!(distance < least)) continue;
        least = distance;
        mPos = GetTexelPoint(i);
    }
    PlaceMarker(false);
    Pick(c);
    return mPos;
}

void UIColorPicker::Sample() {
    if (!mUITex || !mCam) return;
    const Plane plane(mTrans->rotation() * Vector3::back(), mTrans->position());
    const std::optional<Vector3> hit =
        DragMath::Intersect(plane, mCam->cachedCamera()->ScreenPointToRay(UICamera::lastEventPosition()));
    if (!hit) return;
    const Vector3 point = mTrans->InverseTransformPoint(*hit);
    const Corners corners = mUITex->localCorners();
    for (const int axis : {0, 1}) mPos[axis] = Mathf::InverseLerp(corners[0][axis], corners[2][axis], point[axis]);
    PlaceMarker(false);
    Pick(Sample(mPos.x, mPos.y));
}

void UIColorPicker::PlaceMarker(bool flatten) {
    if (!selectionWidget || !mUITex || !mCam) return;
    mMarkerWaits = !BrixTools::HasSpace(mTrans);
    if (mMarkerWaits) return;
    const Corners corners = mUITex->localCorners();
    Vector3 point = mTrans->TransformPoint(Mathf::Lerp(corners[0].x, corners[2].x, mPos.x),
                                           Mathf::Lerp(corners[0].y, corners[2].y, mPos.y), 0);
    if (flatten) point.z = 0;
    BrixMath::OverlayPosition(selectionWidget->transform(), point, mCam->cachedCamera());
}

void UIColorPicker::Pick(const Color& color) {
    value = color;
    const CurrentScope scope(current, this);
    EventDelegate::Execute(onChange);
}

} // namespace UlmarEngine::Brix
