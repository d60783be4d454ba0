#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

class AnimationClip : public Object {
public:
    static void Describe(Description<AnimationClip>& type);
    float length() const; ///< in seconds
};

} // namespace UlmarEngine
