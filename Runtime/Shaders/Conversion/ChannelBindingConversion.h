#pragma once
#include "Runtime/ShadeWork/ParserChannelBindings.h"

namespace ShadeWork {
/// Leaves out channels whose names are unknown.
inline VertexChannelBindings ConvertChannelBindings(const ParserChannelBindings& parsed) {
    VertexChannelBindings bindings;
    for (int input = 0; input < kVertexInputCount; ++input)
        if (parsed.sources[input] != kShaderChannelNone) bindings.Bind(parsed.sources[input], input);
    return bindings;
}
} // namespace ShadeWork
