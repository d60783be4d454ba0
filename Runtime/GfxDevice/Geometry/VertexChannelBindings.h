#pragma once
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"

/// The inputs of a vertex program.
enum VertexInput : int {
    kVertexInputNone,
    kVertexInputPosition,
    kVertexInputColor,
    kVertexInputNormal,
    kVertexInputTexCoords, // the texture coordinates of all units
    kVertexInputTexCoord0,
    kVertexInputTexCoord7 = kVertexInputTexCoord0 + 7,
    kVertexInputAttribute0, // the first of 16 generic attributes
    kVertexInputCount = kVertexInputAttribute0 + 16,
};

/// Maps the vertex channels of a mesh to the inputs of a program.
class VertexChannelBindings {
public:
    VertexChannelBindings();

    void Bind(ShaderChannel channel, int input); // kVertexInputNone requires the channel without using it as an input
    void Unbind(int input);
    void RecomputeDirectMapping();

    uint32_t GetTargetMask() const { return m_TargetMask; } // bit i: input i is bound
    uint32_t GetSourceMask() const { return m_SourceMask; } // bit i: the mesh must have channel i
    ShaderChannel GetSource(int input) const {
        return m_Sources[input] == kUnbound ? kShaderChannelNone : ShaderChannel(m_Sources[input]);
    }
    /// Whether every bound channel goes to the input of the same kind, such as normals to kVertexInputNormal.
    bool IsDirectMapping() const { return m_DirectMapping; }

    bool operator==(const VertexChannelBindings&) const = default;

private:
    static constexpr uint8_t kUnbound = 255;
    uint32_t m_TargetMask = 0, m_SourceMask = 0;
    uint8_t m_Sources[kVertexInputCount];
    bool m_DirectMapping = true;
};
