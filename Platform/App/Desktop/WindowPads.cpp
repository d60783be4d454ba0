#include "Platform/App/Desktop/WindowPads.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Machine.h"
#include <SDL_gamecontroller.h>
#include <algorithm>
#include <utility>

namespace App {
void WindowPads::Closer::operator()(SDL_GameController* device) const { SDL_GameControllerClose(device); }

bool WindowPads::Pad::IsLost() const { return !SDL_GameControllerGetAttached(device.get()); }

void WindowPads::Add(int index) {
    std::unique_ptr<SDL_GameController, Closer> device(SDL_GameControllerOpen(index));
    if (!device) return;
    auto pad = std::ranges::find_if(m_Pads, &Pad::IsLost);
    if (pad == m_Pads.end()) {
        auto& controllers = Machine::Current().controllers;
        controllers.push_back(std::make_unique<GameController>());
        pad = m_Pads.insert(pad, Pad{nullptr, controllers.back().get()});
    }
    pad->controller->extended = SDL_GameControllerHasAxis(device.get(), SDL_CONTROLLER_AXIS_LEFTX);
    pad->device = std::move(device);
}

void WindowPads::Read() {
    while (!m_Pads.empty() && m_Pads.back().IsLost()) {
        m_Pads.pop_back();
        Machine::Current().controllers.pop_back();
    }
    for (const Pad& pad : m_Pads) {
        auto button = [&](SDL_GameControllerButton which) {
            if (SDL_GameControllerGetButton(pad.device.get(), which)) return true;
            // A short press lasts until the game's next frame, unless that comes after a pause.
            constexpr double kLongestFrame = 1; // in seconds
            const double pressed = pad.pressTimes[which];
            return pressed > pad.controller->readTime && GetTime() - pressed < kLongestFrame;
        };
        auto axis = [&](SDL_GameControllerAxis which) {
            return std::max(SDL_GameControllerGetAxis(pad.device.get(), which) / 32767.0, -1.0);
        };
        GameController& to = *pad.controller;
        to.leftStick = {axis(SDL_CONTROLLER_AXIS_LEFTX), -axis(SDL_CONTROLLER_AXIS_LEFTY)};
        to.rightStick = {axis(SDL_CONTROLLER_AXIS_RIGHTX), -axis(SDL_CONTROLLER_AXIS_RIGHTY)};
        to.padUp = button(SDL_CONTROLLER_BUTTON_DPAD_UP);
        to.padRight = button(SDL_CONTROLLER_BUTTON_DPAD_RIGHT);
        to.padDown = button(SDL_CONTROLLER_BUTTON_DPAD_DOWN);
        to.padLeft = button(SDL_CONTROLLER_BUTTON_DPAD_LEFT);
        to.pad = {double(to.padRight) - to.padLeft, double(to.padUp) - to.padDown};
        to.a = button(SDL_CONTROLLER_BUTTON_A);
        to.b = button(SDL_CONTROLLER_BUTTON_B);
        to.x = button(SDL_CONTROLLER_BUTTON_X);
        to.y = button(SDL_CONTROLLER_BUTTON_Y);
        to.leftShoulder = button(SDL_CONTROLLER_BUTTON_LEFTSHOULDER);
        to.rightShoulder = button(SDL_CONTROLLER_BUTTON_RIGHTSHOULDER);
        to.leftTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) > 0.1;
        to.rightTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) > 0.1;
    }
}

void WindowPads::Press(int device, int button) {
    static_assert(SDL_CONTROLLER_BUTTON_MAX <= std::extent_v<decltype(Pad::pressTimes)>);
    for (Pad& pad : m_Pads) {
        if (SDL_GameControllerFromInstanceID(device) != pad.device.get()) continue;
        pad.pressTimes[button] = GetTime();
        if (button == SDL_CONTROLLER_BUTTON_START && pad.controller->onPause) pad.controller->onPause();
    }
}
} // namespace App
