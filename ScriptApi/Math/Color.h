/*
 * Holds a colour as four floats and does its arithmetic channel by channel, alpha included.
 * Comparison and hashing go through the conversion to Vector4, so a colour follows the rules of
 * vectors: == allows a small tolerance, while Equals is the exact test that goes with GetHashCode.
 */
#pragma once
#include "ScriptApi/Math/Vector4.h"

namespace UlmarEngine {

struct Color32;

/// An RGBA colour. Channels nominally run from 0 to 1, but aren't clamped.
struct Color {
    float r = 0, g = 0, b = 0, a = 0;
    static void Describe(Description<Color>& type);

    Color() = default;
    Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    operator Vector4() const { return {r, g, b, a}; }
    // Color32 is still incomplete here, so the body follows in Color32.h, which code that uses
    // this conversion must include.
    inline operator Color32() const; ///< clamps each channel and truncates it to a byte

    static Color red() { return {1, 0, 0}; }
    static Color green() { return {0, 1, 0}; }
    static Color white() { return {1, 1, 1}; }
    static Color black() { return {0, 0, 0}; }
    static Color yellow() { return {1, 235 / 255.0f, 4 / 255.0f}; }
    static Color gray() { return {0.5f, 0.5f, 0.5f}; }
    static Color grey() { return gray(); }

    static Color Lerp(const Color& a, const Color& b, float t) { ///< t is clamped to 0..1
        t = Mathf::Clamp01(t);
        return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
    }
    friend Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    friend Color operator*(const Color& a, float b) { return {a.r * b, a.g * b, a.b * b, a.a * b}; }

    friend bool operator==(const Color& lhs, const Color& rhs) { return Vector4(lhs) == Vector4(rhs); }
    friend bool operator!=(const Color& lhs, const Color& rhs) { return Vector4(lhs) != Vector4(rhs); }
    // The constraint keeps out a Color32, which would otherwise convert silently and could compare
    // equal.
    bool Equals(const std::same_as<Color> auto& other) const { return Vector4(*this).Equals(Vector4(other)); }
    int32_t GetHashCode() const { return Vector4(*this).GetHashCode(); }
    String ToString() const;
};

} // namespace UlmarEngine
