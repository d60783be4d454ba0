#pragma once
#include "Runtime/Screen/ScreenManager.h"

/// The screen of a device, whose size the application's shell reports. No display mode is ever changed: the shell draws
/// at the requested resolution and scales the picture to the screen.
class ScreenManagerIPhone : public ScreenManager {
public:
    // Width and height are swapped where the orientation demands it.
    void RequestResolution(int width, int height, int fullscreen, int refreshRate) override;
    bool SetResolutionImmediate(int, int, bool, int) override { return true; } // the shell reads the request itself
    ScreenResolution GetCurrentResolution() override { return {m_CurrentWidth, m_CurrentHeight, 60}; }

    // The device can only turn its idle timer off (-1) or on (anything else).
    int GetSleepTimeout() override;
    void SetSleepTimeout(int timeout) override;

    int GetWidth() override { return m_CurrentWidth; }
    int GetHeight() override { return m_CurrentHeight; }
    float GetDPI() override;
    void RequestOrientation(int orientation) override;
    int GetScreenOrientation() override { return m_CurrentOrientation; }
    void SetScreenOrientation(int orientation) override; // an error: only the shell sets the orientation

private:
    friend void UpdateScreenSizeAndOrientation(int width, int height, int orientation);
    friend void SetRenderingSize(int width, int height);
    friend void GetSystemScreenSize(int& width, int& height);
    friend void GetRequestedScreenSize(int& width, int& height);
    void TurnRequestTo(int orientation);

    int m_SystemWidth = 0, m_SystemHeight = 0;
    int m_RequestedWidth = -1, m_RequestedHeight = -1; // 0 or less means no request
    int m_CurrentWidth = 0, m_CurrentHeight = 0;
    int m_CurrentOrientation = 0;
};

/// The shell's report: how large the main view is in pixels, and how it is turned.
void UpdateScreenSizeAndOrientation(int width, int height, int orientation);

void SetRenderingSize(int width, int height); // size at which the engine draws now, in pixels

/// The cameras' slot: called with the size of the area that they draw into, in pixels, whenever it may have changed.
inline void (*gRenderingSizeListener)(int width, int height) = nullptr;
void NotifyRenderingSize(int width, int height);

void GetSystemScreenSize(int& width, int& height);    // as the shell reported it
void GetRequestedScreenSize(int& width, int& height); // sides without a request have their current size
