#pragma once
#include "Platform/Metal/Emulation/Commands.h"
#include <vector>

namespace Mtl {
class Buffer;
class CommandBuffer;
struct TranslatedShader;

/// Writes commands into its buffer until EndEncoding. Afterwards it refuses them.
class CommandEncoder {
public:
    explicit CommandEncoder(CommandBuffer& buffer) : m_Buffer(buffer) {}
    CommandEncoder(const CommandEncoder&) = delete;

protected:
    bool CheckOpen() const;
    bool Refuse(const char* reason) const; // always returns false
    void Add(Command command);
    void Close();
    /// Keeps the object alive until the command buffer has completed, and returns it.
    template <class Object> Object* Retain(const std::shared_ptr<Object>& object) {
        if (CheckOpen()) GetRetained().push_back(object);
        return object.get();
    }

private:
    std::vector<std::shared_ptr<const void>>& GetRetained();
    CommandBuffer& m_Buffer;
};

/// One render pass. It starts with nothing set, and with the whole target as viewport and scissor rectangle. Clip space
/// has y up and depths from 0 to 1.
class RenderCommandEncoder : public CommandEncoder {
public:
    using CommandEncoder::CommandEncoder;

    /// The pipeline's formats have to match those of the pass.
    void SetRenderPipelineState(const std::shared_ptr<RenderPipelineState>& pipeline);
    void SetDepthStencilState(const std::shared_ptr<DepthStencilState>& state) { m_Draw.depthStencil = Retain(state); }
    void SetStencilReferenceValue(int reference) { m_Draw.stencilReference = reference; }
    void SetCullMode(CullMode mode) { m_Draw.cullMode = mode; }
    void SetFrontFacingWinding(Winding winding) { m_Draw.frontFacingWinding = winding; }
    void SetTriangleFillMode(TriangleFillMode mode) { m_Draw.fillMode = mode; }
    void SetDepthBias(float bias, float slopeScale);
    void SetViewport(const Region& viewport);
    void SetScissorRect(const Region& rect); // within the target

    void SetBuffer(Stage stage, const std::shared_ptr<Buffer>& buffer, size_t offset, int index);
    void SetTexture(Stage stage, const std::shared_ptr<Texture>& texture, int index);
    void SetSamplerState(Stage stage, const std::shared_ptr<SamplerState>& sampler, int index);

    void DrawPrimitives(PrimitiveType type, int vertexCount);
    /// Indices have 16 bits. The offset is in bytes.
    void DrawIndexedPrimitives(PrimitiveType type, int indexCount, const std::shared_ptr<Buffer>& indices,
                               size_t offset);
    void EndEncoding();

private:
    friend class CommandBuffer;
    bool Begin(const RenderPassDescriptor& pass);
    bool Cover(const RenderPassDescriptor::Attachment& attachment); // false after a refusal
    bool FitsPass(const RenderPipelineDescriptor& pipeline) const;
    bool HasArguments(const TranslatedShader& shader) const;
    void Draw(PrimitiveType type, int count, const uint16_t* indices);

    RenderPassDescriptor m_Pass;
    Region m_Target;
    int m_SampleCount = 1;
    DrawCommand m_Draw;
};

class BlitCommandEncoder : public CommandEncoder {
public:
    using CommandEncoder::CommandEncoder;

    /// Copies to the origin of the destination's first level. Both textures need one sample and the same pixel format.
    void CopyFromTexture(const std::shared_ptr<Texture>& source, int slice, int level, const Region& region,
                         const std::shared_ptr<Texture>& destination);
    void GenerateMipmaps(const std::shared_ptr<Texture>& texture);
    void EndEncoding() { Close(); }
};
} // namespace Mtl
