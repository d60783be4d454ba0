/*
 * Update waits until mUpdate, steps mIndex in the direction given by the sign of framerate, and
 * lets UpdateSprite show the frame and set the next time. The enabled flag is the playing state,
 * so Pause also stops the updates.
 */
#include "Toolkit/Images/UI2DSpriteAnimation.h"
#include "ScriptApi/Services/Time.h"
#include "Toolkit/Images/UI2DSprite.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

void UI2DSpriteAnimation::Describe(Description<UI2DSpriteAnimation>& type) {
    type.Class<ScriptBehaviour>("UI2DSpriteAnimation");
    type.Field("framerate", &UI2DSpriteAnimation::framerate, SerializeField());
    type.Field("ignoreTimeScale", &UI2DSpriteAnimation::ignoreTimeScale);
    type.Field("loop", &UI2DSpriteAnimation::loop);
    type.Field("frames", &UI2DSpriteAnimation::frames);
    type.Property("framesPerSecond", &UI2DSpriteAnimation::framesPerSecond, &UI2DSpriteAnimation::SetFramesPerSecond);
    type.Property("isPlaying", &UI2DSpriteAnimation::isPlaying);
    type.Method("Play", &UI2DSpriteAnimation::Play);
    type.Method("Pause", &UI2DSpriteAnimation::Pause);
    type.Method("ResetToBeginning", &UI2DSpriteAnimation::ResetToBeginning);
    type.Method("Start", &UI2DSpriteAnimation::Start);
    type.Method("Update", &UI2DSpriteAnimation::Update);
}

float UI2DSpriteAnimation::Now() const { return ignoreTimeScale ? Time::unscaledTime() : Time::time(); }

void UI2DSpriteAnimation::Play() {
    if (frames.empty()) return;
    // Only a finished run starts over; one paused midway goes on from its present frame.
    if (!enabled() && IsAtEnd()) mIndex = FirstIndex();
    SetEnabled(true);
    UpdateSprite();
}

void UI2DSpriteAnimation::ResetToBeginning() {
    if (frames.empty()) return;
    mIndex = FirstIndex();
    UpdateSprite();
}

void UI2DSpriteAnimation::Update() {
    if (frames.empty()) return Pause();
    if (framerate == 0 || Now() <= mUpdate) return;
    mUpdate = Now();
    // Tested only once the frame's time is over, so the last frame is shown for its full time too.
    if (IsAtEnd()) return Pause();
    // When looping, 4 frames go from 3 to 0 forwards and from 0 to 3 backwards.
    mIndex = BrixMath::RepeatIndex(NextIndex(), frames.Count());
    UpdateSprite();
}

void UI2DSpriteAnimation::UpdateSprite() {
    if (!mUlmarSprite && !mBrixSprite) {
        mUlmarSprite = GetComponent<SpriteRenderer>();
        mBrixSprite = GetComponent<UI2DSprite>();
        if (!mUlmarSprite && !mBrixSprite) return Pause();
    }
    // A rate of 20 or -20 gives 0.05 seconds. At 0 there is no next time, and Update holds the
    // frame.
    if (framerate != 0) mUpdate = Now() + Mathf::Abs(1 / float(framerate));

    mIndex = BrixMath::ClampIndex(mIndex, frames.Count()); // the game may have taken frames away
    if (mUlmarSprite)
        mUlmarSprite->SetSprite(frames[mIndex]);
    else
        mBrixSprite->nextSprite = frames[mIndex];
}

} // namespace UlmarEngine::Brix
