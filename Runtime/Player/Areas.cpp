#include "Runtime/Device/RegisterDevice.h"
#include "Runtime/GfxDevice/gles/RegisterGLES.h"
#include "Runtime/IMGUI/RegisterIMGUI.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Scripting/GameCenter/RegisterGameCenter.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Textures/Procedural/RegisterProceduralTextures.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/WebContainer/RegisterWebContainers.h"

static void RegisterPlayer() { BindNatives(BindPlayerNatives); }

std::vector<ObjectModel::Area>& GetPlayerAreas() {
    // clang-format off
    static std::vector<ObjectModel::Area> areas = {
        RegisterObjects,
        RegisterScripting, // before those that have natives
        RegisterSettings,
        RegisterGLES,
        RegisterInput,
        RegisterDevice,
        RegisterGameCenter,
        RegisterIMGUI,
        RegisterLoading,
        RegisterWebContainers,
        RegisterTextures,
        RegisterProceduralTextures,
        RegisterPlayer,
    };
    // clang-format on
    return areas;
}
