#include "Runtime/Device/ReceivedNotifications.h"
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

// The one that launched the game comes before the engine starts.
void EngineDidReceiveLocalNotification(const App::Property& notification) { StoreLocalNotification(notification); }
void EngineDidReceiveRemoteNotification(const App::Property& payload) { StoreRemoteNotification(payload); }
void EngineDidRegisterDeviceToken(const App::Property::Data& token) { StoreDeviceToken(token); }
void EngineDidFailToRegisterRemoteNotifications(const std::string& error) { StoreRegistrationError(error); }
