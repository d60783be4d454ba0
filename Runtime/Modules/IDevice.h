#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Input/Touch.h"

/// What the player asks of the device's sensors and services, and passes on to them. While nobody installs one, there
/// are none.
class IDevice {
public:
    virtual ~IDevice() {
        if (s_Installed == this) s_Installed = nullptr;
    }
    static IDevice& Get() { return s_Installed ? *s_Installed : s_None; }

    virtual void Start() {}       // there are graphics now: sensors begin, stores are empty
    virtual void UpdateInput() {} // before a frame: sensors, joysticks, touches
    virtual void Stop() {}        // the player ends: nothing is touched, nothing waits, the sensors rest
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
