#include "Toolkit/Buttons/UIButtonColor.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/CurrentPointer.h"
#include "Toolkit/Tweens/TweenAlpha.h"
#include "Toolkit/Tweens/TweenColor.h"

namespace UlmarEngine::Brix {

void UIButtonColor::Describe(Description<UIButtonColor>& type) {
    type.Class<UIWidgetContainer>("UIButtonColor");
    type.Field("tweenTarget", &UIButtonColor::tweenTarget);
    type.Field("hover", &UIButtonColor::hover);
    type.Field("pressed", &UIButtonColor::pressed);
    type.Field("disabledColor", &UIButtonColor::disabledColor);
    type.Field("duration", &UIButtonColor::duration);
    type.Property<State() const, void(State)>("state", &UIButtonColor::state, &UIButtonColor::SetState);
    type.Property("defaultColor", &UIButtonColor::defaultColor, &UIButtonColor::SetDefaultColor);
    type.Property("isEnabled", &UIButtonColor::isEnabled, &UIButtonColor::SetIsEnabled);
    type.Method("ResetDefaultColor", &UIButtonColor::ResetDefaultColor);
    type.Method("CacheDefaultColor", &UIButtonColor::CacheDefaultColor);
    type.Method("Start", &UIButtonColor::Start);
    type.Method("OnEnable", &UIButtonColor::OnEnable);
    type.Method("OnDisable", &UIButtonColor::OnDisable);
    type.Method("OnHover", &UIButtonColor::OnHover);
    type.Method("OnPress", &UIButtonColor::OnPress);
    type.Method("OnDragOver", &UIButtonColor::OnDragOver);
    type.Method("OnDragOut", &UIButtonColor::OnDragOut);
}

void UIButtonColor::OnInit() {
    mInitDone = true;
    if (!tweenTarget && !Application::isPlaying()) tweenTarget = gameObject();
    if (!tweenTarget) return;

    mWidget = tweenTarget->GetComponent<UIWidget>();
    const Ref<Renderer> targetRenderer = tweenTarget->renderer();
    if (mWidget) {
        mDefaultColor = mWidget->color();
        // A widget that is just fading in will rest with the alpha at the end.
        if (const Ref<TweenAlpha> fade = mWidget->GetComponent<TweenAlpha>(); fade && fade->enabled())
            mDefaultColor.a = Mathf::Max(mDefaultColor.a, fade->to);
    } else if (targetRenderer) {
        const Ref<Material> material =
            Application::isPlaying() ? targetRenderer->material() : targetRenderer->sharedMaterial();
        mDefaultColor = material ? material->color() : Color::white();
    } else if (const Ref<Light> targetLight = tweenTarget->light()) {
        mDefaultColor = targetLight->color();
    } else {
        tweenTarget = nullptr;
        mInitDone = false;
        return;
    }
    mStartingColor = mDefaultColor;
}

void UIButtonColor::CacheDefaultColor() {
    if (!mInitDone) OnInit();
}

Color UIButtonColor::defaultColor() {
    CacheDefaultColor();
    return mDefaultColor;
}

void UIButtonColor::SetDefaultColor(const Color& color) {
    CacheDefaultColor();
    mDefaultColor = color;
    // Entering the current state again starts a tween to the new colour. A disabled control keeps its colour.
    SetState(std::exchange(mState, State::Disabled), false);
}

void UIButtonColor::SetState(State state, bool instant) {
    CacheDefaultColor();
    if (state == mState) return;
    mState = state;
    UpdateColor(instant);
}

Color UIButtonColor::GetStateColor() const {
    switch (mState) {
    case State::Hover: return hover;
    case State::Pressed: return pressed;
    case State::Disabled: return disabledColor;
    default: return mDefaultColor;
    }
}

void UIButtonColor::UpdateColor(bool instant) {
    if (!tweenTarget) return;
    mTween = TweenColor::Begin(tweenTarget, duration, GetStateColor(), UITweener::kButtonGroup);
    if (instant) StopTween();
}

void UIButtonColor::StopTween() {
    if (!mTween) return;
    mTween->SetValue(mTween->to);
    mTween->SetEnabled(false);
}

// --- Events

void UIButtonColor::Start() {
    CacheDefaultColor();
    if (isEnabled()) return;
    SetState(State::Disabled, true);
    StopTween(); // ends the fade that a script began if it has just disabled the control
}

void UIButtonColor::OnEnable() {
    if (mInitDone) OnHover(UICamera::IsHighlighted(gameObject()));
    if (CurrentPointer::HasPressed(gameObject()))
        OnPress(true);
    else if (CurrentPointer::IsOver(gameObject()))
        OnHover(true);
}

void UIButtonColor::OnDisable() {
    if (!mInitDone || !tweenTarget) return;
    SetState(State::Normal, true);
    for (const Ref<TweenColor>& tween : tweenTarget->GetComponents<TweenColor>()) {
        tween->SetValue(mDefaultColor);
        tween->SetEnabled(false);
    }
}

void UIButtonColor::FollowPointer(State state) {
    if (!isEnabled()) return;
    CacheDefaultColor();
    if (tweenTarget) SetState(state, false);
}

void UIButtonColor::OnHover(bool isOver) { FollowPointer(isOver ? State::Hover : State::Normal); }
void UIButtonColor::OnDragOver() { FollowPointer(State::Pressed); }
void UIButtonColor::OnDragOut() { FollowPointer(State::Normal); }

void UIButtonColor::OnPress(bool isPressed) {
    if (!UICamera::currentTouch) return;
    if (isPressed)
        FollowPointer(State::Pressed);
    else
        FollowPointer(CurrentPointer::StillHovers(gameObject()) ? State::Hover : State::Normal);
}

} // namespace UlmarEngine::Brix
