#include "Platform/App/Device.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Player/Engine.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerPause.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Settings/PlayerSettings.h"

bool PlayerQuit(bool force) {
    if (!IsPlayerSettingsPresent()) return true;
    GetInputManager().quitRequested = true;
    SendMessageToAllActiveGameObjects(kOnApplicationQuit()); // a script may take the request back
    if (!force && !GetInputManager().quitRequested) return false;

    if (IAudio* audio = GetIAudio()) audio->StopVideoTextures();
    for (ManagerSlot slot : {ManagerSlot::NetworkManager, ManagerSlot::MasterServerInterface})
        if (GameManager* manager = GetManagerInSlot(slot)) manager->ApplicationQuitHook();
    ScreenManager& screen = GetScreenManager();
    screen.SetShowCursor(true);
    screen.SetCursorInsideWindow(false);
    screen.SetLockCursor(false);
    screen.SetFocused(false);
    GetPreloadManager().Stop();
    return true;
}

bool PlayerCleanup(bool cleanUpEngine, bool force) {
    StorePauseState(PauseState::Paused);
    if (!PlayerQuit(force)) {
        StorePauseState(PauseState::Running);
        return false;
    }
    DeletePreloadManager();
    WaitForScreenshotStore();
    PlayerPrefs::Sync();
    IDevice::Get().Stop();
    if (App::IsGeneratingOrientationNotifications()) App::EndOrientationNotifications();
    if (cleanUpEngine) CleanupEngine();
    DeletePersistentManager();
    PlayerPrefs::Sync(); // once more, for what scripts set while they were destroyed
    return true;
}
