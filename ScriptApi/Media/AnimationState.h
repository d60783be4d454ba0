#pragma once
#include "ScriptApi/Media/AnimationClip.h"
#include "ScriptApi/Object/TrackedReference.h"

namespace UlmarEngine {

/// How an Animation plays one of its clips.
class AnimationState : public TrackedReference {
public:
    static void Describe(Description<AnimationState>& type);
    String name() const;
    Ref<AnimationClip> clip() const;
    float length() const; ///< in seconds
    float time() const;
    void SetTime(float time);
    float speed() const; ///< 1 is the recorded speed; negative values play backwards
    void SetSpeed(float speed);
    void SetLayer(int32_t layer); ///< higher layers have precedence
};

} // namespace UlmarEngine
