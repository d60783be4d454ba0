#pragma once
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UI2DSprite;

/// A flip-book for the SpriteRenderer or the UI2DSprite beside it. It plays while it is enabled.
///
/// A picture stays until the first update after its time, and the next one's time begins there. So at 30 updates a
/// second, a rate of 15 shows 10 pictures a second, and one of 16 shows 15.
class UI2DSpriteAnimation : public ScriptBehaviour {
public:
    static void Describe(Description<UI2DSpriteAnimation>& type);

    bool ignoreTimeScale = true;
    bool loop = true;
    Array<Ref<Sprite>> frames;
    int framesPerSecond() const { return framerate; } ///< below 0 plays backwards
    void SetFramesPerSecond(int fps) { framerate = fps; }

    bool isPlaying() const { return enabled(); }
    void Play(); ///< restarts a finished run
    void Pause() { SetEnabled(false); }
    void ResetToBeginning();

private:
    void Start() { Play(); }
    void Update();
    void UpdateSprite();
    float Now() const;
    int FirstIndex() const { return framerate < 0 ? frames.Count() - 1 : 0; }
    int NextIndex() const { return framerate > 0 ? mIndex + 1 : mIndex - 1; }
    bool IsAtEnd() const { return !loop && (NextIndex() < 0 || NextIndex() >= frames.Count()); }

    int framerate = 20;
    Ref<SpriteRenderer> mUlmarSprite;
    Ref<UI2DSprite> mBrixSprite;
    int mIndex = 0;
    float mUpdate = 0; ///< when the next frame is due
};

} // namespace UlmarEngine::Brix
