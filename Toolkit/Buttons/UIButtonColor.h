#pragma once
#include "ScriptApi/Math/Color.h"
#include "Toolkit/Controls/UIWidgetContainer.h"

namespace UlmarEngine::Brix {

class TweenColor;
class UIWidget;

/// Tints a widget, a renderer or a light while a pointer hovers over this game object or presses it.
class UIButtonColor : public UIWidgetContainer {
public:
    static void Describe(Description<UIButtonColor>& type);

    enum class State { Normal, Hover, Pressed, Disabled };

    Ref<GameObject> tweenTarget; ///< the object to tint; null ignores the pointer
    Color hover{225 / 255.0f, 200 / 255.0f, 150 / 255.0f};
    Color pressed{183 / 255.0f, 163 / 255.0f, 123 / 255.0f};
    Color disabledColor = Color::grey();
    float duration = 0.2f; ///< seconds of a transition

    State state() const { return mState; }
    void SetState(State state) { SetState(state, false); }
    virtual void SetState(State state, bool instant);
    void UpdateColor(bool instant);

    Color defaultColor(); ///< the colour of State::Normal; initially that of the target
    void SetDefaultColor(const Color& color);
    void ResetDefaultColor() { SetDefaultColor(mStartingColor); }
    void CacheDefaultColor();

    virtual bool isEnabled() const { return enabled(); }
    virtual void SetIsEnabled(bool value) { SetEnabled(value); }

protected:
    virtual void OnInit();
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void OnHover(bool isOver);
    virtual void OnPress(bool isPressed);
    virtual void OnDragOver();
    virtual void OnDragOut();

    Color mStartingColor, mDefaultColor;
    bool mInitDone = false;
    Ref<UIWidget> mWidget;
    State mState = State::Normal;

private:
    void StopTween(); ///< jumps to its end
    void Start();
    void FollowPointer(State state);
    Color GetStateColor() const;

    Ref<TweenColor> mTween; ///< the last transition
};

} // namespace UlmarEngine::Brix
