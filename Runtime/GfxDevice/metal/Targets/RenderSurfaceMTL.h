#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include <array>

/// A colour or depth surface. Without a texture it is a placeholder: what is drawn into it is lost.
struct RenderSurfaceMTL : RenderSurfaceBase, Labeled<MemLabel::GfxDevice> {
    static constexpr uint8_t kDontLoad = 2, kDontStore = 1; // loadAction and storeAction, for the next pass only
    void KeepContents() { loadAction = storeAction = 0; }

    std::shared_ptr<Mtl::Texture> texture;
    std::shared_ptr<Mtl::Texture> secondTexture; // resolved colours if multisampled, or the stencil of a depth surface
};

inline RenderSurfaceMTL* ToMTL(RenderSurfaceHandle surface) { return static_cast<RenderSurfaceMTL*>(surface); }

struct RenderSurfaceDescriptionMTL {
    int width = 0, height = 0;
    int samples = 1;
    bool backBuffer = false;
};

/// Formats of the attachments that a pipeline draws into.
struct AttachmentFormatsMTL {
    std::array<Mtl::PixelFormat, Mtl::kMaxColorAttachments> colors = {};
    Mtl::PixelFormat depth = {}, stencil = {};
    int sampleCount = 1;

    auto operator<=>(const AttachmentFormatsMTL&) const = default;
    void CopyTo(Mtl::RenderPipelineDescriptor& pipeline) const {
        for (size_t i = 0; i < colors.size(); ++i) pipeline.colorAttachments[i].pixelFormat = colors[i];
        pipeline.depthAttachmentPixelFormat = depth;
        pipeline.stencilAttachmentPixelFormat = stencil;
        pipeline.sampleCount = sampleCount;
    }
};
