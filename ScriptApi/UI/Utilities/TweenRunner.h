#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine::UI::CoroutineTween {

template <class T>
concept ITweenValue = requires(T tween) {
    tween.TweenValue(1.0f);
    bool(tween.ignoreTimeScale);
    float(tween.duration);
    bool(tween.ValidTarget());
};

/// Runs one tween at a time, as a coroutine of the behaviour that owns the runner.
template <ITweenValue T> class TweenRunner {
public:
    void Init(ScriptBehaviour* coroutineContainer) { m_CoroutineContainer = coroutineContainer; }

    /// Replaces the running tween. On an inactive game object, the tween jumps to its end value.
    void StartTween(const T& info) {
        if (!m_CoroutineContainer) return Debug::LogWarning("This tween runner has no behaviour to run on: call Init.");
        StopTween();
        if (!m_CoroutineContainer->gameObject()->activeInHierarchy()) return info.TweenValue(1);
        m_Tween = Start(info);
        m_CoroutineContainer->StartCoroutine(Coroutine(m_Tween));
    }

    void StopTween() {
        if (m_Tween != Coroutine()) m_CoroutineContainer->StopCoroutine(std::exchange(m_Tween, nullptr));
    }

private:
    static Coroutine Start(T tweenInfo) {
        if (!tweenInfo.ValidTarget()) co_return;
        for (float elapsed = 0; elapsed < tweenInfo.duration;) {
            elapsed += tweenInfo.ignoreTimeScale ? Time::unscaledDeltaTime() : Time::deltaTime();
            tweenInfo.TweenValue(Mathf::Clamp01(elapsed / tweenInfo.duration));
            co_yield nullptr;
        }
        tweenInfo.TweenValue(1);
    }

    ScriptBehaviour* m_CoroutineContainer = nullptr;
    Coroutine m_Tween;
};

} // namespace UlmarEngine::UI::CoroutineTween
