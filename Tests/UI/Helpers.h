/*
 * Gives the UI tests shared shorthand for reaching sibling components, comparing positions, making
 * small textures and logging events. Components append to g_Heard, and a test takes the log in one
 * go.
 */
#pragma once
#include "Tests/Support/CanvasWorld.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

namespace UlmarEngine::UI {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
constexpr uint32_t kBlack = CanvasWorld::kBlack, kRed = CanvasWorld::kRed, kGreen = CanvasWorld::kGreen,
                   kWhite = CanvasWorld::kWhite;

// Compares x and y only, so a Vector3 loses its z. The tolerance absorbs float error.
MATCHER_P2(IsAt, x, y, "") { return (Vector2(arg) - Vector2{float(x), float(y)}).magnitude() < 0.002f; }

template <class T> Ref<T> AddTo(const Ref<Component>& sibling) { return sibling->gameObject()->AddComponent<T>(); }
inline Ref<RectTransform> RectOf(const Ref<Component>& sibling) { return sibling->GetComponent<RectTransform>(); }

/// Returns the rectangle in world space, which for an overlay canvas is in screen pixels.
inline Rect GetWorldRect(const Ref<Component>& element) {
    Array<Vector3> corners(4);
    RectOf(element)->GetWorldCorners(corners);
    // Rounding to hundredths lets tests compare whole rectangles with EXPECT_EQ.
    auto rounded = [](float value) { return Mathf::Round(value * 100) / 100; };
    const Vector3 size = corners[2] - corners[0];
    return {rounded(corners[0].x), rounded(corners[0].y), rounded(size.x), rounded(size.y)};
}

// Takes a plain function pointer, so a painting lambda can't capture anything. Without one the
// texture is white.
inline Ref<Texture2D> MakeTexture(int width, int height, Color (*paint)(int x, int y) = nullptr) {
    const auto texture = New<Texture2D>(width, height, TextureFormat::RGBA32, false);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) texture->SetPixel(x, y, paint ? paint(x, y) : Color::white());
    texture->SetFilterMode(FilterMode::Point);
    texture->SetWrapMode(TextureWrapMode::Clamp);
    texture->Apply();
    return texture;
}

/// Log of the events that test components received since the last call of TakeHeard.
inline std::vector<std::string> g_Heard;
// Leaves the log empty, so calling it before the tested step discards earlier events.
inline std::vector<std::string> TakeHeard() { return std::exchange(g_Heard, {}); }

} // namespace UlmarEngine::UI
