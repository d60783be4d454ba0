#pragma once
#include "ScriptApi/Media/AnimationClip.h"

namespace UlmarEngine {

/// A clip that an Animator plays, and its blend weight.
struct AnimationInfo {
    static void Describe(Description<AnimationInfo>& type) { type.Struct("UlmarEngine.AnimationInfo"); }
    Ref<AnimationClip> clip() const;
    float weight() const { return m_Weight; }

    int32_t m_ClipInstanceID = 0; ///< 0 for none
    float m_Weight = 0;
};

} // namespace UlmarEngine
