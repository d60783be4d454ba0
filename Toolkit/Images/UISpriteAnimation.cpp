#include "Toolkit/Images/UISpriteAnimation.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

void UISpriteAnimation::Describe(Description<UISpriteAnimation>& type) {
    type.Class<ScriptBehaviour>("UISpriteAnimation", ExecuteInEditMode(), RequireComponent{&TypeOf<UISprite>()},
                                AddComponentMenu{"Brix/UI/Sprite Animation"});
    type.Field("mFPS", &UISpriteAnimation::mFPS, SerializeField());
    type.Field("mPrefix", &UISpriteAnimation::mPrefix, SerializeField());
    type.Field("mLoop", &UISpriteAnimation::mLoop, SerializeField());
    type.Field("mSnap", &UISpriteAnimation::mSnap, SerializeField());
    type.Property("framesPerSecond", &UISpriteAnimation::framesPerSecond, &UISpriteAnimation::SetFramesPerSecond);
    type.Property("namePrefix", &UISpriteAnimation::namePrefix, &UISpriteAnimation::SetNamePrefix);
    type.Property("loop", &UISpriteAnimation::loop, &UISpriteAnimation::SetLoop);
    type.Property("isPlaying", &UISpriteAnimation::isPlaying);
    type.Method("Play", &UISpriteAnimation::Play);
    type.Method("Pause", &UISpriteAnimation::Pause);
    type.Method("ResetToBeginning", &UISpriteAnimation::ResetToBeginning);
    type.Method("RebuildSpriteList", &UISpriteAnimation::RebuildSpriteList);
    type.Method("Start", &UISpriteAnimation::Start);
    type.Method("Update", &UISpriteAnimation::Update);
}

void UISpriteAnimation::SetNamePrefix(const String& prefix) {
    if (mPrefix == prefix) return;
    mPrefix = prefix;
    RebuildSpriteList();
}

void UISpriteAnimation::RebuildSpriteList() {
    if (!mSprite) mSprite = GetComponent<UISprite>();
    mSpriteNames.Clear();
    if (!mSprite || !mSprite->atlas()) return;
    for (const String& spriteName : mSprite->atlas()->GetListOfSprites())
        if (String::IsNullOrEmpty(mPrefix) || spriteName.StartsWith(mPrefix)) mSpriteNames.Add(spriteName);
    mSpriteNames.Sort();
}

void UISpriteAnimation::ResetToBeginning() {
    mActive = true;
    mIndex = 0;
    if (frames() > 0) ShowFrame();
}

void UISpriteAnimation::Update() {
    if (!mActive || frames() < 2 || mFPS <= 0 || !Application::isPlaying()) return;
    mDelta += RealTime::deltaTime();
    if (mDelta <= 1 / float(mFPS)) return;

    mDelta = 0; // the remainder is dropped, so no sprite is ever skipped
    if (++mIndex >= frames()) {
        mIndex = 0;
        mActive = mLoop;
    }
    if (mActive) ShowFrame();
}

void UISpriteAnimation::ShowFrame() {
    if (!mSprite) return;
    mSprite->SetSpriteName(mSpriteNames[mIndex]);
    if (mSnap) mSprite->MakePixelPerfect();
}

} // namespace UlmarEngine::Brix
