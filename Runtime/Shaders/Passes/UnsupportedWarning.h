#pragma once
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"

/// Tells the console what the device can't do for the shader that is loading. That is no error: the shader may have
/// another sub-shader or a fallback for such devices.
inline void WarnUnsupported(const std::string& what) {
    PrintToConsole("WARNING: Shader ");
    PrintToConsole("Unsupported: '%s' - %s\n", CurrentShaderName.c_str(), what.c_str());
}
