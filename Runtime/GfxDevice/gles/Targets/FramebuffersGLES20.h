#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include <map>

struct RenderSurfaceGLES20 : RenderSurfaceBase, Labeled<MemLabel::GfxDevice> {
    uint32_t renderbuffer = 0;                        // or a texture
    int contextNumber = 0;                            // how many contexts were lost before the one that has it
    RenderTextureFormat colorFormat = kRTFormatRGBA8; // of colours
    TextureDimension dimension = kTexDim2D;           // of colours
    DepthBufferFormat depthFormat = kDepthFormatNone; // of depth
    bool packedDepthStencil = false;                  // of depth

    bool HasColor() const { return backBuffer || !IsDepthRTFormat(colorFormat); }
    uint32_t GetTexture() const; // the library's name; 0 when it isn't one
};

/// What is drawn into at once.
struct RenderTargetSetGLES20 {
    RenderSurfaceGLES20* colors[kMaxRenderTargets] = {};
    RenderSurfaceGLES20* depth = nullptr;
    int count = 1;
    int mipLevel = 0;
    int cubeFace = -1; // none

    auto operator<=>(const RenderTargetSetGLES20&) const = default;
    bool Holds(const RenderSurfaceGLES20* surface) const;
};

/// A framebuffer for each set of targets, made when it is first wanted.
class FramebuffersGLES20 {
public:
    /// Binds it too if it is new.
    uint32_t Get(const RenderTargetSetGLES20& targets);
    void Adopt(const RenderTargetSetGLES20& targets, uint32_t framebuffer); // stays its owner's
    void ForgetSurface(const RenderSurfaceGLES20* surface);                 // with all framebuffers that it is part of
    void ForgetAll() { m_Framebuffers.clear(); }

private:
    struct Framebuffer {
        uint32_t name = 0;
        bool isAdopted = false;
    };
    using Allocator = LabelAllocator<std::pair<const RenderTargetSetGLES20, Framebuffer>, MemLabel::GfxDevice>;
    std::map<RenderTargetSetGLES20, Framebuffer, std::less<>, Allocator> m_Framebuffers;
};
