#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>

/// How the content is turned. kAutoRotation is only for requests: the user chooses among the enabled orientations.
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

/// The screen's size and orientation, and requests to change them. This base class is a screen that nothing can change.
class ScreenManager : public Labeled<MemLabel::Manager> {
public:
    virtual ~ScreenManager() = default;

    // Requests are applied at the end of the frame. -1 requests no change.
    virtual void RequestResolution(int width, int height, int fullscreen, int refreshRate);
    virtual bool ApplyRequestedResolution(); // returns whether a request was pending
    virtual bool SetResolutionImmediate(int /*width*/, int /*height*/, bool /*fullscreen*/, int /*refreshRate*/) {
        return false;
    }
    virtual Vector<ScreenResolution, MemLabel::Default> GetResolutions() { return {}; }
    virtual ScreenResolution GetCurrentResolution() { return {GetWidth(), GetHeight(), 0}; }

    virtual bool GetShowCursor() { return m_ShowCursor; }
    virtual void SetShowCursor(bool show);
    virtual bool GetLockCursor() { return m_CursorLocked; }
    virtual void SetLockCursor(bool lock) { SetCursorLocked(lock); }
    virtual void SetCursorInsideWindow(bool) {}
    virtual int GetSleepTimeout() { return -1; } // in seconds; -1 means never
    virtual void SetSleepTimeout(int) {}
    virtual bool GetCursorLocked() { return m_CursorLocked; }
    virtual void SetCursorLocked(bool locked);

    virtual int GetWidth() { return m_Width; } // in pixels
    virtual int GetHeight() { return m_Height; }
    virtual float GetDPI() { return 0; } // 0 or less when unknown
    virtual bool IsFullscreen() { return m_Fullscreen; }
    virtual bool IsStereoscopic() { return false; }
    virtual void RequestOrientation(int orientation) { m_RequestedOrientation = orientation; }
    virtual int GetScreenOrientation() { return m_Orientation; }
    virtual void SetScreenOrientation(int orientation) { m_Orientation = orientation; }
    virtual void SetScreenSize(float width, float height);
    virtual void SetIsOrientationEnabled(int orientationMask, bool enabled);

    void SetIsFullscreenFlag(bool fullscreen) { m_FullscreenRequest = fullscreen; } // a request, like RequestResolution
    void SetFocused(bool focused);                                       // losing the focus unlocks the cursor
    int GetEnabledOrientations() const { return m_EnabledOrientations; } // a union of OrientationMask values
    int GetRequestedOrientation() const { return m_RequestedOrientation; }

    // Apply the player settings, which number orientations in an order of their own: 0 portrait, 1 upside down,
    // 2 landscape right, 3 landscape left. The first takes those that the user may turn the screen to, the second the
    // one to start with, where 4 means kAutoRotation.
    void InitDefaultOrientations(bool (*isAllowed)(int index));
    void ApplyDefaultOrientation(int defaultOrientation);

protected:
    int m_RequestedOrientation = 0;

private:
    int m_WidthRequest = -1, m_HeightRequest = -1, m_FullscreenRequest = -1, m_RefreshRateRequest = -1;
    bool m_ShowCursor = true, m_CursorLocked = false, m_Fullscreen = false;
    int m_Width = 0, m_Height = 0;
    int m_EnabledOrientations = 0;
    int m_Orientation = kPortrait;
};

// The engine's only screen manager, which exists from its start to its end.
void CreateScreenManager();
void DestroyScreenManager();
ScreenManager& GetScreenManager();
bool HasScreenManager();
