#include "Runtime/GfxDevice/metal/Programs/MetalUniformRing.h"
#include "Platform/Metal/Encoders.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/metal/Geometry/ScratchRingMTL.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"
#include "Runtime/Images/HalfFloat.h"
#include "Runtime/Math/FloatToInt.h"
#include <cassert>

MetalUniformRing::MetalUniformRing(const FrameIndicesMTL& frames) : m_Frames(frames) { AdvanceBuffer(); }

void MetalUniformRing::StartFrame() {
    AdvanceBuffer();
    BeginLayout();
}

void MetalUniformRing::AdvanceBuffer() {
    m_Current = (m_Current + 1) % std::size(m_Slots);
    Slot& slot = m_Slots[m_Current];
    if (!slot.buffer || m_Frames.IsInFlight(slot.frameIndex)) {
        slot = {Mtl::Buffer::Create(nullptr, kBufferBytes)};
        slot.buffer->label = FormatString("ConstBuffer_%i", m_Frames.current);
    }
    m_BlockBase = 0;
}

/// No draw has read the block at the base, so the new one takes its place.
void MetalUniformRing::BeginLayout() {
    m_BlockSize = 0;
    std::ranges::fill(m_Stages, StageRange());
}

void MetalUniformRing::AddStage(ShaderStage stage, size_t bytes) {
    m_Stages[stage] = {m_BlockSize, bytes};
    m_BlockSize += bytes;
}

void MetalUniformRing::EndLayout() {
    m_BlockSize = AlignForMetal(m_BlockSize);
    assert(m_BlockSize <= kBufferBytes);
    if (m_BlockBase + m_BlockSize > kBufferBytes) AdvanceBuffer();
}

std::span<uint8_t> MetalUniformRing::GetStageValues(ShaderStage stage) {
    return {m_Slots[m_Current].buffer->GetContents() + m_BlockBase + m_Stages[stage].offset, m_Stages[stage].size};
}

void MetalUniformRing::BindStage(Mtl::RenderCommandEncoder& encoder, ShaderStage stage) {
    encoder.SetBuffer(stage == kShaderStageVertex ? Mtl::Stage::Vertex : Mtl::Stage::Fragment,
                      m_Slots[m_Current].buffer, m_BlockBase + m_Stages[stage].offset, kUniformBufferMTL);
}

void MetalUniformRing::CommitDraw() {
    if (!m_BlockSize) return;
    m_Slots[m_Current].frameIndex = m_Frames.current;
    const uint8_t* drawn = m_Slots[m_Current].buffer->GetContents() + m_BlockBase;
    m_BlockBase += m_BlockSize;
    if (m_BlockBase + m_BlockSize > kBufferBytes) AdvanceBuffer();
    memcpy(m_Slots[m_Current].buffer->GetContents() + m_BlockBase, drawn, m_BlockSize);
}

template <class Convert>
static void WriteConverted(std::span<uint8_t> structure, int offset, std::span<const float> values, Convert convert) {
    using Scalar = decltype(convert(0.f));
    if (offset < 0 || size_t(offset) + values.size() * sizeof(Scalar) > structure.size()) return;
    for (size_t i = 0; i < values.size(); ++i) {
        const Scalar scalar = convert(values[i]);
        memcpy(structure.data() + offset + i * sizeof scalar, &scalar, sizeof scalar);
    }
}

void WriteUniformValue(std::span<uint8_t> structure, int offset, ShaderParamType type, std::span<const float> values) {
    auto write = [&](auto convert) { WriteConverted(structure, offset, values, convert); };
    switch (type) {
    case kShaderParamFloat: return write([](float value) { return value; });
    case kShaderParamInt: return write([](float value) { return FloatToInt<int32_t>(value); });
    case kShaderParamBool: return write([](float value) { return uint8_t(value != 0); });
    case kShaderParamHalf: return write([](float value) { return FloatToHalf(value); });
    case kShaderParamShort: return write([](float value) { return FloatToInt<int16_t>(value); });
    }
}
