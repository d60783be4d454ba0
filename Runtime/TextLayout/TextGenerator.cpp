#include "Runtime/TextLayout/TextGenerator.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/TextLayout/TextLayout.h"

namespace {
// In pixels. Makes a text fit its own measured size despite rounding.
constexpr float kExtentsSlack = 0.0001f;

float RoundToWholePixel(float value) { return std::floor(value + 0.5f); }

int ToPixelSize(int size, float scale) {
    return std::clamp(FloatToInt<int>(std::floor(scale * float(size))), 0, TextLayout::kMaxFontSize);
}

/// Binary search that tries the start size first. Returns the smallest size if none fits.
int FindBestFit(int startSize, int minSize, int maxSize, auto fits) {
    int low = minSize, high = maxSize;
    for (int size = startSize; low < high; size = low + (high - low + 1) / 2) {
        if (fits(size))
            low = size;
        else
            high = size - 1;
    }
    return low;
}

TextLayoutSettings MakeLayoutSettings(const TextGenerationSettings& settings, float scale, const Vector2f& extents) {
    return {.color = settings.color,
            .markupAlpha = settings.color.a, // a text that fades takes its coloured words along
            .fontSize = ToPixelSize(settings.fontSize, scale),
            .fontStyle = settings.fontStyle,
            .scaleFactor = scale,
            .lineSpacing = settings.lineSpacing,
            .lineAlignment = GetAnchorColumn(settings.anchor),
            .extents = {settings.horizontalOverflow == HorizontalWrapMode::Overflow ? 0 : extents.x,
                        settings.verticalOverflow == VerticalWrapMode::Overflow ? TextLayoutSettings::kUnlimitedHeight
                                                                                : extents.y},
            .richText = settings.richText,
            .generateOutOfBounds = settings.generateOutOfBounds};
}

/// Scales the layout to the largest size that fits, and returns that size. Each trial overwrites the result, and may
/// end with the font destroyed.
int ScaleToBestFit(TextLayoutSettings& layout, const TextGenerationSettings& settings, std::u16string_view text,
                   Font& font, LaidOutText& result) {
    const int minSize = std::max(ToPixelSize(settings.resizeTextMinSize, layout.scaleFactor), 1);
    const int maxSize = std::max(ToPixelSize(settings.resizeTextMaxSize, layout.scaleFactor), minSize);
    layout.fontSize = std::clamp(layout.fontSize, minSize, maxSize);
    const int size = FindBestFit(layout.fontSize, minSize, maxSize, [&](int triedSize) {
        layout.sizeScale = float(triedSize) / float(layout.fontSize);
        TextLayout trial(font, text, layout, result);
        return !font.IsDestroyed() && trial.Prepare() && trial.Layout();
    });
    layout.sizeScale = float(size) / float(layout.fontSize);
    return size;
}
} // namespace

bool TextGenerator::Populate(std::u16string_view text, Font* font, const TextGenerationSettings& settings) {
    if (!font) {
        result.Clear();
        rectExtents = {};
        return false;
    }
    const float scale = settings.scaleFactor > 0 ? settings.scaleFactor : 1;
    const Vector2f extents = settings.extents * scale + Vector2f{kExtentsSlack, kExtentsSlack};
    TextLayoutSettings wanted = MakeLayoutSettings(settings, scale, extents);
    fontSizeUsedForBestFit =
        settings.resizeTextForBestFit ? ScaleToBestFit(wanted, settings, text, *font, result) : wanted.fontSize;
    if (font->IsDestroyed()) return Populate(text, nullptr, settings);

    TextLayout layout(*font, text, wanted, result);
    layout.Prepare();
    layout.Layout();
    const Rectf bounds = layout.GetBounds();
    const bool growsWidth = settings.updateBounds && settings.horizontalOverflow == HorizontalWrapMode::Overflow;
    const bool growsHeight = settings.updateBounds && settings.verticalOverflow == VerticalWrapMode::Overflow;
    rectExtents = {growsWidth ? bounds.width : extents.x, growsHeight ? bounds.height : extents.y};
    PlaceByAnchor(settings, bounds.height, layout.GetLineHeight() > wanted.extents.y);
    return true;
}

/// Takes the laid out text, whose y points down, to its place in the rectangle. If a line is taller than that, its top
/// stays in view.
void TextGenerator::PlaceByAnchor(const TextGenerationSettings& settings, float height, bool isTooTall) {
    const float fromTop = isTooTall ? 0 : GetAnchorFactorY(settings.anchor);
    const Vector2f offset = {
        RoundToWholePixel(rectExtents.x * GetAnchorFactorX(settings.anchor)) - settings.pivot.x * rectExtents.x,
        RoundToWholePixel((rectExtents.y - height) * fromTop) - (1 - settings.pivot.y) * rectExtents.y};
    auto place = [&](auto& point) {
        point.x += offset.x;
        point.y = -(point.y + offset.y);
    };
    for (ColoredVertex& vertex : result.vertices) place(vertex.position);
    for (LaidOutText::Character& character : result.characters) place(character.cursorPos);
}
