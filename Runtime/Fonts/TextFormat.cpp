#include "Runtime/Fonts/TextFormat.h"
#include "Runtime/Fonts/CharacterInfo.h"
#include <cassert>

TextFormatStack MakeTextFormatStack(ColorRGBA32 color, int size, int style) { return {{style, color, size, 0}}; }

void ApplyTextFormatChange(TextFormatStack& stack, const TextFormatChange& change) {
    assert(!stack.empty());
    if (change.flags & TextFormatChange::kClosingTag) {
        if (stack.size() > 1) stack.pop_back();
        return;
    }
    TextFormat format = stack.back();
    if (change.flags & TextFormatChange::kBold) format.style |= kFontStyleBold;
    if (change.flags & TextFormatChange::kItalic) format.style |= kFontStyleItalic;
    if (change.flags & TextFormatChange::kHasColor) format.color = change.color;
    if (change.flags & TextFormatChange::kHasSize) format.size = change.size;
    if (change.flags & TextFormatChange::kHasMaterial) format.material = change.material;
    stack.push_back(format);
}
