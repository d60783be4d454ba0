#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/FormerFieldNames.h"

void RegisterSettings() {
    ClassRegistry::AddClass<QualitySettings>();
    ClassRegistry::AddClass<BuildSettings>();
    AddClassRegistrationCallbacks(
        TimeManager::kClassID,
        ClassRegistry::AddClass<TimeManager>, // created at the start, since a game's files needn't contain one
        [] { SetManagerInSlot(ManagerSlot::TimeManager, CreateObject<TimeManager>()); }, nullptr, nullptr);
    AddClassRegistrationCallbacks(
        PlayerSettings::kClassID, ClassRegistry::AddClass<PlayerSettings>, nullptr,
        [] {
            if (IsPlayerSettingsPresent()) GetPlayerSettings().ApplyCursor();
        },
        [] {
            SetDefaultCursorImage({});
            PlayerPrefs::Uninstall();
        });
    RegisterFormerFieldName("PlayerSettings", "defaultWebScreenWidth", "defaultScreenWidthWeb");
    RegisterFormerFieldName("PlayerSettings", "defaultWebScreenHeight", "defaultScreenHeightWeb");
    PlayerPrefs::Install();
}
