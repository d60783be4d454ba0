#pragma once
#include "Runtime/Math/GammaCurve.h"
#include "Runtime/Settings/PlayerSettings.h"

/// Converts an authored (sRGB) colour for shaders: decoded if the game lights in linear space, else unchanged.
inline ColorRGBAf GammaToActiveColorSpace(const ColorRGBAf& color) {
    return GetActiveColorSpace() == kLinearColorSpace ? GammaToLinearSpace(color) : color;
}
/// Converts one component of an authored colour, from 0 (red) to 3 (alpha).
inline float GammaComponentToActiveColorSpace(int component, float value) {
    constexpr int kAlpha = 3;
    return component != kAlpha && GetActiveColorSpace() == kLinearColorSpace ? GammaToLinearSpace(value) : value;
}

inline ColorRGBAf ActiveToGammaColorSpace(const ColorRGBAf& color) {
    return GetActiveColorSpace() == kLinearColorSpace ? LinearToGammaSpace(color) : color;
}
