/*
 * Describes the clip type as an Object, and asks the engine for the length at each call instead of
 * storing it.
 */
#include "ScriptApi/Media/AnimationClip.h"

namespace UlmarEngine {
namespace {
Native<float(const AnimationClip*)> getAnimationClipLength{"UlmarEngine.AnimationClip::get_length"};
} // namespace

void AnimationClip::Describe(Description<AnimationClip>& type) { type.Class<Object>("UlmarEngine.AnimationClip"); }
float AnimationClip::length() const { return getAnimationClipLength(this); }

} // namespace UlmarEngine
