/*
 * Decides whether two sets of settings ask for the same text layout, which lets
 * TextGenerator::Populate skip a repeated request. Equals joins its comparisons with &&, so it
 * stops at the first difference.
 */
#include "ScriptApi/Graphics/TextGenerationSettings.h"
#include "ScriptApi/Math/Color32.h"

namespace UlmarEngine {

bool TextGenerationSettings::CompareColors(const Color& left, const Color& right) {
    // Both colours become Color32 first, and its four bytes are compared as one number. Channels
    // that differ by less than an 8-bit step can therefore count as equal.
    return std::bit_cast<uint32_t>(Color32(left)) == std::bit_cast<uint32_t>(Color32(right));
}
bool TextGenerationSettings::CompareVector2(const Vector2& left, const Vector2& right) {
    return Mathf::Approximately(left.x, right.x) && Mathf::Approximately(left.y, right.y);
}
bool TextGenerationSettings::Equals(const TextGenerationSettings& other) const {
    return CompareColors(color, other.color) && fontSize == other.fontSize &&
           resizeTextMinSize == other.resizeTextMinSize && resizeTextMaxSize == other.resizeTextMaxSize &&
           fontStyle == other.fontStyle && richText == other.richText && textAnchor == other.textAnchor &&
           resizeTextForBestFit == other.resizeTextForBestFit && updateBounds == other.updateBounds &&
           horizontalOverflow == other.horizontalOverflow && verticalOverflow == other.verticalOverflow &&
           Mathf::Approximately(scaleFactor, other.scaleFactor) &&
           Mathf::Approximately(lineSpacing, other.lineSpacing) &&
           CompareVector2(generationExtents, other.generationExtents) && CompareVector2(pivot, other.pivot) &&
           font == other.font;
}

} // namespace UlmarEngine
