#pragma once
#include "Platform/Metal/Buffer.h"
#include "Runtime/GfxDevice/Programs/GpuProgramValues.h"
#include "Runtime/GfxDevice/metal/FrameIndicesMTL.h"
#include <span>

namespace Mtl {
class RenderCommandEncoder;
}

/// The uniforms of every draw of a frame, one block after the other. A block holds the structures of both stages, and
/// starts as a copy of the block before it: only what changes is written.
class MetalUniformRing {
public:
    static constexpr size_t kBufferBytes = 0x80000;

    explicit MetalUniformRing(const FrameIndicesMTL& frames);
    void StartFrame();

    // Lay out the block for other programs, in this order.
    void BeginLayout();
    void AddStage(ShaderStage stage, size_t bytes);
    void EndLayout();

    std::span<uint8_t> GetStageValues(ShaderStage stage); // uniforms of the next draw
    void BindStage(Mtl::RenderCommandEncoder& encoder, ShaderStage stage);
    void CommitDraw();

private:
    void AdvanceBuffer();

    struct Slot {
        std::shared_ptr<Mtl::Buffer> buffer;
        int frameIndex = 0; // the last frame that drew from it
    };
    struct StageRange {
        size_t offset = 0, size = 0; // bytes within the block
    };
    const FrameIndicesMTL& m_Frames;
    Slot m_Slots[4];
    size_t m_Current = 0;
    size_t m_BlockBase = 0, m_BlockSize = 0;
    StageRange m_Stages[kShaderStageCount];
};

/// Converts floats to a uniform's type and writes them at the offset. Writes nothing unless all of them fit.
void WriteUniformValue(std::span<uint8_t> structure, int offset, ShaderParamType type, std::span<const float> values);
