#include "Runtime/Bindings/Player/BindPlayer.h"
#include "Runtime/Scripting/Natives.h"

void BindPlayer() { BindNatives(BindPlayerNatives); }
