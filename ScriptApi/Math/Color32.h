#pragma once
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine {

/// An RGBA colour with one byte per channel.
struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    static void Describe(Description<Color32>& type);

    operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    String ToString() const; ///< such as "#FF8000FF"
};

inline Color::operator Color32() const {
    auto byte = [](float c) { return Saturated<uint8_t>(c * 255); };
    return {byte(r), byte(g), byte(b), byte(a)};
}

} // namespace UlmarEngine
