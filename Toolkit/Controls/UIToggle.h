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

/// A check box or, in a group, a radio button. Handlers hear of the value at the start and of each change after it,
/// except those that are made by a toggle's handlers.
class UIToggle : public UIWidgetContainer {
public:
    static void Describe(Description<UIToggle>& type);
    using Validate = Delegate<bool(bool choice)>;

    static inline BetterList<Ref<UIToggle>> list; ///< the enabled ones
    static inline Ref<UIToggle> current;          ///< whose handlers are running
    static Ref<UIToggle> GetActiveToggle(int group);

    int group = 0;              ///< 0 for none
    Ref<UIWidget> activeSprite; ///< visible while it is on
    // One of these plays forward when it turns on, and backward when it turns off: the animator, or else the animation.
    Ref<Animation> activeAnimation;
    Ref<Animator> animator;
    Ref<UITweener> tween; ///< with the others of its group, here and below
    bool startsActive = false;
    bool instantTween = false;
    bool optionCanBeNone = false; ///< the choice of a group can be turned off
    List<Ref<EventDelegate>> onChange;
    Validate validator; ///< false refuses the change

    bool value() const { return mStarted ? mIsActive : startsActive; }
    void SetValue(bool value);
    bool isChecked() const { return value(); }
    void SetIsChecked(bool value) { SetValue(value); }
    void Set(bool state); ///< whatever optionCanBeNone says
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

    // As older scenes store it.
    Ref<UISprite> checkSprite;
    Ref<Animation> checkAnimation;
    Ref<GameObject> eventReceiver;
    String functionName = FixedTexts::kToggleLegacyMessage;
    bool startsChecked = false;

    bool mIsActive = true;
    bool mStarted = false;
    Ref<UITweener> mFade;                            ///< of the active sprite
    static inline std::atomic<int> mChoiceCount = 0; ///< of all toggles, which loading threads construct
    int mChosenAt = mChoiceCount;                    ///< a later choice has a higher number; the first is the scene's
};

} // namespace UlmarEngine::Brix
