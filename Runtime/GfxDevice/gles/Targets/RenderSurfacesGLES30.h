#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include <memory>

// Render surfaces of the OpenGL ES 3 device, one class for each kind of storage.

class RenderSurfaceGLES30 : public RenderSurfaceBase, public Labeled<MemLabel::GfxDevice> {
public:
    enum Kind { kTexture2D, kTextureCube, kRenderBuffer, kRenderBufferCube, kNoStorage };

    virtual ~RenderSurfaceGLES30() = default;
    RenderSurfaceGLES30(const RenderSurfaceGLES30&) = delete;

    // Attach the surface to the bound framebuffer. cubeFace is clamped to 0..5.
    void AttachColor(int index, int cubeFace);
    void AttachDepth(int cubeFace);

    virtual void MarkLost() {} // after a context loss: drops names of renderbuffers; the device drops those of textures

    Kind kind;
    uint32_t glFormat;
    bool invalidatePending = false; // contents were discarded, which the driver is told at the next binding
    MemberList<RenderSurfaceGLES30>::Node deviceNode{this};

protected:
    RenderSurfaceGLES30(Kind surfaceKind, uint32_t format, int surfaceWidth, int surfaceHeight, int sampleCount);
    virtual void Attach(uint32_t attachment, int cubeFace) = 0;
};

constexpr RenderSurfaceGLES30* ToGLES30(RenderSurfaceHandle surface) {
    return static_cast<RenderSurfaceGLES30*>(surface);
}

/// A 2D texture, which is deleted with the surface.
class RenderTexture2DGLES30 : public RenderSurfaceGLES30 {
public:
    RenderTexture2DGLES30(TextureID texture, uint32_t format, int width, int height);
    ~RenderTexture2DGLES30() override;

protected:
    void Attach(uint32_t attachment, int cubeFace) override;
};

class RenderTextureCubeGLES30 : public RenderSurfaceGLES30 {
public:
    RenderTextureCubeGLES30(TextureID texture, uint32_t format, int width, int height);
    ~RenderTextureCubeGLES30() override;

protected:
    void Attach(uint32_t attachment, int cubeFace) override;
};

class RenderBufferGLES30 : public RenderSurfaceGLES30 {
public:
    RenderBufferGLES30(uint32_t format, int width, int height, int samples);
    ~RenderBufferGLES30() override;
    void MarkLost() override { m_RenderBuffer = 0; }

protected:
    friend class RenderBufferCubeGLES30;
    void Attach(uint32_t attachment, int cubeFace) override;
    uint32_t m_RenderBuffer = 0;
};

class RenderBufferCubeGLES30 : public RenderSurfaceGLES30 {
public:
    RenderBufferCubeGLES30(uint32_t format, int width, int height, int samples);
    void MarkLost() override;

protected:
    void Attach(uint32_t attachment, int cubeFace) override;
    std::unique_ptr<RenderBufferGLES30> m_Faces[6];
};

/// A surface without storage, for an attachment that isn't drawn into.
class DummyRenderSurfaceGLES30 : public RenderSurfaceGLES30 {
public:
    DummyRenderSurfaceGLES30(int width, int height) : RenderSurfaceGLES30(kNoStorage, 0, width, height, 1) {}

protected:
    void Attach(uint32_t, int) override {}
};

/// A texture or a renderbuffer that the shell owns. Update has the surface stand for another one.
class ShellSurfaceGLES30 : public RenderSurfaceGLES30 {
public:
    ShellSurfaceGLES30();
    ~ShellSurfaceGLES30() override;
    void Update(const ShellBufferGLES& buffer, uint32_t format);

protected:
    void Attach(uint32_t attachment, int cubeFace) override;
    uint32_t m_RenderBuffer = 0;
};
