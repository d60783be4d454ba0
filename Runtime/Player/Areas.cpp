#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/WebContainer/RegisterWebContainers.h"

std::vector<ObjectModel::Area>& GetPlayerAreas() {
    static std::vector<ObjectModel::Area> areas = {
        RegisterObjects,  RegisterScripting, // before those that have natives
        RegisterSettings, RegisterInput,     RegisterLoading, RegisterWebContainers,
    };
    return areas;
}
