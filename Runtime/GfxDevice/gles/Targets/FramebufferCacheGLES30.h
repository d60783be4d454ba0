#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES30.h"
#include <map>
#include <tuple>

/// What is drawn into at once.
struct FramebufferKeyGLES30 {
    int count = 0; // of colours; some may be null
    RenderSurfaceGLES30* colors[kMaxRenderTargets] = {};
    RenderSurfaceGLES30* depth = nullptr;
    int cubeFace = -1;

    auto operator<=>(const FramebufferKeyGLES30&) const = default;
    bool Holds(const RenderSurfaceGLES30* surface) const;
    int GetIndexOf(const RenderSurfaceGLES30* color) const; // -1 for none
};

struct FramebufferGLES30 {
    FramebufferKeyGLES30 key;
    uint32_t name = 0;
    bool isOwned = true; // or the shell's

    bool HasColor() const; // a depth texture has none
};
/// Of the first colour that there is; -1 for none.
int FirstColorAttachmentIndex(const FramebufferGLES30& framebuffer);

/// One framebuffer of the library for each set of surfaces that was ever drawn into.
class FramebufferCacheGLES30 {
public:
    FramebufferCacheGLES30() = default;
    ~FramebufferCacheGLES30() { Clear(); }
    FramebufferCacheGLES30(const FramebufferCacheGLES30&) = delete;

    FramebufferGLES30& Get(const FramebufferKeyGLES30& key); // the bound framebuffer stays bound
    /// For surfaces that somebody else made a framebuffer of.
    FramebufferGLES30& Adopt(const FramebufferKeyGLES30& key, uint32_t name);
    /// To copy through. Formats are the library's, or 0. All who ask for the same get the same.
    FramebufferGLES30& GetScratch(uint32_t colorFormat, uint32_t depthFormat, int width, int height);

    /// And says what is no longer needed of its contents.
    void Bind(const FramebufferGLES30& framebuffer);

    void ForgetSurface(const RenderSurfaceGLES30* surface); // before it is destroyed
    void Clear();
    void ForgetAll(); // the context is lost

private:
    RenderBufferGLES30* GetSharedRenderBuffer(uint32_t format, int width, int height);

    template <class Key, class Value> using Map =
        std::map<Key, Value, std::less<Key>, LabelAllocator<std::pair<const Key, Value>, MemLabel::GfxDevice>>;
    Map<FramebufferKeyGLES30, FramebufferGLES30> m_Framebuffers;
    Map<std::tuple<uint32_t, int, int>, std::unique_ptr<RenderBufferGLES30>> m_SharedRenderBuffers;
};
