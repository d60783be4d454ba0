#pragma once
#include "ScriptApi/Graphics/Font.h"

namespace UlmarEngine {

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
enum class HorizontalWrapMode { Wrap, Overflow };
enum class VerticalWrapMode { Truncate, Overflow };

/// How a TextGenerator lays a text out.
struct TextGenerationSettings {
    Ref<Font> font;
    Color color;
    int32_t fontSize = 0; ///< 0 means the font's own size
    float lineSpacing = 0;
    bool richText = false;
    float scaleFactor = 0;
    FontStyle fontStyle = FontStyle::Normal;
    TextAnchor textAnchor = TextAnchor::UpperLeft;
    bool resizeTextForBestFit = false; ///< picks a size between resizeTextMinSize and resizeTextMaxSize
    int32_t resizeTextMinSize = 0;
    int32_t resizeTextMaxSize = 0;
    bool updateBounds = false;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    Vector2 generationExtents;
    Vector2 pivot;
    bool generateOutOfBounds = false;

    /// Whether a generator takes both for the same request. Colours are compared in 8 bits per channel, and floats with
    /// a tolerance; generateOutOfBounds isn't compared.
    bool Equals(const TextGenerationSettings& other) const;

private:
    static bool CompareColors(const Color& left, const Color& right);
    static bool CompareVector2(const Vector2& left, const Vector2& right);
};

} // namespace UlmarEngine
