#pragma once
#include "ScriptApi/Math/Color32.h"

namespace UlmarEngine::UI {

/// The tints of a selectable's states.
struct ColorBlock {
    static void Describe(Description<ColorBlock>& type);
    static ColorBlock defaultColorBlock();

    Color normalColor, highlightedColor, pressedColor, disabledColor;
    float colorMultiplier = 0; ///< of all four channels
    float fadeDuration = 0;    ///< in unscaled seconds

    bool Equals(const ColorBlock& other) const;
};

} // namespace UlmarEngine::UI
