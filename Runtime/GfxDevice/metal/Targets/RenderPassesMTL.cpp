#include "Runtime/GfxDevice/metal/Targets/RenderPassesMTL.h"
#include "Platform/Metal/Texture.h"
#include <cassert>
#include <climits>
#include <utility>

bool MetalRenderTargetSet::Contains(const RenderSurfaceMTL* surface) const {
    return surface == depth || std::ranges::count(colors, surface);
}

// Command buffers

Mtl::CommandBuffer& RenderPassesMTL::EnsureCommandBufferMTL() {
    if (!m_CommandBuffer) m_CommandBuffer = m_Queue->NewCommandBuffer();
    return *m_CommandBuffer;
}

std::shared_ptr<Mtl::CommandBuffer> RenderPassesMTL::TakeCommandBufferMTL() {
    InterruptPass(); // still open if the frame was not presented
    return std::move(m_CommandBuffer);
}

void RenderPassesMTL::CommitAndWait() {
    assert(!m_Encoder);
    EnsureCommandBufferMTL().Commit();
    std::exchange(m_CommandBuffer, nullptr)->WaitUntilCompleted();
    EnsureCommandBufferMTL(); // the frame needs a last buffer, which reports its completion
}

// Targets

void RenderPassesMTL::SetRenderTargetMTL(const MetalRenderTargetSet& targets) {
    ResolvePendingMipmapsMTL();
    m_Targets = targets;
    m_State = MetalEncoderState::Pending;
    m_Viewport = m_Scissor = GetTargetRect();
}

RectInt RenderPassesMTL::GetTargetRect() const {
    const RenderSurfaceMTL* color = m_Targets.colors[0];
    if (!color) return {};
    return {0, 0, std::max(color->width >> m_Targets.mipLevel, 1), std::max(color->height >> m_Targets.mipLevel, 1)};
}

void RenderPassesMTL::ForgetSurface(const RenderSurfaceMTL* surface) {
    if (m_Targets.Contains(surface)) SetRenderTargetMTL({});
}

void RenderPassesMTL::MarkUntouched(const RenderSurfaceMTL& surface) {
    InterruptPass(); // the open pass may draw into it
    if (surface.texture && !IsUntouched(surface)) m_Untouched.push_back(surface.texture);
}

bool RenderPassesMTL::TakeUntouched(const RenderSurfaceMTL& surface) {
    return surface.texture && std::erase(m_Untouched, surface.texture);
}

// Passes

static Mtl::RenderPassDescriptor::Attachment Describe(const RenderSurfaceMTL& surface,
                                                      const std::shared_ptr<Mtl::Texture>& texture, bool isCleared,
                                                      const MetalRenderTargetSet& targets) {
    if (!texture) return {};
    const Mtl::TextureDescriptor& shape = texture->GetDescriptor();
    Mtl::RenderPassDescriptor::Attachment attachment;
    attachment.texture = texture;
    attachment.level = surface.colorSurface ? std::min(targets.mipLevel, shape.mipmapLevelCount - 1) : 0;
    attachment.slice = shape.textureType == Mtl::TextureType::TypeCube ? targets.slice : 0;
    attachment.loadAction = isCleared                                           ? Mtl::LoadAction::Clear
                            : surface.loadAction == RenderSurfaceMTL::kDontLoad ? Mtl::LoadAction::DontCare
                                                                                : Mtl::LoadAction::Load;
    const bool isStored = surface.storeAction != RenderSurfaceMTL::kDontStore && shape.sampleCount == 1;
    attachment.storeAction = isStored ? Mtl::StoreAction::Store : Mtl::StoreAction::DontCare;
    if (surface.colorSurface && surface.secondTexture) {
        attachment.storeAction = Mtl::StoreAction::MultisampleResolve;
        attachment.resolveTexture = surface.secondTexture;
    }
    return attachment;
}

Mtl::RenderPassDescriptor RenderPassesMTL::DescribePass(const ClearValuesMTL& clear) {
    Mtl::RenderPassDescriptor pass; // clears to black by default, as untouched surfaces need
    if (clear.flags & kClearColor)
        std::ranges::copy(std::array{clear.color.r, clear.color.g, clear.color.b, clear.color.a}, pass.clearColor);
    if (clear.flags & kClearDepth) pass.clearDepth = clear.depth;
    if (clear.flags & kClearStencil) pass.clearStencil = clear.stencil;
    for (int i = 0; i < m_Targets.colorCount; ++i) {
        RenderSurfaceMTL* color = m_Targets.colors[i];
        if (!color) continue;
        const bool isCleared = TakeUntouched(*color) || clear.flags & kClearColor;
        pass.colorAttachments[i] = Describe(*color, color->texture, isCleared, m_Targets);
        color->KeepContents();
    }
    if (RenderSurfaceMTL* depth = m_Targets.depth) {
        const uint32_t cleared = TakeUntouched(*depth) ? uint32_t(kClearAll) : clear.flags;
        pass.depthAttachment = Describe(*depth, depth->texture, cleared & kClearDepth, m_Targets);
        pass.stencilAttachment = Describe(*depth, depth->secondTexture, cleared & kClearStencil, m_Targets);
        depth->KeepContents();
    }
    return pass;
}

