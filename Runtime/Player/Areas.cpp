#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/WebContainer/RegisterWebContainers.h"

static void RegisterPlayer() { BindNatives(BindPlayerNatives); }

std::vector<ObjectModel::Area>& GetPlayerAreas() {
    static std::vector<ObjectModel::Area> areas = {
        RegisterObjects,  RegisterScripting, // before those that have natives
        RegisterSettings, RegisterInput,     RegisterLoading, RegisterWebContainers, RegisterPlayer,
    };
    return areas;
}
