#include "Runtime/Screen/ScreenManager.h"
#include "Platform/App/Machine.h"
#include "Platform/App/ViewController.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include <cassert>
#include <memory>

void ScreenManager::RequestResolution(int width, int height, int fullscreen, int refreshRate) {
    m_WidthRequest = width;
    m_HeightRequest = height;
    m_FullscreenRequest = fullscreen;
    m_RefreshRateRequest = refreshRate;
}

bool ScreenManager::ApplyRequestedResolution() {
    bool found = false;
    if (m_WidthRequest != -1 && m_HeightRequest != -1) {
        SetResolutionImmediate(m_WidthRequest, m_HeightRequest, m_FullscreenRequest == 1, m_RefreshRateRequest);
        m_WidthRequest = m_HeightRequest = m_FullscreenRequest = m_RefreshRateRequest = -1;
        found = true;
    }
    if (m_FullscreenRequest != -1) {
        bool fullscreen = m_FullscreenRequest != 0;
        if (fullscreen != IsFullscreen()) SetResolutionImmediate(GetWidth(), GetHeight(), fullscreen, 0);
        m_FullscreenRequest = -1;
        found = true;
    }
    return found;
}

void ScreenManager::SetShowCursor(bool show) {
    m_ShowCursor = show;
    App::Machine::Current().SetPointer(show, m_CursorLocked);
}

void ScreenManager::SetCursorLocked(bool locked) {
    m_CursorLocked = locked;
    SetShowCursor(GetShowCursor());
}

void ScreenManager::SetFocused(bool focused) {
    if (!focused) SetLockCursor(false);
}

void ScreenManager::SetScreenSize(float width, float height) {
    m_Width = FloatToInt(width + 0.5f);
    m_Height = FloatToInt(height + 0.5f);
}

void ScreenManager::SetIsOrientationEnabled(int orientationMask, bool enabled) {
    if (enabled)
        m_EnabledOrientations |= orientationMask;
    else
        m_EnabledOrientations &= ~orientationMask;
    App::AttemptRotationToDeviceOrientation();
}

/// The player settings number orientations in an order of their own.
static constexpr int kSettingsOrientations[] = {kPortrait, kPortraitUpsideDown, kLandscapeRight, kLandscapeLeft,
                                                kAutoRotation};

void ScreenManager::InitDefaultOrientations(bool (*isAllowed)(int index)) {
    for (int index = 0; index < 4; ++index)
        SetIsOrientationEnabled(OrientationMask(kSettingsOrientations[index]), isAllowed(index));
}

void ScreenManager::ApplyDefaultOrientation(int defaultOrientation) {
    if (defaultOrientation >= 0 && defaultOrientation <= 4)
        RequestOrientation(kSettingsOrientations[defaultOrientation]);
}

static std::unique_ptr<ScreenManager> s_ScreenManager;

void CreateScreenManager() { s_ScreenManager = std::make_unique<ScreenManagerIPhone>(); }
void DestroyScreenManager() { s_ScreenManager.reset(); }
ScreenManager& GetScreenManager() {
    assert(s_ScreenManager);
    return *s_ScreenManager;
}
bool HasScreenManager() { return s_ScreenManager != nullptr; }
