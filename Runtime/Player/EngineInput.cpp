#include "Runtime/Device/ReceivedNotifications.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Player/EngineInterface.h"

int EngineKeyCodeFromName(const char* name) { return KeyCodeForName(name); }
void EngineSetKeyState(int keyCode, bool pressed) { GetInputManager().SetKeyState(keyCode, pressed); }
void EngineReceiveDeskEvent(const App::DeskEvent& event) { IDevice::Get().ReceiveDeskEvent(event); }

// All four do the same, as each touch knows its phase.
void EngineTouchesBegan(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesMoved(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesEnded(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }
void EngineTouchesCancelled(const App::TouchEvent& event) { IDevice::Get().TouchesChanged(event); }

// The notification that launched the game comes before the engine starts.
void EngineDidReceiveLocalNotification(const App::Property& notification) { StoreLocalNotification(notification); }
void EngineDidReceiveRemoteNotification(const App::Property& payload) { StoreRemoteNotification(payload); }
void EngineDidRegisterDeviceToken(const App::Property::Data& token) { StoreDeviceToken(token); }
void EngineDidFailToRegisterRemoteNotifications(const std::string& error) { StoreRegistrationError(error); }
