/*
 * Records which shader channel feeds which vertex input, and checks such pairs against the
 * fixed-function inputs; Merge goes through Bind, so that the masks are updated along with the
 * sources.
 */
#include "Runtime/ShadeWork/ParserChannelBindings.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"

namespace ShadeWork {
void ParserChannelBindings::Bind(ShaderChannel source, int input) {
    // A source bound to kVertexInputNone counts as used but feeds no input, so it has no slot to
    // be stored in.
    if (input != kVertexInputNone) {
        sources[input] = source;
        targetMask |= 1u << input;
    }
    sourceMask |= 1u << (source & 31);
}

void ParserChannelBindings::Merge(const ParserChannelBindings& other) {
    for (int input = 0; input < kVertexInputCount; ++input)
        if (other.sources[input] != kShaderChannelNone) Bind(other.sources[input], input);
}

static bool Fits(ShaderChannel source, int input) {
    if (input == kVertexInputNone || input >= kVertexInputAttribute0) return true;
    if (input == kVertexInputPosition) return source == kShaderChannelVertex;
    if (input == kVertexInputNormal) return source == kShaderChannelNormal;
    if (input == kVertexInputColor) return source == kShaderChannelColor;
    // Each input not handled above takes either of the first two texture coordinate sets, or the
    // tangent.
    return source == kShaderChannelTexCoord0 || source == kShaderChannelTexCoord1 || source == kShaderChannelTangent;
}

bool CheckChannelBinding(ShaderChannel source, int input, ShaderErrors& errors) {
    if (Fits(source, input)) return true;
    errors.AddError(FormatString("Invalid channel binding (%d to %d)", source, input), 0, false);
    return false;
}
} // namespace ShadeWork
