#include "Toolkit/Controls/UITooltip.h"
#include "ScriptApi/Graphics/Screen.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

void UITooltip::Describe(Description<UITooltip>& type) {
    type.Class<ScriptBehaviour>("UITooltip");
    type.Field("uiCamera", &UITooltip::uiCamera);
    type.Field("text", &UITooltip::text);
    type.Field("tooltipRoot", &UITooltip::tooltipRoot);
    type.Field("background", &UITooltip::background);
    type.Field("appearSpeed", &UITooltip::appearSpeed);
    type.Field("scalingTransitions", &UITooltip::scalingTransitions);
    type.Method("Awake", &UITooltip::Awake);
    type.Method("Start", &UITooltip::Start);
    type.Method("Update", &UITooltip::Update);
    type.Method("OnDestroy", &UITooltip::OnDestroy);
    type.ResetStatics([] { mInstance = nullptr; });
}

bool UITooltip::isVisible() { return mInstance && mInstance->mTarget == 1; }

void UITooltip::Show(const String& text) {
    if (mInstance) mInstance->SetText(text);
}

void UITooltip::Hide() {
    if (mInstance) mInstance->FadeOut();
}

void UITooltip::Awake() {
    mInstance = this;
    mTrans = transform();
}

void UITooltip::OnDestroy() {
    if (mInstance == Ref(this)) mInstance = nullptr;
}

void UITooltip::Start() {
    mWidgets = GetComponentsInChildren<UIWidget>();
    mPos = mTrans->localPosition();
    if (!uiCamera) uiCamera = BrixTools::FindCameraForLayer(gameObject()->layer());
    SetAlpha(0);
}

void UITooltip::FadeOut() {
    mTooltip = nullptr;
    mHasObject = false;
    mTarget = 0;
}

void UITooltip::Update() {
    constexpr float kArrived = 0.001f;
    constexpr float kSlide = 0.25f, kExtraScale = 0.5f; // where the transition begins, relative to the size
    const bool wasDestroyed = mHasObject && !mTooltip;
    if (wasDestroyed || mTooltip != UICamera::tooltipObject()) FadeOut();
    if (mCurrent == mTarget) return;

    mCurrent = Mathf::Lerp(mCurrent, mTarget, RealTime::deltaTime() * appearSpeed);
    if (Mathf::Abs(mCurrent - mTarget) < kArrived) mCurrent = mTarget;
    SetAlpha(mCurrent * mCurrent);
    if (!scalingTransitions) return;
    const Vector3 slide = Vector3{mSize.x, -mSize.y, 0} * kSlide;
    mTrans->SetLocalPosition(Vector3::Lerp(mPos - slide, mPos, mCurrent));
    mTrans->SetLocalScale(Vector3::one() * (1 + kExtraScale - mCurrent * kExtraScale));
}

void UITooltip::SetAlpha(float val) {
    for (const Ref<UIWidget>& widget : mWidgets)
        if (widget) widget->SetAlpha(val);
}

void UITooltip::SetText(const String& tooltipText) {
    if (!text || String::IsNullOrEmpty(tooltipText)) {
        FadeOut();
        return;
    }
    mTarget = 1;
    mTooltip = UICamera::tooltipObject();
    mHasObject = bool(mTooltip);
    text->SetText(tooltipText);
    FitToText();

    mPos = UICamera::lastEventPosition();
    if (uiCamera)
        PlaceInViewport();
    else
        PlaceInPixels();
    const Ref<GameObject> anchored = tooltipRoot ? tooltipRoot : text->gameObject();
    anchored->BroadcastMessage(FixedTexts::kUpdateAnchorsMessage, SendMessageOptions::DontRequireReceiver);
}

/// Fits the background to the text, with the label's margin at the top left also at the bottom right.
void UITooltip::FitToText() {
    const Ref<Transform> label = text->transform();
    mSize = Vector2::Scale(text->printedSize(), label->localScale());
    if (!background) return;
    const Vector3 offset = label->localPosition();
    const Vector4 border = background->border();
    mSize.x += border.x + border.z + (offset.x - border.x) * 2;
    mSize.y += border.y + border.w + (-offset.y - border.y) * 2;
    background->SetWidth(Mathf::RoundToInt(mSize.x));
    background->SetHeight(Mathf::RoundToInt(mSize.y));
}

// The tooltip extends to the right of the pointer and below it. Near the edge of the screen, it is moved left and up.
void UITooltip::PlaceInViewport() {
    const float width = float(Screen::width()), height = float(Screen::height());
    const Ref<Transform> parent = mTrans->parent();
    const float halfViewInUnits = uiCamera->orthographicSize() / (parent ? parent->lossyScale().y : 1);
    const float pixelsPerUnit = height * 0.5f / halfViewInUnits;
    mPos.x = Mathf::Min(Mathf::Clamp01(mPos.x / width), 1 - pixelsPerUnit * mSize.x / width);
    mPos.y = Mathf::Max(Mathf::Clamp01(mPos.y / height), pixelsPerUnit * mSize.y / height);
    mTrans->SetPosition(uiCamera->ViewportToWorldPoint(mPos));
    mPos = ToWholeUnits(mTrans->localPosition());
    mTrans->SetLocalPosition(mPos);
}

void UITooltip::PlaceInPixels() {
    const float width = float(Screen::width()), height = float(Screen::height());
    mPos.x = Mathf::Min(mPos.x, width - mSize.x) - width * 0.5f;
    mPos.y = Mathf::Max(mPos.y, mSize.y) - height * 0.5f;
}

} // namespace UlmarEngine::Brix
