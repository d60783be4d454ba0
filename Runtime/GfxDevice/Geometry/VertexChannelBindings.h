#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"

/// What a program's attributes bind to.
enum VertexInput : int {
    kVertexInputNone,
    kVertexInputPosition,
    kVertexInputColor,
    kVertexInputNormal,
    kVertexInputTexCoords, // all of them
    kVertexInputTexCoord0,
    kVertexInputTexCoord7 = kVertexInputTexCoord0 + 7,
    kVertexInputAttribute0, // of no fixed meaning
    kVertexInputCount = kVertexInputAttribute0 + 16,
};

/// Which channel of the mesh feeds which input of the program.
class VertexChannelBindings {
public:
    VertexChannelBindings();

    void Bind(ShaderChannel channel, int input); // to kVertexInputNone: the channel is wanted, but feeds no input
    void Unbind(int input);
    void RecomputeDirectMapping();

    uint32_t GetTargetMask() const { return m_TargetMask; } // inputs that are fed, a bit each
    uint32_t GetSourceMask() const { return m_SourceMask; } // channels that the mesh has to bring
    ShaderChannel GetSource(int input) const {
        return m_Sources[input] == kUnbound ? kShaderChannelNone : ShaderChannel(m_Sources[input]);
    }
    /// Each channel feeds its own input and no other: vertex buffers know that case by heart.
    bool IsDirectMapping() const { return m_DirectMapping; }

    bool operator==(const VertexChannelBindings&) const = default;

private:
    static constexpr uint8_t kUnbound = 255;
    uint32_t m_TargetMask = 0, m_SourceMask = 0;
    uint8_t m_Sources[kVertexInputCount];
    bool m_DirectMapping = true;
};
