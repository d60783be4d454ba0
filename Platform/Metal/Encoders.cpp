/*
 * Checks the calls on render and blit encoders and records them as commands in the command buffer,
 * without calling OpenGL itself. Begin derives the target area and sample count from the
 * attachments, and later checks compare against them. The setters collect state in m_Draw, and
 * Draw adds a copy of it, so later changes leave recorded draws alone. Commands hold raw pointers,
 * which is why bound objects go through Retain. A refused call reports its reason and adds no
 * command.
 */
#include "Platform/Metal/Buffer.h"
#include "Platform/Metal/CommandBuffer.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Emulation/Formats.h"
#include "Platform/Metal/Library.h"
#include "Platform/Metal/States.h"
#include "Platform/Metal/Texture.h"
#include <climits>

namespace Mtl {
using Attachment = RenderPassDescriptor::Attachment;

// Has to give false, because the checks below return its result as their own.
bool CommandEncoder::Refuse(const char* reason) const { return m_Buffer.m_Queue.GetDevice().Refuse(reason); }
// Reports a closed encoder as a side effect, so it is called once per operation and before the
// other checks.
bool CommandEncoder::CheckOpen() const { return m_Buffer.m_OpenEncoder == this || Refuse("the encoder has ended"); }
void CommandEncoder::Add(Command command) { m_Buffer.m_Commands.push_back(std::move(command)); }
std::vector<std::shared_ptr<const void>>& CommandEncoder::GetRetained() { return m_Buffer.m_Retained; }

void CommandEncoder::Close() {
    if (CheckOpen()) m_Buffer.m_OpenEncoder = nullptr;
}

// A pass

static PixelFormat GetFormat(const Attachment& attachment) {
    // An empty slot counts as Invalid, which lets FitsPass compare used and unused slots alike.
    return attachment.texture ? attachment.texture->GetPixelFormat() : PixelFormat::Invalid;
}
static bool IsRenderable(const Texture& texture) { return texture.GetFormatInfo().Is(PixelFormatInfo::kRenderable); }
static int GetSampleCount(const Texture& texture) { return texture.GetDescriptor().sampleCount; }

static bool CanResolve(const Attachment& color) {
    // The source is dereferenced untested: callers make sure that the attachment has a texture.
    const Texture &source = *color.texture, *destination = color.resolveTexture.get();
    return destination && GetSampleCount(source) > 1 && GetSampleCount(*destination) == 1 &&
           source.GetPixelFormat() == destination->GetPixelFormat() && source.GetWidth() == destination->GetWidth() &&
           source.GetHeight() == destination->GetHeight();
}

// Gives the first fault as a message for Refuse, or null if there is none.
static const char* FindFormatFault(const RenderPassDescriptor& pass) {
    for (const Attachment& color : pass.colorAttachments) {
        if (!color.texture) continue;
        if (!IsRenderable(*color.texture)) return "a colour attachment can't be drawn into";
        if (color.storeAction == StoreAction::MultisampleResolve && !CanResolve(color))
            return "a resolve texture is missing, or doesn't match its attachment";
    }
    if (pass.depthAttachment.texture && GetFormat(pass.depthAttachment) != PixelFormat::Depth32Float)
        return "the depth attachment holds no depths";
    if (pass.stencilAttachment.texture && GetFormat(pass.stencilAttachment) != PixelFormat::Stencil8)
        return "the stencil attachment holds no stencil values";
    // Stencil8 has no internal format of its own, so without a depth texture there would be no
    // image to hold the values.
    if (pass.stencilAttachment.texture && !pass.depthAttachment.texture) return "stencil needs a depth attachment";
    return nullptr;
}

/// The target is the area that all attachments cover.
bool RenderCommandEncoder::Cover(const Attachment& attachment) {
    const Texture* texture = attachment.texture.get();
    // A missing attachment is no fault and doesn't limit the target.
    if (!texture) return true;
    // The empty region leaves just the level and slice to be tested.
    if (!texture->Contains({}, attachment.level, attachment.slice))
        return Refuse("an attachment names a level or slice that its texture lacks");
    // 0 means that no texture has been seen yet; the first one sets the count for the rest.
    if (m_SampleCount && m_SampleCount != GetSampleCount(*texture))
        return Refuse("the attachments differ in their sample counts");
    m_SampleCount = GetSampleCount(*texture);
    // Attachments 1024 and 512 wide give a target 512 wide.
    m_Target.width = std::min(m_Target.width, texture->GetWidth(attachment.level));
    m_Target.height = std::min(m_Target.height, texture->GetHeight(attachment.level));
    return true;
}

bool RenderCommandEncoder::Begin(const RenderPassDescriptor& pass) {
    if (const char* fault = FindFormatFault(pass)) return Refuse(fault);
    // The largest size is neutral for the minimum in Cover, so the first attachment sets the real
    // one.
    m_Target = {0, 0, INT_MAX, INT_MAX};
    m_SampleCount = 0;
    for (const Attachment& color : pass.colorAttachments)
        if (!Cover(color)) return false;
    if (!Cover(pass.depthAttachment) || !Cover(pass.stencilAttachment)) return false;
    // Still 0 after all calls of Cover, so no slot had a texture and the target is still INT_MAX
    // wide.
    if (!m_SampleCount) return Refuse("a render pass has no attachment");
    m_Pass = pass;
    // No state carries over from an earlier pass. Without further calls, the viewport and scissor
    // cover the whole target.
    m_Draw = {};
    m_Draw.viewport = m_Draw.scissor = m_Target;
    Add(BeginPassCommand{pass});
    return true;
}

void RenderCommandEncoder::EndEncoding() {
    // These copies are added after the pass's draws, so they resolve the finished image. Their
    // pointers need no Retain, because the BeginPassCommand in the same buffer owns the pass and
    // its textures.
    for (const Attachment& color : m_Pass.colorAttachments)
        if (const Texture* texture = color.texture.get();
            texture && color.storeAction == StoreAction::MultisampleResolve)
            Add(CopyCommand{texture, color.resolveTexture.get(), {0, 0, texture->GetWidth(), texture->GetHeight()}});
    // Cleared before closing, so a second call finds nothing to resolve and is merely refused by
    // Close.
    m_Pass = {};
    Close();
}

// State

bool RenderCommandEncoder::FitsPass(const RenderPipelineDescriptor& pipeline) const {
    // Every slot has to agree, also the empty ones: a pipeline with a format where the pass has no
    // texture doesn't fit.
    for (int i = 0; i < kMaxColorAttachments; ++i)
        if (pipeline.colorAttachments[i].pixelFormat != GetFormat(m_Pass.colorAttachments[i])) return false;
    return pipeline.depthAttachmentPixelFormat == GetFormat(m_Pass.depthAttachment) &&
           pipeline.stencilAttachmentPixelFormat == GetFormat(m_Pass.stencilAttachment) &&
           pipeline.sampleCount == m_SampleCount;
}

void RenderCommandEncoder::SetRenderPipelineState(const std::shared_ptr<RenderPipelineState>& pipeline) {
    const bool fits = pipeline && FitsPass(pipeline->descriptor);
    // A pipeline that doesn't fit also unbinds the previous one, so later draws are refused
    // instead of using the wrong pipeline.
    m_Draw.pipeline = fits ? Retain(pipeline) : nullptr;
    // After EndEncoding the pass is empty and a mismatch would be misleading, so CheckOpen gets to
    // name the real reason first.
    if (!fits && CheckOpen()) Refuse("the pipeline's formats or sample count don't match the render pass");
}

void RenderCommandEncoder::SetDepthBias(float bias, float slopeScale) {
    m_Draw.depthBias = bias;
    m_Draw.slopeScale = slopeScale;
}

void RenderCommandEncoder::SetViewport(const Region& viewport) {
    // Unlike the scissor rectangle, a viewport may reach beyond the target. A refused one leaves
    // the previous viewport in place.
    if (viewport.width >= 0 && viewport.height >= 0)
        m_Draw.viewport = viewport;
    else
        Refuse("the viewport has a negative size");
}

void RenderCommandEncoder::SetScissorRect(const Region& rect) {
    // Subtracting from the target can't overflow as x + width could, once the values are known not
    // to be negative. In a target 100 wide, x = 40 allows a width of 60 but not 61.
    if (std::min({rect.x, rect.y, rect.width, rect.height}) >= 0 && rect.width <= m_Target.width - rect.x &&
        rect.height <= m_Target.height - rect.y)
        m_Draw.scissor = rect;
    else
        Refuse("the scissor rectangle lies outside the target");
}

void RenderCommandEncoder::SetBuffer(Stage stage, const std::shared_ptr<Buffer>& buffer, size_t offset, int index) {
    // An offset equal to the length is accepted and binds zero bytes. Anything larger would make
    // the subtraction below wrap around.
    if (index < 0 || index >= kMaxBuffers || !buffer || offset > buffer->GetLength()) {
        Refuse("a buffer's index or offset is out of range");
        return;
    }
    // Stores an address and no copy of the contents. A 256-byte buffer bound at 64 leaves a length
    // of 192.
    m_Draw.buffers[int(stage)][index] = Retain(buffer)->GetContents() + offset;
    m_Draw.bufferLengths[int(stage)][index] = buffer->GetLength() - offset;
}

void RenderCommandEncoder::SetTexture(Stage stage, const std::shared_ptr<Texture>& texture, int index) {
    if (index >= 0 && index < kMaxTextures)
        m_Draw.textures[int(stage)][index] = Retain(texture);
    else
        Refuse("a texture's index is out of range");
}

void RenderCommandEncoder::SetSamplerState(Stage stage, const std::shared_ptr<SamplerState>& sampler, int index) {
    if (index >= 0 && index < kMaxTextures)
        m_Draw.samplers[int(stage)][index] = Retain(sampler);
    else
        Refuse("a sampler's index is out of range");
}

// Draws

bool RenderCommandEncoder::HasArguments(const TranslatedShader& shader) const {
    const int stage = int(shader.stage);
    // An unbound slot has length 0, so it fails for a function that needs bytes there and passes
    // for one that needs none.
    for (int i = 0; i < kMaxBuffers; ++i)
        if (size_t(shader.bufferSizes[i]) > m_Draw.bufferLengths[stage][i])
            return Refuse("a function's constant buffer is missing or too short");
    for (const TranslatedShader::TextureInput& input : shader.textures) {
        const Texture* texture = m_Draw.textures[stage][input.index];
        // An unbound texture is allowed, and then needs no sampler either.
        if (!texture) continue;
        if (texture->GetDescriptor().textureType != input.type ||
            (input.isDepth && texture->GetPixelFormat() != PixelFormat::Depth32Float))
            return Refuse("a texture is not of the kind that its function reads");
        // Depth inputs do without a sampler from the encoder.
        if (!input.isDepth && !m_Draw.samplers[stage][input.index]) return Refuse("a texture has no sampler");
    }
    return true;
}

void RenderCommandEncoder::Draw(PrimitiveType type, int count, const uint16_t* indices) {
    // A count of 0 or less draws nothing and isn't reported.
    if (!CheckOpen() || count <= 0) return;
    if (!m_Draw.pipeline) {
        Refuse("a draw has no pipeline");
        return;
    }
    const RenderPipelineDescriptor& pipeline = m_Draw.pipeline->descriptor;
    // The arguments are checked here and not in the setters, because pipeline and arguments may be
    // set in either order.
    if (!HasArguments(pipeline.vertexFunction->GetShader()) || !HasArguments(pipeline.fragmentFunction->GetShader()))
        return;
    m_Draw.primitiveType = type;
    m_Draw.count = count;
    m_Draw.indices = indices;
    Add(m_Draw);
}

void RenderCommandEncoder::DrawPrimitives(PrimitiveType type, int vertexCount) { Draw(type, vertexCount, nullptr); }

void RenderCommandEncoder::DrawIndexedPrimitives(PrimitiveType type, int indexCount,
                                                 const std::shared_ptr<Buffer>& indices, size_t offset) {
    // The count is tested before its conversion, where a negative one would become huge. Six
    // indices at offset 4 end at 4 + 12 = 16, so the buffer needs at least 16 bytes. An odd offset
    // would misalign the 16-bit reads.
    if (indices && indexCount >= 0 && offset % sizeof(uint16_t) == 0 &&
        offset + size_t(indexCount) * sizeof(uint16_t) <= indices->GetLength())
        Draw(type, indexCount, reinterpret_cast<const uint16_t*>(Retain(indices)->GetContents() + offset));
    else
        Refuse("a draw reads beyond its index buffer");
}

// Blits

void BlitCommandEncoder::CopyFromTexture(const std::shared_ptr<Texture>& source, int slice, int level,
                                         const Region& region, const std::shared_ptr<Texture>& destination) {
    if (!CheckOpen()) return;
    // Neither texture may be null. The region is placed at the origin of the destination's level 0
    // and slice 0, so one 64 wide at x = 128 needs a source level of 192 and a destination of 64.
    if (source->GetPixelFormat() != destination->GetPixelFormat() || !IsRenderable(*source) ||
        GetSampleCount(*source) > 1 || GetSampleCount(*destination) > 1)
        Refuse("a copy needs two textures of one sample and the same format");
    else if (!source->Contains(region, level, slice) ||
             !destination->Contains({0, 0, region.width, region.height}, 0, 0))
        Refuse("a region lies outside its texture");
    else
        Add(CopyCommand{Retain(source), Retain(destination), region, level, slice});
}

void BlitCommandEncoder::GenerateMipmaps(const std::shared_ptr<Texture>& texture) {
    if (!CheckOpen()) return;
    // OpenGL ES generates levels by filtering and needs a format that is both renderable and
    // filterable, which rules out integers.
    if (texture->GetDescriptor().mipmapLevelCount > 1 && IsRenderable(*texture) &&
        !IsInteger(texture->GetPixelFormat()))
        Add(GenerateMipmapsCommand{Retain(texture)});
    else
        Refuse("the texture has no mip levels that could be generated");
}
} // namespace Mtl
