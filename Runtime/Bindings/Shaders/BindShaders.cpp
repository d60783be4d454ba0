#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Scripting/Natives.h"

void BindShaders() { BindNatives(BindShaderNatives); }
