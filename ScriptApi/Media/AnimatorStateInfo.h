#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// The current state of an Animator's layer. Names are kept as their hashes: Animator::StringToHash.
struct AnimatorStateInfo {
    static void Describe(Description<AnimatorStateInfo>& type) { type.Struct("UlmarEngine.AnimatorStateInfo"); }
    bool IsName(const String& name) const; ///< "Jump" or "Base Layer.Jump"
    bool IsTag(const String& tag) const;
    int32_t nameHash() const { return m_Path; }               ///< hash of the full name, such as "Base Layer.Jump"
    float normalizedTime() const { return m_NormalizedTime; } ///< 1 after one whole pass; keeps counting
    float length() const { return m_Length; }                 ///< in seconds
    int32_t tagHash() const { return m_Tag; }
    bool loop() const { return m_Loop != 0; }

    int32_t m_Name = 0, m_Path = 0;
    float m_NormalizedTime = 0, m_Length = 0;
    int32_t m_Tag = 0, m_Loop = 0;
};

} // namespace UlmarEngine
