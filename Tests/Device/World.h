#pragma once
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/Window.h"
#include "Runtime/Bindings/Device/BindDevice.h"
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Device/RegisterDevice.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/IMGUI/GUIEvent.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

/// The device areas on a machine with a screen of 320 by 480 points, two pixels each, whose view passes touches on as
/// the shell's does.
struct DeviceTest : testing::Test {
    struct GameView : App::View {
        using View::View;
        void TouchesChanged(App::TouchPhase, const App::TouchEvent& event) override {
            IDevice::Get().TouchesChanged(event);
        }
    };

    App::SteppedMachine machine{{320, 480}, 2};
    ScriptWorld world{{RegisterSettings, BindSettings, RegisterInput, BindInput, RegisterDevice, BindDevice}};
    App::Window window{App::GetMainScreen().GetBounds()};
    GameView view{App::GetMainScreen().GetBounds()};

    DeviceTest() {
        CreateScreenManager();
        UpdateScreenSizeAndOrientation(640, 960, kPortrait);
        window.screen = &App::GetMainScreen();
        window.AddSubview(view);
        window.Show();
        GetInputEventQueue().Clear();
        IDevice::Get().Start();
    }
    ~DeviceTest() override {
        IDevice::Get().Stop();
        DestroyScreenManager();
    }

    /// What the player does with input around a frame.
    void Frame() {
        if (m_HasFrame) GetInputManager().ClearFrameState();
        m_HasFrame = true;
        GetInputEventQueue().Clear();
        IDevice::Get().UpdateInput();
    }
    static std::vector<TouchInfo> GetTouches() {
        std::vector<TouchInfo> touches;
        TouchInfo touch;
        while (GetTouch(int(touches.size()), touch)) touches.push_back(touch);
        EXPECT_EQ(int(touches.size()), GetTouchCount());
        return touches;
    }

private:
    bool m_HasFrame = false;
};
