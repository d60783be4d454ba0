#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UISprite;

/// A flip-book for the UISprite beside it, in real time: the atlas's sprites whose names have a prefix, sorted by name.
class UISpriteAnimation : public ScriptBehaviour {
public:
    static void Describe(Description<UISpriteAnimation>& type);

    int frames() const { return mSpriteNames.Count(); }
    int framesPerSecond() const { return mFPS; }
    void SetFramesPerSecond(int fps) { mFPS = fps; }
    String namePrefix() const { return mPrefix; }
    void SetNamePrefix(const String& prefix);
    bool loop() const { return mLoop; }
    void SetLoop(bool loop) { mLoop = loop; }

    bool isPlaying() const { return mActive; }
    void Play() { mActive = true; }
    void Pause() { mActive = false; }
    void ResetToBeginning();
    void RebuildSpriteList();

protected:
    virtual void Start() { RebuildSpriteList(); }
    virtual void Update();

private:
    void ShowFrame();

    int mFPS = 30;
    String mPrefix = "";
    bool mLoop = true;
    bool mSnap = true; ///< the sprite takes each frame's size

    Ref<UISprite> mSprite;
    float mDelta = 0; ///< seconds since the last change
    int mIndex = 0;
    bool mActive = true;
    List<String> mSpriteNames;
};

} // namespace UlmarEngine::Brix
