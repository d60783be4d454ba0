// Which of an Animation's states play: starting, cross-fading, queueing.
#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Core/Report.h"

/// Whether playing the target stops the state, or fades it out.
static bool IsInScope(const AnimationState& state, const AnimationState& target, AnimationPlayMode mode) {
    return int(mode) & int(AnimationPlayMode::StopAll) || state.GetLayer() == target.GetLayer();
}

AnimationState* Animation::GetState(std::string_view name) {
    for (const auto& state : GetStates())
        if (state->GetName() == name) return state.get();
    return nullptr;
}

AnimationState* Animation::GetStateWithClip(const AnimationClip& clip) {
    for (const auto& state : GetStates())
        if (state->GetClip() == &clip) return state.get();
    return nullptr;
}

AnimationState* Animation::FindStateToPlay(std::string_view name) {
    if (AnimationState* state = GetState(name)) return state;
    const std::string text(name);
    ReportErrorAbout(GetInstanceID(),
                     "The animation state %s could not be played because it couldn't be found!\n"
                     "Please attach an animation clip with the name '%s' or call this function only for existing "
                     "animations.",
                     text.c_str(), text.c_str());
    return nullptr;
}

bool Animation::ValidateAttached(const AnimationState& state) const {
    if (std::ranges::any_of(m_AnimationStates, [&](const auto& own) { return own.get() == &state; })) return true;
    ReportErrorAbout(GetInstanceID(),
                     "The animation state %s could not be played because it is not attached to the animation "
                     "component!\n"
                     "You have to provide an animation state that is attached to the same animation component.",
                     state.GetName().c_str());
    return false;
}

bool Animation::IsAnyStatePlaying() const { return std::ranges::any_of(m_AnimationStates, &AnimationState::IsEnabled); }

bool Animation::IsPlaying(std::string_view name) {
    return std::ranges::any_of(GetStates(), [&](const auto& state) {
        return state->IsPlaying() && (state->GetName() == name || state->IsCloneOf(name));
    });
}

// ---- at once

bool Animation::Play(std::string_view name, PlayMode mode) {
    if (AnimationState* state = FindStateToPlay(name)) PlayState(*state, mode);
    return true;
}

bool Animation::PlayDefaultAnimation(PlayMode mode) {
    const AnimationClip* clip = m_Animation;
    if (!clip) return false;
    AnimationState* state = GetStateWithClip(*clip);
    if (state)
        PlayState(*state, mode);
    else
        ReportFormatted(__FILE__, __LINE__, kReportLog, GetInstanceID(),
                        "Default clip could not be found in attached animations list.");
    return state;
}

void Animation::PlayState(AnimationState& state, PlayMode mode) {
    if (mode == PlayMode::Queued)
        QueueCrossFadeState(state, 0, AnimationQueueMode::CompleteOthers, PlayMode::StopSameLayer);
    else
        CrossFadeState(state, 0, mode, true);
}

void Animation::CrossFade(std::string_view name, float fadeLength, PlayMode mode) {
    if (AnimationState* state = FindStateToPlay(name)) CrossFadeState(*state, fadeLength, mode, true);
}

void Animation::CrossFadeState(AnimationState& target, float fadeLength, PlayMode mode, bool dequeue) {
    if (!target.IsEnabled()) target.SetWeight(IsAnyStatePlaying() ? 0 : 1); // alone, it has nothing to fade from
    if (target.IsOver()) target.Stop();                                     // it starts again
    fadeLength = std::min(fadeLength, target.GetLongestFade());
    const bool fades = fadeLength > AnimationState::kShortestFadeLength;
    if (fades ? !IsAnyStatePlaying() : !target.IsEnabled()) m_IsNew = true; // there is nothing to fade from
    for (const auto& state : m_AnimationStates) {
        if (!IsInScope(*state, target, mode)) continue;
        const bool isTarget = state.get() == &target;
        if (isTarget) {
            state->SetEnabled(true);
            state->SetFadeOutLength(fadeLength);
        } else if (!fades)
            state->Stop();

        const float weight = isTarget ? 1 : 0;
        if (fades)
            state->Fade(!isTarget, weight, fadeLength);
        else
            state->SetWeightImmediate(weight);
    }
    if (dequeue)
        std::erase_if(m_Queue, [&](const QueuedAnimation& queued) {
            if (!IsInScope(*queued.state, target, mode)) return false;
            queued.state->Stop();
            queued.state->MarkForDeletion();
            return true;
        });
    ValidateAttached(target);
}

void Animation::Stop() {
    for (const auto& state : m_AnimationStates) state->Stop();
    m_Queue.clear();
}

// ---- later

AnimationState* Animation::QueueCrossFade(std::string_view name, float fadeLength, AnimationQueueMode queueMode,
                                          PlayMode mode) {
    AnimationState* state = FindStateToPlay(name);
    return state ? QueueCrossFadeState(*state, fadeLength, queueMode, mode) : nullptr;
}

AnimationState* Animation::QueueCrossFadeState(AnimationState& state, float fadeLength, AnimationQueueMode queueMode,
                                               PlayMode mode) {
    if (!ValidateAttached(state)) return nullptr;
    AnimationState* clone = m_AnimationStates.emplace_back(state.MakeQueuedClone()).get();
    m_Binder.ForgetActiveStates();
    if (queueMode == AnimationQueueMode::CompleteOthers)
        m_Queue.push_back({mode, fadeLength, clone});
    else
        CrossFadeState(*clone, fadeLength, mode, true);
    return clone;
}

/// The remaining time of the state that the queued animation waits for longest.
float Animation::ComputeRemainingTime(const QueuedAnimation& queued) const {
    float longest = 0;
    for (const auto& state : m_AnimationStates)
        if (state->IsEnabled() && IsInScope(*state, *queued.state, queued.mode))
            longest = std::max(longest, state->GetRemainingTime());
    return longest;
}

void Animation::UpdateQueue() {
    std::erase_if(m_Queue, [&](const QueuedAnimation& queued) {
        const bool isDue = queued.fadeLength >= ComputeRemainingTime(queued);
        if (isDue) CrossFadeState(*queued.state, queued.fadeLength, queued.mode, false);
        return isDue;
    });
}
