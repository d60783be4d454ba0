#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Platform/App/Application.h"
#include "Runtime/Core/Report.h"
#include "Runtime/System/DeviceModel.h"
#include <utility>

void ScreenManagerIPhone::TurnRequestTo(int orientation) {
    if (m_RequestedWidth <= 0 || m_RequestedHeight <= 0) return;
    if ((IsLandscape(orientation) && m_RequestedWidth < m_RequestedHeight) ||
        (IsPortrait(orientation) && m_RequestedHeight < m_RequestedWidth))
        std::swap(m_RequestedWidth, m_RequestedHeight);
}

void ScreenManagerIPhone::RequestResolution(int width, int height, int fullscreen, int refreshRate) {
    ScreenManager::RequestResolution(width, height, fullscreen, refreshRate);
    m_RequestedWidth = width;
    m_RequestedHeight = height;
    TurnRequestTo(m_RequestedOrientation == kAutoRotation ? m_CurrentOrientation : m_RequestedOrientation);
}

void ScreenManagerIPhone::RequestOrientation(int orientation) {
    ScreenManager::RequestOrientation(orientation);
    TurnRequestTo(orientation);
}

void ScreenManagerIPhone::SetScreenOrientation(int) {
    PrintToConsole("DO NOT CALL ScreenManagerIPhone::SetScreenOrientation\n");
}

float ScreenManagerIPhone::GetDPI() { return ShellScreenDPI(); }

int ScreenManagerIPhone::GetSleepTimeout() { return App::IsIdleTimerDisabled() ? -1 : 15; }
void ScreenManagerIPhone::SetSleepTimeout(int timeout) { App::SetIdleTimerDisabled(timeout == -1); }

static ScreenManagerIPhone& GetDeviceScreen() { return static_cast<ScreenManagerIPhone&>(GetScreenManager()); }

/// Corrects an orientation that contradicts the surface's shape.
static int FitOrientation(int orientation, int width, int height) {
    if (width > height && orientation == kPortrait) return kLandscapeLeft;
    if (width > height && orientation == kPortraitUpsideDown) return kLandscapeRight;
    if (width < height && orientation == kLandscapeLeft) return kPortraitUpsideDown;
    if (width < height && orientation == kLandscapeRight) return kPortrait;
    return orientation;
}

void UpdateScreenSizeAndOrientation(int width, int height, int orientation) {
    ScreenManagerIPhone& screen = GetDeviceScreen();
    screen.m_SystemWidth = width;
    screen.m_SystemHeight = height;
    screen.m_CurrentOrientation = FitOrientation(orientation, width, height);
    screen.TurnRequestTo(screen.m_CurrentOrientation);
    screen.m_CurrentWidth = screen.m_RequestedWidth > 0 ? screen.m_RequestedWidth : width;
    screen.m_CurrentHeight = screen.m_RequestedHeight > 0 ? screen.m_RequestedHeight : height;
}

void NotifyRenderingSize(int width, int height) {
    if (gRenderingSizeListener) gRenderingSizeListener(width, height);
}

void SetRenderingSize(int width, int height) {
    GetDeviceScreen().m_CurrentWidth = width;
    GetDeviceScreen().m_CurrentHeight = height;
    NotifyRenderingSize(width, height);
}

void GetSystemScreenSize(int& width, int& height) {
    width = GetDeviceScreen().m_SystemWidth;
    height = GetDeviceScreen().m_SystemHeight;
}

void GetRequestedScreenSize(int& width, int& height) {
    const ScreenManagerIPhone& screen = GetDeviceScreen();
    width = screen.m_RequestedWidth > 0 ? screen.m_RequestedWidth : screen.m_CurrentWidth;
    height = screen.m_RequestedHeight > 0 ? screen.m_RequestedHeight : screen.m_CurrentHeight;
}
