#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// One character of a bitmap font. Lengths are pixels of the font's image, y counts down from its top.
struct BMGlyph {
    static void Describe(Description<BMGlyph>& type);

    int GetKerning(int previousChar) const;
    void SetKerning(int previousChar, int amount);
    /// Clips the glyph to a part of the image. What is left is drawn in its old place.
    void Trim(int xMin, int yMin, int xMax, int yMax);

    int index = 0; ///< the character's code
    int x = 0, y = 0, width = 0, height = 0;
    int offsetX = 0, offsetY = 0; ///< the top left corner, relative to the pen
    int advance = 0;
    int channel = 0;   ///< the texture channel in a packed font: 1 blue, 2 green, 4 red, 8 alpha; 0 and 15 mean all
    List<int> kerning; ///< pairs: the previous character, and what is added to the advance after it
};

} // namespace UlmarEngine::Brix
