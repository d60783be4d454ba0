#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <array>

class ShaderErrors;

namespace ShadeWork {
/// The Bind statements of a BindChannels block or of a sub-program. Unlike VertexChannelBindings it can hold a channel
/// whose name is unknown: its source is kShaderChannelNone, and it sets bit 31 of the source mask.
struct ParserChannelBindings {
    std::array<ShaderChannel, kVertexInputCount> sources; // by VertexInput; kShaderChannelNone when unbound
    uint32_t targetMask = 0;                              // a bit for each input that is bound
    uint32_t sourceMask = 0;                              // a bit for each channel that is used

    ParserChannelBindings() { sources.fill(kShaderChannelNone); }

    void Bind(ShaderChannel source, int input);
    /// The other's bindings win, input by input.
    void Merge(const ParserChannelBindings& other);
};

/// Fixed-function inputs take only the channel of their own kind. Adds an error when this one does not fit.
bool CheckChannelBinding(ShaderChannel source, int input, ShaderErrors& errors);
} // namespace ShadeWork
