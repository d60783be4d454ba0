/*
 * Reads and changes one clip's playback through engine functions that receive the state object
 * itself. No value is cached on this side, so a getter reports what the engine holds at that
 * moment, and two calls in a row may differ while the clip plays.
 */
#include "ScriptApi/Media/AnimationState.h"

namespace UlmarEngine {
namespace {
Native<String(const AnimationState*)> getName{"UlmarEngine.AnimationState::get_name"};
Native<Ref<AnimationClip>(const AnimationState*)> getAnimationStateClip{"UlmarEngine.AnimationState::get_clip"};
Native<float(const AnimationState*)> getAnimationStateLength{"UlmarEngine.AnimationState::get_length"};
Native<float(const AnimationState*)> getAnimationStateTime{"UlmarEngine.AnimationState::get_time"};
Native<void(AnimationState*, float)> setAnimationStateTime{"UlmarEngine.AnimationState::set_time"};
Native<float(const AnimationState*)> getSpeed{"UlmarEngine.AnimationState::get_speed"};
Native<void(AnimationState*, float)> setSpeed{"UlmarEngine.AnimationState::set_speed"};
// The layer can be set but not read back through this class, so a caller that needs it later must
// remember it.
Native<void(AnimationState*, int32_t)> setLayer{"UlmarEngine.AnimationState::set_layer"};
} // namespace

void AnimationState::Describe(Description<AnimationState>& type) {
    // The base is TrackedReference, not Object as for AnimationClip, so a state can't be used
    // where an Object is expected.
    type.Class<TrackedReference>("UlmarEngine.AnimationState");
}

String AnimationState::name() const { return getName(this); }
Ref<AnimationClip> AnimationState::clip() const { return getAnimationStateClip(this); }
float AnimationState::length() const { return getAnimationStateLength(this); }
float AnimationState::time() const { return getAnimationStateTime(this); }
// Animation::Sample applies the new time immediately; call it after this when the pose is needed
// at once.
void AnimationState::SetTime(float time) { setAnimationStateTime(this, time); }
float AnimationState::speed() const { return getSpeed(this); }
void AnimationState::SetSpeed(float speed) { setSpeed(this, speed); }
void AnimationState::SetLayer(int32_t layer) { setLayer(this, layer); }

} // namespace UlmarEngine
