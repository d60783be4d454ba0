/*
 * Makes the animation and animator classes known by name; a class missing from these two lists
 * isn't registered here.
 */
#include "ScriptApi/Media/RegisterMediaTypes.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/AnimationCurve.h"
#include "ScriptApi/Media/AnimationEvent.h"
#include "ScriptApi/Media/Animator.h"

void UlmarEngine::RegisterMediaTypes() {
    RegisterTypes<Animation, AnimationState, AnimationClip, AnimationCurve, AnimationEvent>();
    RegisterTypes<Animator, RuntimeAnimatorController>();
}