static Mtl::PixelFormat GetFormat(const Mtl::RenderPassDescriptor::Attachment& attachment) {
    return attachment.texture ? attachment.texture->GetPixelFormat() : Mtl::PixelFormat::Invalid;
}

bool RenderPassesMTL::MeasureAttachments(const Mtl::RenderPassDescriptor& pass) {
    std::ranges::transform(pass.colorAttachments, m_Formats.colors.begin(), GetFormat);
    m_Formats.depth = GetFormat(pass.depthAttachment);
    m_Formats.stencil = GetFormat(pass.stencilAttachment);

    m_PassWidth = m_PassHeight = INT_MAX;
    auto measure = [this](const Mtl::RenderPassDescriptor::Attachment& attachment) {
        if (!attachment.texture) return;
        m_PassWidth = std::min(m_PassWidth, attachment.texture->GetWidth(attachment.level));
        m_PassHeight = std::min(m_PassHeight, attachment.texture->GetHeight(attachment.level));
        m_Formats.sampleCount = attachment.texture->GetDescriptor().sampleCount;
    };
    std::ranges::for_each(pass.colorAttachments, measure);
    measure(pass.depthAttachment);
    measure(pass.stencilAttachment);
    return m_PassWidth != INT_MAX;
}

Mtl::RenderCommandEncoder* RenderPassesMTL::BeginRenderPassMTL(const ClearValuesMTL& clear) {
    if (m_State != MetalEncoderState::Pending) return nullptr;
    const Mtl::RenderPassDescriptor pass = DescribePass(clear);
    if (!MeasureAttachments(pass)) return nullptr;
    m_Encoder = EnsureCommandBufferMTL().NewRenderCommandEncoder(pass);
    m_State = m_Encoder ? MetalEncoderState::Open : MetalEncoderState::Ended; // a refused pass is not tried again
    ++m_PassCount;
    ApplyViewport();
    ApplyScissor();
    return m_Encoder;
}

void RenderPassesMTL::EndEncoding() {
    m_Encoder->EndEncoding();
    m_Encoder = nullptr;
    const RenderSurfaceMTL* color = m_Targets.colors[0];
    if (!color || !color->texture || !color->HasAutoMips()) return;
    const std::shared_ptr<Mtl::Texture>& texture = color->secondTexture ? color->secondTexture : color->texture;
    if (texture->GetDescriptor().mipmapLevelCount == 1 || Mtl::IsInteger(texture->GetPixelFormat())) return;
    Mtl::BlitCommandEncoder* blits = m_CommandBuffer->NewBlitCommandEncoder();
    blits->GenerateMipmaps(texture);
    blits->EndEncoding();
}

void RenderPassesMTL::ResolvePendingMipmapsMTL() {
    if (!m_Encoder) return;
    EndEncoding();
    m_State = MetalEncoderState::Ended;
    m_Targets = {};
}

void RenderPassesMTL::InterruptPass() {
    if (!m_Encoder) return;
    EndEncoding();
    m_State = MetalEncoderState::Pending;
}

// Rectangles

void RenderPassesMTL::SetViewportMTL(const RectInt& rect) {
    m_Viewport = rect;
    ApplyViewport();
}

void RenderPassesMTL::SetScissorRectMTL(const RectInt& rect) {
    m_Scissor = rect;
    ApplyScissor();
}

void RenderPassesMTL::DisableScissorMTL() {
    if (m_Targets.colors[0]) SetScissorRectMTL(GetTargetRect());
}

void RenderPassesMTL::ApplyViewport() {
    if (m_Encoder)
        m_Encoder->SetViewport(
            {m_Viewport.x, m_Viewport.y, std::max(m_Viewport.width, 0), std::max(m_Viewport.height, 0)});
}

Mtl::Region ClipToAreaMTL(const RectInt& rect, int width, int height) {
    const int left = std::clamp(rect.x, 0, width), top = std::clamp(rect.y, 0, height);
    const auto right = int(std::clamp<int64_t>(int64_t(rect.x) + rect.width, left, width));
    const auto bottom = int(std::clamp<int64_t>(int64_t(rect.y) + rect.height, top, height));
    return {left, top, right - left, bottom - top};
}

/// Clips the rectangle to the target, since Metal refuses one that reaches beyond.
void RenderPassesMTL::ApplyScissor() {
    if (m_Encoder) m_Encoder->SetScissorRect(ClipToAreaMTL(m_Scissor, m_PassWidth, m_PassHeight));
}
