/*
 * Looks up and edits a glyph's kerning, which lies as pairs in one flat list, and clips the
 * glyph's rectangle to a part of the image. Both axes go through the same helper, which moves the
 * drawing offset along with the start.
 */
#include "Toolkit/Text/BMGlyph.h"
#include <algorithm>

namespace UlmarEngine::Brix {

void BMGlyph::Describe(Description<BMGlyph>& type) {
    type.Struct("BMGlyph", Serializable());
    type.Field("index", &BMGlyph::index);
    type.Field("x", &BMGlyph::x);
    type.Field("y", &BMGlyph::y);
    type.Field("width", &BMGlyph::width);
    type.Field("height", &BMGlyph::height);
    type.Field("offsetX", &BMGlyph::offsetX);
    type.Field("offsetY", &BMGlyph::offsetY);
    type.Field("advance", &BMGlyph::advance);
    type.Field("channel", &BMGlyph::channel);
    type.Field("kerning", &BMGlyph::kerning);
}

int BMGlyph::GetKerning(int previousChar) const {
    if (previousChar == 0) return 0;
    // Testing i + 1 keeps a list of odd length from being read past its end.
    for (int i = 0; i + 1 < kerning.Count(); i += 2)
        if (kerning[i] == previousChar) return kerning[i + 1];
    return 0;
}

void BMGlyph::SetKerning(int previousChar, int amount) {
    if (kerning.Count() % 2 != 0) kerning.pop_back(); // half a pair would shift all that follow
    for (int i = 0; i < kerning.Count(); i += 2) {
        if (kerning[i] != previousChar) continue;
        kerning[i + 1] = amount;
        return;
    }
    kerning.Add(previousChar);
    kerning.Add(amount);
}

/// Clips one axis. Stored numbers may be anything, so the sums are 64 bits wide.
static void TrimSpan(int& start, int& length, int& offset, int min, int max) {
    // With start 10, length 20, offset 2 and the range 15 to 25, the end becomes 25, the offset 7,
    // the start 15 and the length 10.
    const int64_t end = std::min(int64_t(start) + length, int64_t(max));
    if (start < min) {
        offset = int(int64_t(offset) + min - start);
        start = min;
    }
    // A span wholly outside the range would come out negative, and gets length 0.
    length = int(std::max(end - start, int64_t(0)));
}

void BMGlyph::Trim(int xMin, int yMin, int xMax, int yMax) {
    TrimSpan(x, width, offsetX, xMin, xMax);
    TrimSpan(y, height, offsetY, yMin, yMax);
}

} // namespace UlmarEngine::Brix
