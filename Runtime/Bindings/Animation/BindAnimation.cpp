#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Scripting/Natives.h"

void BindAnimation() { BindNatives(BindAnimatorNatives); }
