#pragma once
#include "Runtime/Math/GammaCurve.h"
#include "Runtime/Settings/PlayerSettings.h"

/// An authored (sRGB) colour as shaders need it: decoded when the game lights in linear space, else unchanged.
inline ColorRGBAf GammaToActiveColorSpace(const ColorRGBAf& color) {
    return GetActiveColorSpace() == kLinearColorSpace ? GammaToLinearSpace(color) : color;
}
