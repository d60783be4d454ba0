#include "Runtime/GfxDevice/gles/Targets/FramebufferCacheGLES30.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>
#include <initializer_list>

int FramebufferKeyGLES30::GetIndexOf(const RenderSurfaceGLES30* color) const {
    auto found = std::find(colors, colors + count, color);
    return found == colors + count ? -1 : int(found - colors);
}
bool FramebufferKeyGLES30::Holds(const RenderSurfaceGLES30* surface) const {
    return depth == surface || GetIndexOf(surface) >= 0;
}

static bool IsDrawn(const RenderSurfaceGLES30* surface) {
    return surface && (surface->kind != RenderSurfaceGLES30::kNoStorage || surface->backBuffer);
}
int FirstColorAttachmentIndex(const FramebufferGLES30& framebuffer) {
    const FramebufferKeyGLES30& key = framebuffer.key;
    auto found = std::find_if(key.colors, key.colors + key.count, IsDrawn);
    return found == key.colors + key.count ? -1 : int(found - key.colors);
}
bool FramebufferGLES30::HasColor() const { return FirstColorAttachmentIndex(*this) >= 0; }

static const char* GetStatusName(GLenum status) {
    switch (status) {
    case GL_FRAMEBUFFER_COMPLETE: return "COMPLETE";
    case GL_FRAMEBUFFER_INCOMPLETE_ATTACHMENT: return "INCOMPLETE_ATTACHMENT";
    case GL_FRAMEBUFFER_INCOMPLETE_MISSING_ATTACHMENT: return "INCOMPLETE_MISSING_ATTACHMENT";
    case GL_FRAMEBUFFER_INCOMPLETE_DIMENSIONS: return "INCOMPLETE_DIMENSIONS";
    case GL_FRAMEBUFFER_UNSUPPORTED: return "UNSUPPORTED";
    default: return "unknown error";
    }
}

static GLuint CreateFramebuffer(const FramebufferKeyGLES30& key) {
    GLint previous = 0;
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &previous);
    GLuint name = 0;
    gl.GenFramebuffers(1, &name);
    gl.BindFramebuffer(GL_FRAMEBUFFER, name);
    GLenum drawBuffers[kMaxRenderTargets];
    for (int i = 0; i < key.count; ++i) {
        drawBuffers[i] = IsDrawn(key.colors[i]) ? GL_COLOR_ATTACHMENT0 + GLenum(i) : GL_NONE;
        if (key.colors[i]) key.colors[i]->AttachColor(i, key.cubeFace);
    }
    gl.DrawBuffers(key.count, drawBuffers);
    if (key.depth) key.depth->AttachDepth(key.cubeFace);
    GLenum status = gl.CheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status != GL_FRAMEBUFFER_COMPLETE) ReportError("Framebuffer is not complete: %s", GetStatusName(status));
    gl.BindFramebuffer(GL_FRAMEBUFFER, GLuint(previous));
    return name;
}

FramebufferGLES30& FramebufferCacheGLES30::Get(const FramebufferKeyGLES30& key) {
    auto found = m_Framebuffers.find(key);
    if (found == m_Framebuffers.end())
        found = m_Framebuffers.emplace(key, FramebufferGLES30{key, CreateFramebuffer(key)}).first;
    return found->second;
}

static void Delete(const FramebufferGLES30& framebuffer) {
    if (framebuffer.isOwned) gl.DeleteFramebuffers(1, &framebuffer.name);
}

FramebufferGLES30& FramebufferCacheGLES30::Adopt(const FramebufferKeyGLES30& key, uint32_t name) {
    auto [place, isNew] = m_Framebuffers.try_emplace(key);
    if (!isNew) Delete(place->second);
    place->second = {key, name, false};
    return place->second;
}

void FramebufferCacheGLES30::Bind(const FramebufferGLES30& framebuffer) {
    gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer.name);
    GLenum unneeded[kMaxRenderTargets + 2];
    int count = 0;
    auto take = [&](RenderSurfaceGLES30* surface, std::initializer_list<GLenum> attachments) {
        if (!surface || !surface->invalidatePending) return;
        surface->invalidatePending = false;
        if (!IsDrawn(surface)) return;
        for (GLenum attachment : attachments) unneeded[count++] = attachment;
    };
    const FramebufferKeyGLES30& key = framebuffer.key;
    for (int i = 0; i < key.count; ++i) take(key.colors[i], {GL_COLOR_ATTACHMENT0 + GLenum(i)});
    take(key.depth, {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT});
    if (count) gl.InvalidateFramebuffer(GL_FRAMEBUFFER, count, unneeded);
}

RenderBufferGLES30* FramebufferCacheGLES30::GetSharedRenderBuffer(uint32_t format, int width, int height) {
    if (!format) return nullptr;
    std::unique_ptr<RenderBufferGLES30>& buffer = m_SharedRenderBuffers[{format, width, height}];
    if (!buffer) buffer.reset(new RenderBufferGLES30(format, width, height, 1));
    return buffer.get();
}

FramebufferGLES30& FramebufferCacheGLES30::GetScratch(uint32_t colorFormat, uint32_t depthFormat, int width,
                                                      int height) {
    FramebufferKeyGLES30 key;
    key.colors[0] = GetSharedRenderBuffer(colorFormat, width, height);
    key.count = key.colors[0] ? 1 : 0;
    key.depth = GetSharedRenderBuffer(depthFormat, width, height);
    return Get(key);
}

void FramebufferCacheGLES30::ForgetSurface(const RenderSurfaceGLES30* surface) {
    std::erase_if(m_Framebuffers, [surface](const auto& entry) {
        bool isGone = entry.first.Holds(surface);
        if (isGone) Delete(entry.second);
        return isGone;
    });
}

void FramebufferCacheGLES30::Clear() {
    for (const auto& [key, framebuffer] : m_Framebuffers) Delete(framebuffer);
    m_Framebuffers.clear();
    m_SharedRenderBuffers.clear();
}

void FramebufferCacheGLES30::ForgetAll() {
    for (auto& [key, framebuffer] : m_Framebuffers) framebuffer.isOwned = false;
    for (auto& [key, buffer] : m_SharedRenderBuffers) buffer->MarkLost();
    Clear();
}
