#include "ScriptApi/Input/RegisterInputTypes.h"
#include "ScriptApi/Input/SendMouseEvents.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Input/TouchScreenKeyboard.h"

void UlmarEngine::RegisterInputTypes() { RegisterTypes<Touch, TouchScreenKeyboard, SendMouseEvents>(); }
