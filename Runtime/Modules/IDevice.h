#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Input/Touch.h"

/// Connects the player with the device's sensors, input and services. While none is installed, Get returns one that
/// does nothing.
class IDevice {
public:
    virtual ~IDevice() {
        if (s_Installed == this) s_Installed = nullptr;
    }
    static IDevice& Get() { return s_Installed ? *s_Installed : s_None; }

    virtual void Start() {}       // once there are graphics: starts the sensors and clears all input
    virtual void UpdateInput() {} // before each frame: reads sensors, joysticks and touches
    virtual void Stop() {}        // when the player ends: stops the sensors, clears input and pending requests
    virtual void HideKeyboard() {}
    virtual void SendHardwareReport() {}

    virtual void TouchesChanged(const App::TouchEvent&) {}
    virtual void ReceiveDeskEvent(const App::DeskEvent&) {}

protected:
    void Install() { s_Installed = this; }

private:
    static IDevice s_None;
    static inline IDevice* s_Installed = nullptr;
};
inline IDevice IDevice::s_None;
