#pragma once
#include "ScriptApi/Graphics/Font.h"

namespace UlmarEngine {

/// Where a text lies in its rectangle.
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
/// Where a line that is too long goes on: in the next line, or beyond the rectangle.
enum class HorizontalWrapMode { Wrap, Overflow };
/// Whether lines below the rectangle are left out.
enum class VerticalWrapMode { Truncate, Overflow };

/// How a TextGenerator lays a text out in a rectangle. Sizes are in the caller's units.
struct TextGenerationSettings {
    Ref<Font> font;
    Color color;
    int32_t fontSize = 0;  ///< 0 means the font's own size
    float lineSpacing = 0; ///< at 1, lines lie as far apart as the font asks
    bool richText = false; ///< whether markup such as "<b>" is understood
    float scaleFactor = 0; ///< pixels per unit; 0 counts as 1
    FontStyle fontStyle = FontStyle::Normal;
    TextAnchor textAnchor = TextAnchor::UpperLeft;
    bool resizeTextForBestFit = false; ///< picks a size between resizeTextMinSize and resizeTextMaxSize
    int32_t resizeTextMinSize = 0;
    int32_t resizeTextMaxSize = 0;
    bool updateBounds = false; ///< where the text may overflow, rectExtents() takes its size
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    Vector2 generationExtents; ///< the rectangle's size
    Vector2 pivot;             ///< the point that results are measured from, (0, 0) to (1, 1) across the rectangle
    bool generateOutOfBounds = false; ///< lines below the rectangle are laid out, too

    /// Whether a generator takes both for the same request. Colours are compared in 8 bits per channel, and floats with
    /// a tolerance; generateOutOfBounds isn't compared.
    bool Equals(const TextGenerationSettings& other) const;

private:
    static bool CompareColors(const Color& left, const Color& right);
    static bool CompareVector2(const Vector2& left, const Vector2& right);
};

} // namespace UlmarEngine
