#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Input/InputManager.h"

void RegisterInput() { ClassRegistry::AddClass<InputManager>(); }
