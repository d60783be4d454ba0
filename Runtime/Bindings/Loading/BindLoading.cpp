#include "Runtime/Bindings/Loading/BindLoading.h"
#include "Runtime/Scripting/Natives.h"

void BindLoading() { BindNatives(BindResourceNatives); }
