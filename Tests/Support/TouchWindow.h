#pragma once
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/Machine.h"
#include "Platform/App/Window.h"
#include "Runtime/Player/EngineInterface.h"

/// Stands for the shell's view, so that a machine's fingers reach the engine. A point is a pixel.
struct TouchWindow : App::Window {
    TouchWindow(App::Machine& machine, double width, double height) : Window({0, 0, width, height}) {
        screen = machine.screens.front().get();
        Show();
    }
    ~TouchWindow() override { App::ForgetTouches(); }
    void TouchesChanged(App::TouchPhase, const App::TouchEvent& event) override { EngineTouchesMoved(event); }

    App::Point FromLowerLeft(double x, double y) const { return {x, GetBounds().height - y}; }
    App::Point FromMiddle(double x, double y) const {
        return FromLowerLeft(GetBounds().width / 2 + x, GetBounds().height / 2 + y);
    }
};
