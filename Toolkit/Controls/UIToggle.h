#pragma once
#include "Toolkit/Controls/UIWidgetContainer.h"
#include "Toolkit/Core/BetterList.h"
#include "Toolkit/Core/FixedTexts.h"
#include <atomic>
namespace UlmarEngine {
class Animator;
}

namespace UlmarEngine::Brix {

class EventDelegate;
class UISprite;
class UITweener;
class UIWidget;

/// A check box or, in a group, a radio button. Calls its handlers at the start and at each change, except for changes
/// that a toggle's handlers make.
class UIToggle : public UIWidgetContainer {
public:
    static void Describe(Description<UIToggle>& type);
    using Validate = Delegate<bool(bool choice)>;

    static inline BetterList<Ref<UIToggle>> list; ///< the enabled toggles
    static inline Ref<UIToggle> current;          ///< the toggle whose handlers are running
    static Ref<UIToggle> GetActiveToggle(int group);

    int group = 0;              ///< only one toggle of a group is on; 0 means no group
    Ref<UIWidget> activeSprite; ///< visible while the toggle is on
    // One of these plays forward when the toggle turns on, and backward when it turns off: the animator if there is
    // one, else the animation, else the tween.
    Ref<Animation> activeAnimation;
    Ref<Animator> animator;
    Ref<UITweener> tween; ///< plays with its group, on its game object and below; in group 0, alone
    bool startsActive = false;
    bool instantTween = false;
    bool optionCanBeNone = false; ///< allows turning off the chosen toggle of a group
    List<Ref<EventDelegate>> onChange;
    Validate validator; ///< refuses a change by returning false

    bool value() const { return mStarted ? mIsActive : startsActive; }
    void SetValue(bool value);
    bool isChecked() const { return value(); }
    void SetIsChecked(bool value) { SetValue(value); }
    void Set(bool state); ///< ignores optionCanBeNone
    bool isColliderEnabled() const;

private:
    void OnEnable();
    void OnDisable() { list.Remove(this); }
    void Start();
    void OnClick();
    void UpgradeForEditor();
    bool Accepts(bool state) const { return validator == nullptr || validator(state); }
    void Apply(bool state);
    void TurnOffOthers();
    bool IsOutdated() const;
    bool IsInstant();
    void ShowActiveSprite(bool state);
    void NotifyChange();
    void PlayTransition(bool state);
    void PlayTweens(bool state);

    // Settings of older scenes.
    Ref<UISprite> checkSprite;
    Ref<Animation> checkAnimation;
    Ref<GameObject> eventReceiver;
    String functionName = FixedTexts::kToggleLegacyMessage;
    bool startsChecked = false;

    bool mIsActive = true;
    bool mStarted = false;
    Ref<UITweener> mFade;                            ///< the running fade of activeSprite
    static inline std::atomic<int> mChoiceCount = 0; ///< of all toggles; atomic, as loading threads construct them
    int mChosenAt = mChoiceCount; ///< the choice count when the toggle was last turned on, or constructed
};

} // namespace UlmarEngine::Brix
