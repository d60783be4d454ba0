#pragma once
#include "Runtime/TextLayout/LaidOutText.h"
#include "Runtime/TextLayout/TextAnchor.h"
#include <string_view>

class Font;

enum class HorizontalWrapMode : int32_t { Wrap, Overflow };
enum class VerticalWrapMode : int32_t { Truncate, Overflow };

/// Sizes and extents are in the caller's units; scaleFactor converts them to pixels.
struct TextGenerationSettings {
    ColorRGBA32 color = {255, 255, 255, 255};
    int fontSize = 0; // 0 for the font's own size
    float lineSpacing = 1;
    float scaleFactor = 1;
    int fontStyle = 0;
    bool richText = false;
    bool resizeTextForBestFit = false; // uses the largest size within the next two at which the whole text fits
    int resizeTextMinSize = 0, resizeTextMaxSize = 0;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    bool updateBounds = false; // in directions that may overflow, rectExtents takes the text's size
    TextAnchor anchor = TextAnchor::UpperLeft;
    Vector2f extents = {}, pivot = {};
    bool generateOutOfBounds = false;
};

/// Lays a text out in a rectangle, for canvases. The result is in pixels from the rectangle's pivot, with y upwards,
/// and stays until the next text.
class TextGenerator : public Labeled<MemLabel::Font> {
public:
    /// Returns false and empties the result if there is no font. Scripts may run: see Font::RequestCharactersInTexture.
    bool Populate(std::u16string_view text, Font* font, const TextGenerationSettings& settings);

    LaidOutText result;
    Vector2f rectExtents;
    int fontSizeUsedForBestFit = 0; // pixels per em

private:
    void PlaceByAnchor(const TextGenerationSettings& settings, float height, bool isTooTall);
};
