#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Scripting/Natives.h"

void BindSettings() { BindNatives(BindSettingsNatives); }
