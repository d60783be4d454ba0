/*
 * Gives the toolkit's tests their common colours, tolerant comparisons and plain textures. Near
 * turns its value into a Vector4 through the ToVector4 overloads, so one template serves vectors
 * and rects alike, and a further type needs only another overload.
 */
#pragma once
#include "Tests/Support/Reports.h"
#include "Tests/Support/ToolkitWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;
using testing::ElementsAre;
using testing::HasSubstr;

// Pixels are packed with alpha in the top byte and red in the lowest.
constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF, kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000;

inline Vector4 ToVector4(const Vector2& v) { return v; }
inline Vector4 ToVector4(const Vector3& v) { return {v.x, v.y, v.z, 0}; }
inline Vector4 ToVector4(const Vector4& v) { return v; }
inline Vector4 ToVector4(const Rect& r) { return {r.x, r.y, r.width, r.height}; }

/// EXPECT_TRUE(Near(position, {10, 20})): components that are left out must be 0.
template <class T> testing::AssertionResult Near(const T& value, const Vector4& expected) {
    constexpr float kTolerance = 0.002f;
    const Vector4 actual = ToVector4(value);
    // Compares the distance over all components together, squared on both sides to avoid a root.
    if ((actual - expected).sqrMagnitude() < kTolerance * kTolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << actual.x << ", " << actual.y << ", " << actual.z << ", " << actual.w;
}

/// A rect's left, bottom, right and top, in its parent's space.
inline Vector4 EdgesOf(const Ref<UIRect>& rect) {
    const Corners corners = ToLocal(rect->worldCorners(), rect->transform()->parent());
    // Corner 0 is the bottom left and corner 2 the top right, which are the edges as long as the
    // rect isn't rotated against its parent.
    return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

inline Ref<Texture2D> MakeTexture(int width, int height, const Color& color = Color::white()) {
    const Ref<Texture2D> texture = New<Texture2D>(width, height, UlmarEngine::TextureFormat::RGBA32, false);
    texture->SetPixels(Array<Color>(size_t(width * height), color));
    // Must follow SetPixels, as it applies the pixels that were set.
    texture->Apply();
    return texture;
}
