#include "Runtime/Bindings/Device/BindDevice.h"
#include "Runtime/Scripting/Natives.h"

void BindDevice() {
    BindNatives(BindTouchNatives);
    BindNatives(BindKeyboardNatives);
}
