#pragma once

/// What the player asks of sound and video.
class IAudio {
public:
    virtual ~IAudio() = default;
    virtual void SetPaused(bool paused) = 0;
    virtual void FixedUpdate() = 0;
    virtual void Update() = 0;
    virtual void StopVideoTextures() = 0;
    virtual void UpdateVideoTextures() = 0;
    virtual void PauseVideoTextures() = 0;
};
