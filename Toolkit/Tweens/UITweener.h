#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Tweens/AnimationOrTween.h"
namespace UlmarEngine {
class AnimationCurve;
}

namespace UlmarEngine::Brix {

class EventDelegate;

/// The base of every tween: it runs a factor from 0 to 1 while it is enabled, eases it, and hands it to OnUpdate, which
/// applies it to one property of the game object.
///     TweenAlpha::Begin(window, 0.3f, 0)->AddOnFinished({this, &Menu::OnFaded});
/// A tween of style Once disables itself at its end and then notifies; handlers may play it again and edit the list.
class UITweener : public ScriptBehaviour {
public:
    static void Describe(Description<UITweener>& type);

    enum class Method { Linear, EaseIn, EaseOut, EaseInOut, BounceIn, BounceOut };
    enum class Style { Once, Loop, PingPong };

    static inline Ref<UITweener> current; ///< the tween whose handlers are running

    Method method = Method::Linear;
    Style style = Style::Once;
    Ref<AnimationCurve> animationCurve = MakeLinearCurve(); ///< applied after the easing; it may overshoot, or be null
    bool ignoreTimeScale = true;
    float delay = 0;    ///< seconds from the first update to the first sample
    float duration = 1; ///< seconds from 0 to 1
    bool steeperCurves = false;
    int tweenGroup = 0; ///< triggers play tweens by group
    List<Ref<EventDelegate>> onFinished;
    Ref<GameObject> eventReceiver; ///< receives the message callWhenFinished, with the tween as its argument
    String callWhenFinished;

    /// Buttons react by tweens of a group of their own, apart from those that a scene stores and triggers play. A tween
    /// that a script begins ends the reaction.
    static constexpr int kButtonGroup = INT32_MIN;

    /// Finds or adds a tween of that type and group, and prepares it to run forward once. Its method, delay, clock and
    /// onFinished are kept. Returns null, with an error, if none can be added.
    static Ref<UITweener> Begin(const Type* type, const Ref<GameObject>& go, float duration, int group = 0);
    template <class T> static Ref<T> Begin(const Ref<GameObject>& go, float duration, int group = 0) {
        return Ref<T>(Begin(&TypeOf<T>(), go, duration, group));
    }

    float amountPerDelta(); ///< the factor's change per second; its sign is the direction
    AnimationOrTween::Direction direction();
    float tweenFactor() const { return mFactor; }
    void SetTweenFactor(float factor); ///< has an effect with the next sample

    // These continue from the current factor, and take one step at once.
    void Play() { Play(true); }
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void Play(bool forward);

    void Toggle();           ///< reverses the direction, or plays forward from the start
    void ResetToBeginning(); ///< jumps to where the current direction begins, and restarts the delay
    void Sample(float factor, bool isFinished);

    void SetOnFinished(const Delegate<void()>& callback);
    void SetOnFinished(const Ref<EventDelegate>& del);
    void AddOnFinished(const Delegate<void()>& callback);
    void AddOnFinished(const Ref<EventDelegate>& del);
    void RemoveOnFinished(const Ref<EventDelegate>& del);

    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

protected:
    virtual void Start() { Update(); }
    virtual void OnUpdate(float factor, bool isFinished) = 0;
    void FinishIfInstant(); ///< if the duration is 0, sets the end value at once, without calling handlers

private:
    static constexpr float kInstantAmountPerDelta = 1000;
    static Ref<AnimationCurve> MakeLinearCurve();

    void Reset();
    void Update();
    void OnDisable() { mStarted = false; }
    void WrapFactor();
    void Finish();
    void NotifyFinished();

    bool mStarted = false;
    float mStartTime = 0;
    float mDuration = 0; ///< the duration for which mAmountPerDelta was computed
    float mAmountPerDelta = kInstantAmountPerDelta;
    float mFactor = 0;
    List<Ref<EventDelegate>>* mTemp = nullptr; ///< the handlers that are running
};

} // namespace UlmarEngine::Brix
