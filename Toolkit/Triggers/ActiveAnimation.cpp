#include "Toolkit/Triggers/ActiveAnimation.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Media/Animator.h"
#include "Toolkit/Core/CurrentScope.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Tweens/LegacyMessage.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"
#include <cassert>

namespace UlmarEngine::Brix {

void ActiveAnimation::Describe(Description<ActiveAnimation>& type) {
    type.Class<ScriptBehaviour>("ActiveAnimation");
    type.Field("onFinished", &ActiveAnimation::onFinished);
    type.Field("eventReceiver", &ActiveAnimation::eventReceiver);
    type.Field("callWhenFinished", &ActiveAnimation::callWhenFinished);
    type.Property("isPlaying", &ActiveAnimation::isPlaying);
    type.Method("Start", &ActiveAnimation::Start);
    type.Method("Update", &ActiveAnimation::Update);
    type.Method("Reset", &ActiveAnimation::Reset);
    type.Method("Finish", &ActiveAnimation::Finish);
    type.ResetStatics([] { current = nullptr; });
}

// --- Starting

Ref<ActiveAnimation> ActiveAnimation::Prepare(const Component& animated, EnableCondition enableBeforePlay,
                                              DisableCondition disableCondition) {
    const Ref<GameObject> go = animated.gameObject();
    if (!BrixTools::GetActive(go) && enableBeforePlay != EnableCondition::IgnoreDisabledState) {
        if (enableBeforePlay != EnableCondition::EnableThenPlay) return nullptr;
        BrixTools::SetActive(go, true);
        for (const Ref<UIPanel>& panel : go->GetComponentsInChildren<UIPanel>()) panel->Refresh();
    }
    const Ref<ActiveAnimation> player = BrixTools::AddMissingComponent<ActiveAnimation>(go);
    player->mAnim = nullptr;
    player->mAnimator = nullptr;
    player->mDisableDirection = Direction(disableCondition);
    player->onFinished.Clear();
    return player;
}

Ref<ActiveAnimation> ActiveAnimation::Play(const Ref<Animation>& anim, const String& clipName, Direction playDirection,
                                           EnableCondition enableBeforePlay, DisableCondition disableCondition) {
    if (enableBeforePlay == EnableCondition::IgnoreDisabledState) enableBeforePlay = EnableCondition::DoNothing;
    const Ref<ActiveAnimation> player = Prepare(*anim, enableBeforePlay, disableCondition);
    if (!player) return nullptr;
    player->mAnim = anim;
    player->PlayClips(clipName, player->Resolve(playDirection));
    return player;
}

Ref<ActiveAnimation> ActiveAnimation::Play(const Ref<Animation>& anim, Direction playDirection) {
    return Play(anim, nullptr, playDirection);
}

Ref<ActiveAnimation> ActiveAnimation::Play(const Ref<Animator>& anim, const String& clipName, Direction playDirection,
                                           EnableCondition enableBeforePlay, DisableCondition disableCondition) {
    const Ref<ActiveAnimation> player = Prepare(*anim, enableBeforePlay, disableCondition);
    if (!player) return nullptr;
    player->mAnimator = anim;
    player->PlayState(clipName, player->Resolve(playDirection));
    return player;
}

ActiveAnimation::Direction ActiveAnimation::Resolve(Direction playDirection) const {
    if (playDirection != Direction::Toggle) return playDirection;
    return mLastDirection == Direction::Forward ? Direction::Reverse : Direction::Forward;
}

void ActiveAnimation::PlayClips(const String& clipName, Direction playDirection) {
    SetEnabled(true);
    mAnim->SetEnabled(false); // otherwise the engine would advance it as well
    const bool playsAll = String::IsNullOrEmpty(clipName);
    if (playsAll && !mAnim->isPlaying()) mAnim->Play();
    if (!playsAll && !mAnim->IsPlaying(clipName)) mAnim->Play(clipName);

    for (const Ref<AnimationState>& state : *mAnim) {
        if (!playsAll && state->name() != clipName) continue;
        state->SetSpeed(Mathf::Abs(state->speed()) * float(playDirection));
        if (playDirection == Direction::Forward && state->time() == state->length())
            state->SetTime(0);
        else if (playDirection == Direction::Reverse && state->time() == 0)
            state->SetTime(state->length());
    }
    mLastDirection = playDirection;
    mNotify = true;
    mAnim->Sample();
}

void ActiveAnimation::PlayState(const String& clipName, Direction playDirection) {
    mAnimator->SetEnabled(false); // as in PlayClips
    const bool onlyTurns = mNotify && enabled() && isPlaying() && mClip == clipName;
    mLastDirection = playDirection;
    if (!onlyTurns) {
        SetEnabled(true);
        mNotify = true;
        mClip = clipName;
        Reset();
    }
    mAnimator->Update(0);
}

// --- Position

float ActiveAnimation::playbackTime() const {
    assert(mAnimator);
    return Mathf::Clamp01(mAnimator->GetCurrentAnimatorStateInfo(0).normalizedTime());
}

bool ActiveAnimation::isPlaying() const {
    if (mAnimator) return playbackTime() != (mLastDirection == Direction::Reverse ? 0 : 1);
    if (!mAnim) return false;
    for (const Ref<AnimationState>& state : *mAnim) {
        if (!mAnim->IsPlaying(state->name())) continue;
        if (mLastDirection == Direction::Toggle) return true;
        if (mLastDirection == Direction::Forward ? state->time() < state->length() : state->time() > 0) return true;
    }
    return false;
}

void ActiveAnimation::JumpToEnd(Direction relativeToPlay) {
    const float normalizedTime = relativeToPlay == mLastDirection ? 1 : 0;
    if (mAnimator) mAnimator->Play(mClip, 0, normalizedTime);
    if (!mAnim) return;
    for (const Ref<AnimationState>& state : *mAnim) state->SetTime(state->length() * normalizedTime);
}

void ActiveAnimation::Finish() {
    JumpToEnd(Direction::Forward);
    if (mAnim) mAnim->Sample();
}

// --- Stepping

void ActiveAnimation::Start() {
    if (!eventReceiver || !EventDelegate::IsValid(onFinished)) return;
    eventReceiver = nullptr;
    callWhenFinished = nullptr;
}

void ActiveAnimation::Update() {
    const float deltaTime = RealTime::deltaTime();
    if (deltaTime == 0) return;
    if (!mAnimator && !mAnim) {
        SetEnabled(false);
        return;
    }
    if (mAnimator ? StepState(deltaTime) : StepClips(deltaTime)) return;
    SetEnabled(false);
    if (std::exchange(mNotify, false)) NotifyFinished();
}

/// Returns false at the end.
bool ActiveAnimation::StepState(float deltaTime) {
    mAnimator->Update(mLastDirection == Direction::Reverse ? -deltaTime : deltaTime);
    return isPlaying();
}

/// Returns false at the end.
bool ActiveAnimation::StepClips(float deltaTime) {
    bool isRunning = false;
    for (const Ref<AnimationState>& state : *mAnim) {
        if (!mAnim->IsPlaying(state->name())) continue;
        const float step = state->speed() * deltaTime;
        const float time = state->time() + step;
        const float end = step < 0 ? 0 : state->length();
        const bool hasEnded = step < 0 ? time <= end : time >= end;
        state->SetTime(hasEnded ? end : time);
        if (!hasEnded) isRunning = true;
    }
    mAnim->Sample();
    return isRunning;
}

void ActiveAnimation::NotifyFinished() {
    const Ref<GameObject> go = gameObject();
    if (!current) {
        const CurrentScope scope(current, this);
        EventDelegate::Execute(onFinished);
        SendLegacyMessage(eventReceiver, callWhenFinished);
    }
    if (mNotify) return; // a handler has begun the next play, at whose end this is decided
    if (mDisableDirection != Direction::Toggle && mDisableDirection == mLastDirection) BrixTools::SetActive(go, false);
}

} // namespace UlmarEngine::Brix
