#pragma once
#include "ScriptApi/Events/UlmarAction.h"
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine::UI::CoroutineTween {

/// A fade from one colour to another, for a TweenRunner.
struct ColorTween {
    enum class ColorTweenMode { All, RGB, Alpha }; ///< channels that change
    using ColorTweenCallback = Events::UlmarAction<Color>;

    Color startColor, targetColor;
    ColorTweenMode tweenMode = ColorTweenMode::All;
    float duration = 0; ///< in seconds
    bool ignoreTimeScale = false;

    void AddOnChangedCallback(const ColorTweenCallback& callback) { m_Target += callback; }
    bool ValidTarget() const { return m_Target != nullptr; }
    void TweenValue(float floatPercentage) const; ///< takes a fraction from 0 to 1
    bool GetIgnoreTimescale() const { return ignoreTimeScale; }
    float GetDuration() const { return duration; }

private:
    ColorTweenCallback m_Target;
};

} // namespace UlmarEngine::UI::CoroutineTween
