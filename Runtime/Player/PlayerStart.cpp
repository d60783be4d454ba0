#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Player/Engine.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include <cstdlib>
#include <utility>

static bool s_IsStarted;

void PlayerStartup() {
    if (std::exchange(s_IsStarted, true)) return;
    RecordMainThreadID();
    InitializeMainThreadMemory();
    RunStartupCallbacks();
    static const int s_Registered = atexit(PlayerFinalTeardown);
    if (s_Registered != 0) ReportWarning("The engine can't clean up when the process exits");
}

void PlayerFinalTeardown() {
    if (!std::exchange(s_IsStarted, false)) return;
    RunShutdownCallbacks();
    SetCurrentDirectory("");
    GetMemoryManager().FrameMaintenance(true);
    ShutdownMainThreadMemory();
}

bool PlayerInitEngineNoGraphics(const std::string& dataFolder, const std::string& bundlePath) {
    const std::string defaultResources = AppendPathName(bundlePath, "Data/ulmar default resources");
    if (!IsFileCreated(AppendPathName(dataFolder, "mainData"))) {
        PrintToConsole("No mainData file was found, quitting player!\n");
        return false;
    }
    if (!IsFileCreated(defaultResources)) {
        PrintToConsole("No %s file was found, quitting player!\n", defaultResources.c_str());
        return false;
    }
    CreatePathNamePersistentManager();
    SetCurrentDirectory(dataFolder);
    GetPersistentManager().SetPathRedirect("library/ulmar default resources", defaultResources);
    GetPersistentManager().SetPathRedirect("Resources/ulmar_builtin_extra", "Resources/ulmar_builtin_extra");
    InitializeEngine();
    const std::string error = PreloadEarlyGlobalManagers("mainData");
    if (!error.empty()) PrintToConsole("PlayerInitEngineNoGraphics settings: %s\n", error.c_str());
    return error.empty();
}

bool PlayerInitEngineGraphics() {
    InitializeEngineGraphics();
    if (const std::string reason = CheckGPUSupported(gGraphicsCaps); !reason.empty()) {
        PrintToConsole("PlayerInitEngineGraphics: GPU not supported; %s\n", reason.c_str());
        return false;
    }
    IDevice::Get().SendHardwareReport();
    const std::string error = PlayerLoadGlobalManagers("mainData");
    if (!error.empty()) PrintToConsole("PlayerInitEngineGraphics: %s\n", error.c_str());
    return error.empty();
}
