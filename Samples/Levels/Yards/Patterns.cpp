/*
 * Works out textures point by point from formulas. Paint shifts each point so that 0 is the middle
 * and stores what the chosen pattern returns. The patterns keep no state and share small helpers:
 * Fraction repeats a motif, and Cover turns a signed distance, negative inside a shape, into
 * opacity.
 */
#include "Samples/Levels/Yards/Patterns.h"
#include <numbers>

namespace Patterns {
static constexpr int kTextureSize = 256;
static constexpr float kTexel = 1.f / kTextureSize;

static Color Grey(float value, float alpha = 1) { return {value, value, value, alpha}; }
static float Fraction(float value) { return Mathf::Repeat(value, 1); }
// The 1000 keeps the sum positive for Paving's negative rows, where % would otherwise give a
// negative shade: slab 0 in row -2 gives 818 % 7 = 6, so 1.
static float Scatter(float x, float y) { return float(int(x * 37 + y * 91 + x * y * 13 + 1000) % 7) / 6; } // 0 to 1

/// The opacity at a signed distance from a shape's outline, with a soft edge inside it.
static float Cover(float distance) { return Mathf::Clamp01(-distance / kTexel); }

Color Crate(Vector2 point) {
    const float toFrame = 0.37f - Mathf::Max(std::abs(point.x), std::abs(point.y));
    // Negative on the frame or on the diagonal batten; small positive values become the shadow
    // beside them.
    const float toBatten = Mathf::Min(toFrame, std::abs(point.x - point.y) - 0.08f);
    if (toBatten < 0) return {0.93f, 0.72f, 0.44f};
    const bool isGap = toBatten < 0.025f || Fraction(point.y * 5.4f) < 0.1f;
    return Color(0.8f, 0.56f, 0.3f) * Grey(isGap ? 0.6f : 1);
}

Color Paving(Vector2 point) {
    const float row = Mathf::Floor(point.y * 4);
    // Odd rows shift by half a slab. Wrapping at 2 gives a slab cut by the texture's edge one
    // shade: in row 1, x = -0.5 and x = 0.5 both come to 1.5.
    const float along = Mathf::Repeat(point.x * 2 + row / 2, 2);
    const bool isJoint = Fraction(point.y * 4) < 0.07f || Fraction(along) < 0.035f;
    return Grey(isJoint ? 0.7f : 0.86f + 0.14f * Scatter(Mathf::Floor(along), row));
}

Color Facade(Vector2 point) {
    const float toWindow = Mathf::Max(std::abs(point.x) - 0.17f, std::abs(point.y) - 0.24f);
    if (toWindow > 0.04f) return Grey(0.8f);
    const bool isFrame = toWindow > 0 || std::abs(point.x) < 0.015f || std::abs(point.y) < 0.015f;
    return isFrame ? Grey(1) : Color(0.16f, 0.22f, 0.34f);
}

Color Ripples(Vector2 point) {
    // Whole multiples of a full turn make opposite edges match, so the water tiles without a seam.
    const Vector2 phase = point * (2 * std::numbers::pi_v<float>);
    const float wave =
        Mathf::Sin(3 * phase.y + 1.5f * Mathf::Sin(phase.x + phase.y)) * Mathf::Sin(2 * phase.x - phase.y);
    return Color::Lerp({0.08f, 0.42f, 0.55f}, {0.2f, 0.56f, 0.66f}, wave * wave * wave);
}

Color Sailcloth(Vector2 point) {
    // Three and a half pairs give seven stripes, cream at both edges.
    return Fraction((point.x + 0.5f) * 3.5f) < 0.5f ? Color(1, 0.96f, 0.86f) : Color(0.85f, 0.24f, 0.2f);
}

Color Square(Vector2) { return Grey(1); }
Color Disc(Vector2 point) { return Grey(1, Cover(point.magnitude() - 0.5f)); }
Color Peak(Vector2 point) { return Grey(1, Cover(std::abs(point.x) + point.y / 2 - 0.25f)); }
Color Haze(Vector2 point) { return Grey(1, Mathf::Pow(0.5f - point.y, 1.5f)); }

Color Wheel(Vector2 point) {
    const float radius = point.magnitude();
    const bool isSpoke = radius < 0.1f || Mathf::Min(std::abs(point.x), std::abs(point.y)) < 0.04f;
    return Grey(radius < 0.32f && (isSpoke || radius > 0.26f) ? 1 : 0.18f, Cover(radius - 0.5f));
}

Color Link(Vector2 point) {
    // Measures from a core line between -0.2 and 0.2; the ring round it reaches 0.2 + 0.21 + 0.08
    // = 0.49, just inside the texture.
    const Vector2 fromCore{Mathf::Max(std::abs(point.x) - 0.2f, 0.f), point.y};
    return Grey(1, Cover(std::abs(fromCore.magnitude() - 0.21f) - 0.08f));
}

Color Coil(Vector2 point) {
    const float zigzag = 1.6f * std::abs(Fraction(point.x * 5) - 0.5f) - 0.4f;
    return Grey(1, Cover((std::abs(point.y - zigzag) - 0.2f) / 4));
}

Color Lattice(Vector2 point) {
    const bool isBar = Fraction((point.x + 0.5f) * 5.8f) < 0.14f || Fraction((point.y + 0.5f) * 1.88f) < 0.12f;
    return isBar ? Color(0.5f, 0.3f, 0.25f) : Grey(1);
}

Ref<Texture2D> Paint(Pattern* pattern, Edges edges) {
    const auto texture = PaintTexture(kTextureSize, [&](float x, float y) { return pattern({x - 0.5f, y - 0.5f}); });
    SetFields(texture, {{"m_TextureSettings.m_WrapMode", edges}});
    return texture;
}
} // namespace Patterns
