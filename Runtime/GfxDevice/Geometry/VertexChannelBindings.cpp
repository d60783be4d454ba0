#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <algorithm>
#include <iterator>

static int GetDirectInput(int channel) {
    static constexpr uint8_t inputs[kShaderChannelCount] = {kVertexInputPosition,      kVertexInputNormal,
                                                            kVertexInputColor,         kVertexInputTexCoord0,
                                                            kVertexInputTexCoord0 + 1, kVertexInputTexCoord0 + 2};
    return inputs[channel];
}

VertexChannelBindings::VertexChannelBindings() { std::fill(std::begin(m_Sources), std::end(m_Sources), kUnbound); }

void VertexChannelBindings::Bind(ShaderChannel channel, int input) {
    if (input != kVertexInputNone) {
        m_Sources[input] = uint8_t(channel);
        m_TargetMask |= 1u << input;
    }
    m_SourceMask |= ChannelMask(channel);
    m_DirectMapping = m_DirectMapping && input == GetDirectInput(channel);
}

void VertexChannelBindings::Unbind(int input) {
    m_TargetMask &= ~(1u << input);
    m_Sources[input] = kUnbound;
    RecomputeDirectMapping();
}

void VertexChannelBindings::RecomputeDirectMapping() {
    m_DirectMapping = true;
    for (int input = 0; input < kVertexInputCount; ++input)
        if (m_Sources[input] != kUnbound && GetDirectInput(m_Sources[input]) != input) m_DirectMapping = false;
}
