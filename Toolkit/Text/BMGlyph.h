#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// One character of a bitmap font. Lengths are pixels of the font's image, y counts down from its top.
struct BMGlyph {
    static void Describe(Description<BMGlyph>& type);

    int GetKerning(int previousChar) const;
    void SetKerning(int previousChar, int amount);
    void Trim(int xMin, int yMin, int xMax, int yMax); ///< what is left of it is drawn where it was

    int index = 0; ///< the character's code
    int x = 0, y = 0, width = 0, height = 0;
    int offsetX = 0, offsetY = 0; ///< from the pen to the top left corner
    int advance = 0;
    int channel = 0;   ///< of a packed font: 1 blue, 2 green, 4 red, 8 alpha; 0 and 15 mean all
    List<int> kerning; ///< pairs: the previous character, and what is added to the advance after it
};

} // namespace UlmarEngine::Brix
