#include "ScriptApi/Services/RegisterServiceTypes.h"
#include "ScriptApi/Services/Application.h"

void UlmarEngine::RegisterServiceTypes() { RegisterTypes<Application>(); }
