#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UILabel;
class UISprite;
class UIWidget;

/// The scene's one tooltip: a label on a background that fades in beside the pointer and stays on the screen. It hides
/// by itself when the pointer leaves the object that it is about.
///     void OnTooltip(bool show) { UITooltip::Show(show ? "Feeds the gulls" : ""); }
class UITooltip : public ScriptBehaviour {
public:
    static void Describe(Description<UITooltip>& type);

    Ref<Camera> uiCamera; ///< found by the layer when null
    Ref<UILabel> text;
    Ref<GameObject> tooltipRoot; ///< anchors below it follow a new text; the label's object when null
    Ref<UISprite> background;
    float appearSpeed = 10; ///< the part of the remaining way, per second
    bool scalingTransitions = true;

    static bool isVisible();
    static void Show(const String& text); ///< an empty one hides it
    static void ShowText(const String& text) { Show(text); }
    static void Hide();

protected:
    virtual void Start();
    virtual void Update();
    virtual void SetAlpha(float val);
    virtual void SetText(const String& tooltipText);

    static inline Ref<UITooltip> mInstance; ///< the last one that woke
    Ref<GameObject> mTooltip;               ///< what it is about
    Ref<Transform> mTrans;
    float mTarget = 0, mCurrent = 0; ///< visibility
    Vector3 mPos, mSize;             ///< where it comes to rest, and how large it is there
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
