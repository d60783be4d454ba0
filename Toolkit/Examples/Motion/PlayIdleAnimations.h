#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
namespace UlmarEngine {
class AnimationClip;
}

namespace UlmarEngine::Brix {

/// Plays a character's clip "idle", and every few seconds one of the clips whose names begin with "idle". Without such
/// clips the component removes itself.
class PlayIdleAnimations : public ScriptBehaviour {
public:
    static void Describe(Description<PlayIdleAnimations>& type);

private:
    void Start();
    void Update();

    Ref<Animation> mAnim;
    Ref<AnimationClip> mIdle;
    List<Ref<AnimationClip>> mBreaks;
    float mNextBreak = 0; ///< when the next of these clips is due, in game time
    int mLastIndex = 0;
};

} // namespace UlmarEngine::Brix
