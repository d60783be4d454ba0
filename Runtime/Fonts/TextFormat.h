#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"

/// Format of a run of rich text.
struct TextFormat {
    int style = 0; // kFontStyleBold, kFontStyleItalic
    ColorRGBA32 color = {255, 255, 255, 255};
    int size = 0; // pixels per em; 0 for the font's own size
    int material = 0;
};

/// A tag in a rich text. Positions and lengths count UTF-16 code units.
struct TextFormatChange {
    enum Flags : uint16_t {
        kBold = 1 << 0,
        kItalic = 1 << 1,
        kHasColor = 1 << 2,
        kHasSize = 1 << 3,
        kHasMaterial = 1 << 4,
        kQuad = 1 << 5, // an image within the text
        kClosingTag = 1 << 15,
    };
    int position = 0;
    int tagLength = 0; // length of the tag itself, which is not shown
    ColorRGBA32 color = {};
    int size = 0;
    int material = 0;
    uint16_t flags = 0;
    float x = 0, y = 0, width = 1, height = 1; // a quad's rectangle in its texture, from 0 to 1
};

/// The formats of the open tags, the current one last. Never empty.
using TextFormatStack = TempVector<TextFormat>;

TextFormatStack MakeTextFormatStack(ColorRGBA32 color, int size, int style);
void ApplyTextFormatChange(TextFormatStack& stack, const TextFormatChange& change); // ignores an unmatched closing tag
