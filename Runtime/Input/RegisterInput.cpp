#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Scripting/Natives.h"

void RegisterInput() {
    ClassRegistry::AddClass<InputManager>();
    BindNatives(BindInputNatives);
}
