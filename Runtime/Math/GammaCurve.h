#pragma once
#include "Runtime/Math/Color.h"

/// The sRGB decoding curve. Above 1 it continues as a plain power.
inline float GammaToLinearSpace(float value) {
    if (value <= 0.04045f) return value / 12.92f;
    return std::pow(value < 1 ? (value + 0.055f) / 1.055f : value, 2.4f);
}

/// The sRGB encoding curve. Above 1 it continues as a plain power.
inline float LinearToGammaSpace(float value) {
    if (value <= 0) return 0;
    if (value <= 0.0031308f) return value * 12.92f;
    const float power = std::pow(value, 0.41666f); // not quite 1 / 2.4: scripts see the difference
    return value <= 1 ? power * 1.055f - 0.055f : power;
}

/// Alpha is coverage, not light: it is never converted.
inline ColorRGBAf GammaToLinearSpace(const ColorRGBAf& color) {
    return {GammaToLinearSpace(color.r), GammaToLinearSpace(color.g), GammaToLinearSpace(color.b), color.a};
}
inline ColorRGBAf LinearToGammaSpace(const ColorRGBAf& color) {
    return {LinearToGammaSpace(color.r), LinearToGammaSpace(color.g), LinearToGammaSpace(color.b), color.a};
}
