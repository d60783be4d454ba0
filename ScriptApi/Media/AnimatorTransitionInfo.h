#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// A transition between two states of an Animator. Names are kept as their hashes: Animator::StringToHash.
struct AnimatorTransitionInfo {
    static void Describe(Description<AnimatorTransitionInfo>& type) {
        type.Struct("UlmarEngine.AnimatorTransitionInfo");
    }
    bool IsName(const String& name) const;
    /// Compares with the name that the author of the controller gave to the transition.
    bool IsUserName(const String& name) const;
    int32_t nameHash() const { return m_Name; }
    int32_t userNameHash() const { return m_UserName; }
    float normalizedTime() const { return m_NormalizedTime; } ///< from 0 to 1

    int32_t m_Name = 0, m_UserName = 0;
    float m_NormalizedTime = 0;
};

} // namespace UlmarEngine
