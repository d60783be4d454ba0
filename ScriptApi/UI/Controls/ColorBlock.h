#pragma once
#include "ScriptApi/Math/Color32.h"

namespace UlmarEngine::UI {

/// Tints of a selectable's states.
struct ColorBlock {
    static void Describe(Description<ColorBlock>& type);
    static ColorBlock defaultColorBlock();

    Color normalColor, highlightedColor, pressedColor, disabledColor;
    float colorMultiplier = 0; ///< multiplies all channels of the tints, alpha included
    float fadeDuration = 0;    ///< in unscaled seconds

    bool Equals(const ColorBlock& other) const;
};

} // namespace UlmarEngine::UI
