/*
 * Forwards an animation component's calls to engine functions, which are bound by their full
 * names. The methods pass this along with their arguments and return the engine's answer, keeping
 * no state here. Describe lists the members that the script runtime is told about by name.
 */
#include "ScriptApi/Media/Animation.h"

namespace UlmarEngine {
namespace {
// The mode crosses to the engine as a plain number, so the values of PlayMode, 0 and 4, can't be
// changed on this side alone.
Native<bool(Animation*, int32_t mode)> playDefaultAnimation{"UlmarEngine.Animation::PlayDefaultAnimation"};
Native<bool(Animation*, const String& animation, int32_t mode)> playAnimation{"UlmarEngine.Animation::Play"};
Native<void(Animation*, const String& animation, float fadeLength, int32_t mode)> crossFade{
    "UlmarEngine.Animation::CrossFade"};
Native<void(Animation*)> sample{"UlmarEngine.Animation::INTERNAL_CALL_Sample"};
Native<bool(const Animation*)> getIsPlaying{"UlmarEngine.Animation::get_isPlaying"};
Native<bool(const Animation*, const String& name)> isPlayingByName{"UlmarEngine.Animation::IsPlaying"};
Native<int32_t(const Animation*)> getStateCount{"UlmarEngine.Animation::GetStateCount"};
Native<Ref<AnimationState>(const Animation*, int32_t index)> getStateAtIndex{"UlmarEngine.Animation::GetStateAtIndex"};
} // namespace

void Animation::Describe(Description<Animation>& type) {
    type.Class<Behaviour>("UlmarEngine.Animation");
    type.Property("isPlaying", &Animation::isPlaying);
    // CrossFade is overloaded, so the signature selects which member's address is taken. The short
    // form supplies 0.3 seconds and StopSameLayer, then calls the long one.
    type.Method<void(const String&)>("CrossFade", &Animation::CrossFade);
    type.Method<void(const String&, float, PlayMode)>("CrossFade", &Animation::CrossFade);
    type.Method("Sample", &Animation::Sample);
}

bool Animation::Play(PlayMode mode) { return playDefaultAnimation(this, int32_t(mode)); }
bool Animation::Play(const String& animation, PlayMode mode) { return playAnimation(this, animation, int32_t(mode)); }
void Animation::CrossFade(const String& animation, float fadeLength, PlayMode mode) {
    crossFade(this, animation, fadeLength, int32_t(mode));
}
void Animation::Sample() { sample(this); }
bool Animation::isPlaying() const { return getIsPlaying(this); }
bool Animation::IsPlaying(const String& name) const { return isPlayingByName(this, name); }
int32_t Animation::GetStateCount() const { return getStateCount(this); }
// Enumerator walks the indices from 0 to GetStateCount() - 1 through this method. It asks for the
// count again at each step, so both calls must reflect the engine's present list.
Ref<AnimationState> Animation::GetStateAtIndex(int32_t index) const { return getStateAtIndex(this, index); }

} // namespace UlmarEngine
