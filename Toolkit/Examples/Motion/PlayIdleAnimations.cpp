/*
 * Start sorts the clips of the Animation it finds by name: one idle clip, played at once, and a
 * list of breaks on a higher layer. Update cross-fades to one of the breaks whenever mNextBreak
 * has passed, then sets the next time.
 */
#include "Toolkit/Examples/Motion/PlayIdleAnimations.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void PlayIdleAnimations::Describe(Description<PlayIdleAnimations>& type) {
    type.Class<ScriptBehaviour>("PlayIdleAnimations");
    type.Method("Start", &PlayIdleAnimations::Start);
    type.Method("Update", &PlayIdleAnimations::Update);
}

void PlayIdleAnimations::Start() {
    mAnim = GetComponentInChildren<Animation>();
    if (!mAnim) {
        Debug::LogWarning(BrixTools::GetHierarchy(gameObject()) + " has no Animation to play", this);
        Destroy(this);
        return;
    }
    for (const Ref<AnimationState>& state : *mAnim) {
        const String clipName = state->clip()->name();
        // The exact name is tested first, because it would also pass the StartsWith test below.
        if (clipName == FixedTexts::kIdleClipName) {
            state->SetLayer(0);
            mIdle = state->clip();
            mAnim->Play(clipName);
        } else if (clipName.StartsWith(FixedTexts::kIdleClipName)) {
            state->SetLayer(1); // above the idle clip, which shows again afterwards
            mBreaks.Add(state->clip());
        }
    }
    if (mBreaks.empty()) Destroy(this);
}

void PlayIdleAnimations::Update() {
    constexpr Vector2 kPauseOfOnlyBreak{5, 15}, kPauseOfSeveral{2, 8}; // shortest and longest, in seconds
    if (!mAnim || mBreaks.empty() || mNextBreak >= Time::time()) return;
    const int count = mBreaks.Count();
    if (count > 1) {
        const int drawn = Random::Range(0, count - 1);
        // A repeated draw moves on to the next index and wraps at the end, so no break comes twice
        // in a row: of 3 breaks, drawing 2 after 2 gives 0.
        mLastIndex = drawn == mLastIndex ? (drawn + 1) % count : drawn;
    }
    const Ref<AnimationClip> clip = mBreaks[mLastIndex];
    const Vector2 pause = count > 1 ? kPauseOfSeveral : kPauseOfOnlyBreak;
    // The clip's length is added so that the pause counts from its end.
    mNextBreak = Time::time() + clip->length() + Random::Range(pause.x, pause.y);
    mAnim->CrossFade(clip->name());
}

} // namespace UlmarEngine::Brix
