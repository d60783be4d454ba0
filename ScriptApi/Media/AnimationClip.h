#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Recorded motion, which an Animation or an Animator plays.
class AnimationClip : public Object {
public:
    static void Describe(Description<AnimationClip>& type);
    float length() const; ///< in seconds
};

} // namespace UlmarEngine
