#pragma once
#include "ScriptApi/Math/Vector2.h"

namespace UlmarEngine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

/// A finger on the screen, during one frame.
struct Touch {
    static void Describe(Description<Touch>& type);
    int32_t fingerId() const { return m_FingerId; }
    Vector2 position() const { return m_Position; } ///< pixels from the lower left
    int32_t tapCount() const { return m_TapCount; }
    TouchPhase phase() const { return m_Phase; }

    int32_t m_FingerId = 0;
    Vector2 m_Position, m_RawPosition, m_PositionDelta;
    float m_TimeDelta = 0;
    int32_t m_TapCount = 0;
    TouchPhase m_Phase = TouchPhase::Began;
};

} // namespace UlmarEngine
