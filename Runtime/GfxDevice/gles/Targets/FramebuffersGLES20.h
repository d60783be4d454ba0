#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include <map>

struct RenderSurfaceGLES20 : RenderSurfaceBase, Labeled<MemLabel::GfxDevice> {
    uint32_t renderbuffer = 0;          // 0 for textures
    int contextNumber = s_LostContexts; // the names of an earlier context mean nothing any more
    static inline int s_LostContexts = 0;

    // Colour surfaces only.
    RenderTextureFormat colorFormat = kRTFormatRGBA8;
    TextureDimension dimension = kTexDim2D;

    // Depth surfaces only.
    DepthBufferFormat depthFormat = kDepthFormatNone;
    bool packedDepthStencil = false;

    bool HasColor() const { return backBuffer || !IsDepthRTFormat(colorFormat); }
    uint32_t GetTexture() const; // GL name; 0 for renderbuffers
};

/// The set of surfaces that a framebuffer is made of.
struct RenderTargetSetGLES20 {
    RenderSurfaceGLES20* colors[kMaxRenderTargets] = {};
    RenderSurfaceGLES20* depth = nullptr;
    int count = 1;
    int mipLevel = 0;
    int cubeFace = -1; // -1 when the colour isn't a cube map

    auto operator<=>(const RenderTargetSetGLES20&) const = default;
    bool Holds(const RenderSurfaceGLES20* surface) const;
};

/// Caches a GL framebuffer for each set of targets, created on first use.
class FramebuffersGLES20 {
public:
    /// A new framebuffer is left bound.
    uint32_t Get(const RenderTargetSetGLES20& targets);
    void Adopt(const RenderTargetSetGLES20& targets, uint32_t framebuffer); // its creator deletes it
    void ForgetSurface(const RenderSurfaceGLES20* surface);                 // deletes all framebuffers that hold it
    void ForgetAll() { m_Framebuffers.clear(); }

private:
    struct Framebuffer {
        uint32_t name = 0;
        bool isAdopted = false;
    };
    using Allocator = LabelAllocator<std::pair<const RenderTargetSetGLES20, Framebuffer>, MemLabel::GfxDevice>;
    std::map<RenderTargetSetGLES20, Framebuffer, std::less<>, Allocator> m_Framebuffers;
};
