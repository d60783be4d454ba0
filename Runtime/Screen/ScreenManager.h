#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>

/// How the content is turned. Requests may also leave that to the user, among the orientations that are enabled.
enum ScreenOrientation : int {
    kPortrait = 1,
    kPortraitUpsideDown = 2,
    kLandscapeLeft = 3,
    kLandscapeRight = 4,
    kAutoRotation = 5,
};
constexpr bool IsPortrait(int orientation) { return orientation == kPortrait || orientation == kPortraitUpsideDown; }
constexpr bool IsLandscape(int orientation) { return orientation == kLandscapeLeft || orientation == kLandscapeRight; }
constexpr int OrientationMask(int orientation) { return 1 << (orientation - 1); }

struct ScreenResolution {
    int width, height, refreshRate;
    bool operator==(const ScreenResolution&) const = default;
};

/// What the engine knows of the screen, and what it asks of it. This base stands for a screen that nothing can change.
class ScreenManager : public Labeled<MemLabel::Manager> {
public:
    virtual ~ScreenManager() = default;

    // Requests wait until the frame is over. -1 asks for nothing.
    virtual void RequestResolution(int width, int height, int fullscreen, int refreshRate);
    virtual bool ApplyRequestedResolution(); // whether one was waiting
    virtual bool SetResolutionImmediate(int /*width*/, int /*height*/, bool /*fullscreen*/, int /*refreshRate*/) {
        return false;
    }
    virtual Vector<ScreenResolution, MemLabel::Default> GetResolutions() { return {}; }
    virtual ScreenResolution GetCurrentResolution() { return {GetWidth(), GetHeight(), 0}; }

    virtual bool GetShowCursor() { return true; }
    virtual void SetShowCursor(bool) {}
    virtual bool GetLockCursor() { return false; }
    virtual void SetLockCursor(bool) {}
    virtual int GetSleepTimeout() { return -1; } // seconds; -1 for never
    virtual void SetSleepTimeout(int) {}
    virtual bool GetCursorLocked() { return m_CursorLocked; }
    virtual void SetCursorLocked(bool locked);

    virtual int GetWidth() { return m_Width; } // pixels
    virtual int GetHeight() { return m_Height; }
    virtual float GetDPI() { return 0; } // 0 or less when it isn't known
    virtual bool IsFullscreen() { return m_Fullscreen; }
    virtual bool IsStereoscopic() { return false; }
    virtual void RequestOrientation(int orientation) { m_RequestedOrientation = orientation; }
    virtual int GetScreenOrientation() { return m_Orientation; }
    virtual void SetScreenOrientation(int orientation) { m_Orientation = orientation; }
    virtual void SetScreenSize(float width, float height);
    virtual void SetIsOrientationEnabled(int orientationMask, bool enabled);

    void SetIsFullscreenFlag(bool fullscreen) { m_FullscreenRequest = fullscreen; } // requests it
    void SetFocused(bool focused);
    bool IsFocused() const { return m_Focused; }
    void SetCursorInsideWindow(bool inside) { m_CursorInside = inside; }
    bool IsCursorInsideWindow() const { return m_CursorInside; }
    int GetEnabledOrientations() const { return m_EnabledOrientations; } // OrientationMasks
    int GetRequestedOrientation() const { return m_RequestedOrientation; }

    /// From the player settings: what the user may turn the screen to, by their numbers (0 portrait, 1 upside down,
    /// 2 landscape right, 3 landscape left), and what to start with (the same numbers, or 4 to leave it to him).
    void InitDefaultOrientations(bool (*isAllowed)(int index));
    void ApplyDefaultOrientation(int defaultOrientation);

protected:
    int m_RequestedOrientation = 0;

private:
    int m_WidthRequest = -1, m_HeightRequest = -1, m_FullscreenRequest = -1, m_RefreshRateRequest = -1;
    bool m_Focused = true, m_CursorLocked = false, m_CursorInside = false, m_Fullscreen = false;
    int m_Width = 0, m_Height = 0;
    int m_EnabledOrientations = 0;
    int m_Orientation = kPortrait;
};

// The one that everyone uses, from the engine's start to its end.
void CreateScreenManager();
void DestroyScreenManager();
ScreenManager& GetScreenManager();
bool HasScreenManager();
