#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Player/EngineInterface.h"

int EngineKeyCodeFromName(const char* name) { return KeyCodeForName(name); }
void EngineSetKeyState(int keyCode, bool pressed) { GetInputManager().SetKeyState(keyCode, pressed); }
void EngineReceiveDeskEvent(const App::DeskEvent& event) { IDevice::Get().ReceiveDeskEvent(event); }

// A touch says itself what became of it.
void EngineTouchesBegan(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesMoved(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesEnded(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesCancelled(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }

void EngineDidReceiveLocalNotification(const App::Property& notification) {
    IDevice::Get().ReceiveLocalNotification(notification);
}
void EngineDidReceiveRemoteNotification(const App::Property& payload) {
    IDevice::Get().ReceiveRemoteNotification(payload);
}
void EngineDidRegisterDeviceToken(const App::Property::Data& token) { IDevice::Get().RegisterDeviceToken(token); }
void EngineDidFailToRegisterRemoteNotifications(const std::string& error) {
    IDevice::Get().FailToRegisterRemoteNotifications(error);
}
