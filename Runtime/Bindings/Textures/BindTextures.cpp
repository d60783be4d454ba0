#include "Runtime/Bindings/Textures/BindTextures.h"
#include "Runtime/Scripting/Natives.h"

void BindTextures() { BindNatives(BindTextureNatives); }
