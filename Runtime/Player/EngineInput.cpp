#include "Runtime/Device/ReceivedNotifications.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Player/EngineInterface.h"

/// Input during a pause is meant for what covers the game, such as a movie that the user wants to skip. When the game
/// goes on, only the keys that are held, those that were let go, and the pointer's place still count.
static void ForgetInputOfPause() {
    if (!EngineIsPaused()) return;
    GetInputManager().ClearPauseState();
    gPlayerLoopCallbacks.dropConsumedGUIEvents();
}

int EngineKeyCodeFromName(const char* name) { return KeyCodeForName(name); }
void EngineSetKeyState(int keyCode, bool pressed) {
    GetInputManager().SetKeyState(keyCode, pressed);
    ForgetInputOfPause();
}
void EngineReceiveDeskEvent(const App::DeskEvent& event) {
    IDevice::Get().ReceiveDeskEvent(event);
    ForgetInputOfPause();
}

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
