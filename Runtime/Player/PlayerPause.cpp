#include "Runtime/Player/PlayerPause.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/TimeManager.h"

static PauseState s_PauseState = PauseState::Running;

PauseState GetPlayerPause() { return s_PauseState; }
void StorePauseState(PauseState state) { s_PauseState = state; }

void SetPlayerPause(PauseState state) {
    if (state == s_PauseState || (s_PauseState == PauseState::Paused && state == PauseState::Pausing)) return;
    if (!IsBuildSettingsPresent()) return;
    if (IAudio* audio = GetIAudio()) audio->SetPaused(state != PauseState::Running);
    GetTimeManager().ResetOnNextFrame();
    if (state == PauseState::Paused) {
        GetScreenManager().SetCursorInsideWindow(false);
        GetScreenManager().SetFocused(false);
    }
    s_PauseState = state;
    if (state != PauseState::Pausing)
        SendMessageToAllActiveGameObjects(kOnApplicationPause(state == PauseState::Paused));
}

void SetPlayerFocus(bool focused) {
    if (!IsBuildSettingsPresent()) return;
    static const uint32_t s_LastVersionWithout = VersionStringToNumber("2.6.1f3");
    if (GetBuildSettings().GetContentVersion() > s_LastVersionWithout)
        SendMessageToAllActiveGameObjects(kOnApplicationFocus(focused));
}
