#pragma once
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"

/// Tells the console what the device can't do for the shader that is loading. That is no error: the shader may have
/// another sub-shader or a fallback for such devices. The format's first %s is the shader's name.
template <class... Texts> void WarnUnsupported(const char* format, Texts... texts) {
    PrintToConsole("WARNING: Shader ");
    PrintToConsole(format, CurrentShaderName.c_str(), texts...);
}
