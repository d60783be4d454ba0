#pragma once
#include "Runtime/Screen/ScreenManager.h"

/// The screen of a device, whose shape the application's shell reports. It changes no display mode: the shell draws at
/// the requested resolution and scales that to the screen.
class ScreenManagerIPhone : public ScreenManager {
public:
    // The request is turned as the content is.
    void RequestResolution(int width, int height, int fullscreen, int refreshRate) override;
    bool SetResolutionImmediate(int, int, bool, int) override { return true; } // the shell follows the request
    ScreenResolution GetCurrentResolution() override { return {m_CurrentWidth, m_CurrentHeight, 60}; }

    // The idle timer has no timeouts of its own.
    int GetSleepTimeout() override;
    void SetSleepTimeout(int timeout) override;

    int GetWidth() override { return m_CurrentWidth; }
    int GetHeight() override { return m_CurrentHeight; }
    float GetDPI() override;
    void RequestOrientation(int orientation) override;
    int GetScreenOrientation() override { return m_CurrentOrientation; }
    void SetScreenOrientation(int orientation) override; // an error: the shell reports it

private:
    friend void UpdateScreenSizeAndOrientation(int width, int height, int orientation);
    friend void SetRenderingSize(int width, int height);
    friend void GetSystemScreenSize(int& width, int& height);
    friend void GetRequestedScreenSize(int& width, int& height);
    void TurnRequestTo(int orientation);

    int m_SystemWidth = 0, m_SystemHeight = 0;
    int m_RequestedWidth = -1, m_RequestedHeight = -1; // 0 or less for none
    int m_CurrentWidth = 0, m_CurrentHeight = 0;
    int m_CurrentOrientation = 0;
};

/// The shell's report: how large the main view is in pixels, and how it is turned.
void UpdateScreenSizeAndOrientation(int width, int height, int orientation);

void SetRenderingSize(int width, int height); // what the engine draws now

/// The cameras' slot: called with the size of the area that they draw into, in pixels, whenever it may have changed.
inline void (*gRenderingSizeListener)(int width, int height) = nullptr;
void NotifyRenderingSize(int width, int height);

void GetSystemScreenSize(int& width, int& height);    // as the shell reported it
void GetRequestedScreenSize(int& width, int& height); // or the current one, side by side, without a request
