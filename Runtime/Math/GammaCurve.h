#pragma once
#include "Runtime/Math/Color.h"

/// The sRGB decoding curve. Values above 1 go on as a plain power.
inline float GammaToLinearSpace(float value) {
    if (value <= 0.04045f) return value / 12.92f;
    return std::pow(value < 1 ? (value + 0.055f) / 1.055f : value, 2.4f);
}

/// Alpha is coverage, not light: it is never converted.
inline ColorRGBAf GammaToLinearSpace(const ColorRGBAf& color) {
    return {GammaToLinearSpace(color.r), GammaToLinearSpace(color.g), GammaToLinearSpace(color.b), color.a};
}
