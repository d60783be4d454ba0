#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Scripting/Natives.h"

void BindInput() { BindNatives(BindInputNatives); }
