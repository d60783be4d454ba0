#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// A point that a curve passes through, and its slope before and behind it.
struct Keyframe {
    static void Describe(Description<Keyframe>& type) { type.Struct("UlmarEngine.Keyframe"); }
    float m_Time = 0, m_Value = 0;
    float m_InTangent = 0, m_OutTangent = 0;
};

} // namespace UlmarEngine
