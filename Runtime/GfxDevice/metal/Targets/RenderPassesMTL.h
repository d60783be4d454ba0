#pragma once
#include "Platform/Metal/CommandBuffer.h"
#include "Runtime/GfxDevice/metal/Targets/RenderSurfaceMTL.h"
#include "Runtime/Math/Geometry/Rect.h"

struct MetalRenderTargetSet {
    RenderSurfaceMTL* colors[Mtl::kMaxColorAttachments] = {};
    RenderSurfaceMTL* depth = nullptr;
    int colorCount = 0, mipLevel = 0, slice = 0;

    bool operator==(const MetalRenderTargetSet&) const = default;
    bool Contains(const RenderSurfaceMTL* surface) const;
};

/// The part of a rectangle that lies within an area of this size. Without one, its width or height is 0.
Mtl::Region ClipToAreaMTL(const RectInt& rect, int width, int height);

enum class MetalEncoderState {
    Pending, // the next clear or draw opens a pass
    Open,
    Ended, // nothing is drawn until targets are set again
};

struct ClearValuesMTL {
    uint32_t flags = 0; // ClearFlags
    ColorRGBAf color = {0, 0, 0, 0};
    float depth = 1;
    int stencil = 0;
};

/// The frame's command buffer, and the render pass that is open on it. Choosing targets only records them: the first
/// clear or draw opens the pass, so that a clear becomes its load action. Rectangles count rows from the top.
class RenderPassesMTL {
public:
    explicit RenderPassesMTL(std::shared_ptr<Mtl::CommandQueue> queue) : m_Queue(std::move(queue)) {}

    Mtl::CommandBuffer& EnsureCommandBufferMTL();
    std::shared_ptr<Mtl::CommandBuffer> TakeCommandBufferMTL(); // ends the pass; null when there is none
    void CommitAndWait();                                       // call it between passes

    void SetRenderTargetMTL(const MetalRenderTargetSet& targets); // viewport and scissor become the whole target
    const MetalRenderTargetSet& GetTargets() const { return m_Targets; }
    RectInt GetTargetRect() const;
    void ForgetSurface(const RenderSurfaceMTL* surface);

    /// The surface's texture still holds an older picture: it counts as black until a pass draws into it.
    void MarkUntouched(const RenderSurfaceMTL& surface);
    bool IsUntouched(const RenderSurfaceMTL& surface) const { return std::ranges::count(m_Untouched, surface.texture); }
    void ForgetUntouched() { m_Untouched.clear(); }

    /// Null while the targets have no texture.
    Mtl::RenderCommandEncoder* EnsureRenderEncoderMTL() { return m_Encoder ? m_Encoder : BeginRenderPassMTL({}); }
    Mtl::RenderCommandEncoder* BeginRenderPassMTL(const ClearValuesMTL& clear);
    /// Ends the open pass, generates its mip levels, and leaves its targets.
    void ResolvePendingMipmapsMTL();
    /// Ends the open pass and generates its mip levels, but keeps its targets: the next draw continues in a new pass.
    void InterruptPass();

    MetalEncoderState GetState() const { return m_State; }
    uint64_t GetPassCount() const { return m_PassCount; }                // tells one encoder from the next
    const AttachmentFormatsMTL& GetFormats() const { return m_Formats; } // attachments of the open pass

    void SetViewportMTL(const RectInt& rect);
    void SetScissorRectMTL(const RectInt& rect);
    void DisableScissorMTL();
    void ApplyViewport(); // call it after the encoder was given another viewport

private:
    bool TakeUntouched(const RenderSurfaceMTL& surface);
    Mtl::RenderPassDescriptor DescribePass(const ClearValuesMTL& clear);
    bool MeasureAttachments(const Mtl::RenderPassDescriptor& pass); // false if there are none
    void ApplyScissor();
    void EndEncoding();

    const std::shared_ptr<Mtl::CommandQueue> m_Queue;
    std::shared_ptr<Mtl::CommandBuffer> m_CommandBuffer;
    Mtl::RenderCommandEncoder* m_Encoder = nullptr;
    MetalEncoderState m_State = MetalEncoderState::Pending;
    uint64_t m_PassCount = 0;

    std::vector<std::shared_ptr<Mtl::Texture>> m_Untouched;
    MetalRenderTargetSet m_Targets;
    AttachmentFormatsMTL m_Formats;
    int m_PassWidth = 0, m_PassHeight = 0; // the area that all attachments cover
    RectInt m_Viewport, m_Scissor;
};
