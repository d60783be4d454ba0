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
} // namespace

bool TextGenerator::Populate(std::u16string_view text, Font* font, const TextGenerationSettings& settings) {
    if (!font) {
        result.Clear();
        rectExtents = {};
        return false;
    }
    const float scale = settings.scaleFactor > 0 ? settings.scaleFactor : 1;
    const Vector2f extents = settings.extents * scale + Vector2f{kExtentsSlack, kExtentsSlack};
    const bool overflowsWidth = settings.horizontalOverflow == HorizontalWrapMode::Overflow;
    const bool overflowsHeight = settings.verticalOverflow == VerticalWrapMode::Overflow;

    TextLayoutSettings wanted = {
        .color = settings.color,
        .markupAlpha = settings.color.a, // a text that fades takes its coloured words along
        .fontSize = ToPixelSize(settings.fontSize, scale),
        .fontStyle = settings.fontStyle,
        .scaleFactor = scale,
        .lineSpacing = settings.lineSpacing,
        .lineAlignment = GetAnchorColumn(settings.anchor),
        .extents = {overflowsWidth ? 0 : extents.x, overflowsHeight ? TextLayoutSettings::kUnlimitedHeight : extents.y},
        .richText = settings.richText,
        .generateOutOfBounds = settings.generateOutOfBounds};

    fontSizeUsedForBestFit = wanted.fontSize;
    if (settings.resizeTextForBestFit) {
        const int minSize = std::max(ToPixelSize(settings.resizeTextMinSize, scale), 1);
        const int maxSize = std::max(ToPixelSize(settings.resizeTextMaxSize, scale), minSize);
        wanted.fontSize = std::clamp(wanted.fontSize, minSize, maxSize);
        fontSizeUsedForBestFit = FindBestFit(wanted.fontSize, minSize, maxSize, [&](int size) {
            wanted.sizeScale = float(size) / float(wanted.fontSize);
            TextLayout trial(*font, text, wanted, result);
            return !font->IsDestroyed() && trial.Prepare() && trial.Layout();
        });
        wanted.sizeScale = float(fontSizeUsedForBestFit) / float(wanted.fontSize);
    }
    if (font->IsDestroyed()) return Populate(text, nullptr, settings);

    TextLayout layout(*font, text, wanted, result);
    layout.Prepare();
    layout.Layout();
    const Rectf bounds = layout.GetBounds();
    rectExtents = {overflowsWidth && settings.updateBounds ? bounds.width : extents.x,
                   overflowsHeight && settings.updateBounds ? bounds.height : extents.y};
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
