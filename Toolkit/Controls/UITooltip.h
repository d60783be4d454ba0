#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UILabel;
class UISprite;
class UIWidget;

/// The scene's one tooltip: a label on a background that fades in beside the pointer and stays on the screen. It hides
/// when the pointer leaves the object that it describes.
///     void OnTooltip(bool show) { UITooltip::Show(show ? "Feeds the gulls" : ""); }
class UITooltip : public ScriptBehaviour {
public:
    static void Describe(Description<UITooltip>& type);

    Ref<Camera> uiCamera; ///< by default the camera that draws this layer
    Ref<UILabel> text;
    Ref<GameObject> tooltipRoot; ///< anchors below it are updated after a new text; by default the label's object
    Ref<UISprite> background;
    float appearSpeed = 10; ///< the rate of the exponential transition, per second
    bool scalingTransitions = true;

    static bool isVisible();
    static void Show(const String& text); ///< an empty text hides the tooltip
    static void ShowText(const String& text) { Show(text); }
    static void Hide();

protected:
    virtual void Start();
    virtual void Update();
    virtual void SetAlpha(float val);
    virtual void SetText(const String& tooltipText);

    static inline Ref<UITooltip> mInstance; ///< the tooltip that woke last
    Ref<GameObject> mTooltip;               ///< the object that the tooltip describes
    bool mHasObject = false; ///< false for a text that belongs to none; if true, a null mTooltip was destroyed
    Ref<Transform> mTrans;
    float mTarget = 0, mCurrent = 0; ///< visibility from 0 to 1
    Vector3 mPos, mSize;             ///< the place and size at the end of the transition
    Array<Ref<UIWidget>> mWidgets;

private:
    void Awake();
    void OnDestroy();
    void FadeOut();
    void FitToText();
    void PlaceInViewport();
    void PlaceInPixels();
};

} // namespace UlmarEngine::Brix
