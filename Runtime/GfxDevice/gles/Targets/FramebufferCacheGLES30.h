#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES30.h"
#include <map>
#include <tuple>

/// The set of surfaces that a framebuffer is made of.
struct FramebufferKeyGLES30 {
    int count = 0; // number of colours, some of which may be null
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
    bool isOwned = true; // false: it is the shell's to delete

    bool HasColor() const; // false for sets with only depth
};
/// The index of the first colour that is drawn into; -1 for none.
int FirstColorAttachmentIndex(const FramebufferGLES30& framebuffer);

/// Caches a GL framebuffer for each set of surfaces that is drawn into.
class FramebufferCacheGLES30 {
public:
    FramebufferCacheGLES30() = default;
    ~FramebufferCacheGLES30() { Clear(); }
    FramebufferCacheGLES30(const FramebufferCacheGLES30&) = delete;

    FramebufferGLES30& Get(const FramebufferKeyGLES30& key); // doesn't change the bound framebuffer
    /// Uses a framebuffer that was created elsewhere for these surfaces. It isn't deleted here.
    FramebufferGLES30& Adopt(const FramebufferKeyGLES30& key, uint32_t name);
    /// An intermediate target for copies, shared by all calls with the same arguments. Formats are GL internal formats;
    /// 0 means none.
    FramebufferGLES30& GetScratch(uint32_t colorFormat, uint32_t depthFormat, int width, int height);

    /// Binds it, and tells the driver which of its contents were discarded.
    void Bind(const FramebufferGLES30& framebuffer);

    void ForgetSurface(const RenderSurfaceGLES30* surface); // call it before the surface is destroyed
    void Clear();
    void ForgetAll(); // after a context loss: drops the names without deleting them

private:
    RenderBufferGLES30* GetSharedRenderBuffer(uint32_t format, int width, int height);

    template <class Key, class Value> using Map =
        std::map<Key, Value, std::less<Key>, LabelAllocator<std::pair<const Key, Value>, MemLabel::GfxDevice>>;
    Map<FramebufferKeyGLES30, FramebufferGLES30> m_Framebuffers;
    Map<std::tuple<uint32_t, int, int>, std::unique_ptr<RenderBufferGLES30>> m_SharedRenderBuffers;
};
