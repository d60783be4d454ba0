#pragma once
#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"

struct CVTexture;
struct CVTextureCache;
struct RenderSurfaceBase;
namespace Media {
struct PixelBuffer;
}
namespace App {
class View;
}

// A display's surface: its buffers, and the settings that they are made with. The shell keeps one record a display and
// fills in the settings; each graphics library brings the routines that create, resolve and present the buffers.

/// The engine draws into the render buffers. Those are the system's own (the screen's), unless it draws at another size
/// or with several samples: then the system buffers are filled from them before a frame is shown.
struct UlmarDisplaySurfaceBase {
    virtual ~UlmarDisplaySurfaceBase() = default;

    RenderSurfaceBase *renderColorBuffer = nullptr, *renderDepthBuffer = nullptr;
    RenderSurfaceBase *systemColorBuffer = nullptr, *systemDepthBuffer = nullptr; // null unless they are separate

    // Set with useCVTextureCache: the target as a texture, and the resolved frame as a pixel buffer for plug-ins.
    std::shared_ptr<CVTextureCache> cvTextureCache;
    std::shared_ptr<CVTexture> cvTextureCacheTexture;
    std::shared_ptr<Media::PixelBuffer> cvPixelBuffer;

    uint32_t targetWidth = 0, targetHeight = 0; // size at which the engine draws, in pixels
    uint32_t systemWidth = 0, systemHeight = 0; // size of the screen, in pixels
    int msaaSamples = 0;                        // samples per pixel; 0 or 1 means no multisampling
    bool useCVTextureCache = false;
    bool use32BitColor = false;   // false means 16 bits
    bool use24BitDepth = false;   // with stencil; false means 16 bits without
    bool allowScreenshot = false; // pending screenshots are taken from this display
    int api = 0;                  // a RenderingAPI
};

struct UlmarDisplaySurfaceGLES : UlmarDisplaySurfaceBase {
    Gles::Layer* layer = nullptr; // belongs to the view
    std::unique_ptr<Gles::Context> context;

    // Names of GL objects, 0 for none.
    uint32_t systemFramebuffer = 0, systemColorRenderbuffer = 0;
    uint32_t targetFramebuffer = 0, targetColorTexture = 0;
    uint32_t msaaFramebuffer = 0, msaaColorRenderbuffer = 0;
    uint32_t depthRenderbuffer = 0;
    uint32_t colorFormat = 0, depthFormat = 0;
};

/// The shell's request for a surface.
struct RenderingSurfaceParams {
    int msaaSampleCount = 0;
    int renderWidth = -1, renderHeight = -1; // in pixels; 0 or less means the screen's size
    bool use32BitColor = true, use24BitDepth = true, useCVTextureCache = false;
};

/// The routines of one graphics library. They work on records that `create` made and the shell has filled in. A create
/// routine replaces the buffers that it made before. The routines of a frame run on the real device's thread, which may
/// be a worker; the others on the main thread while it owns that device (Runtime/GfxDevice/threaded/DeviceThread.h).
struct DisplaySurfaceRoutines {
    void (*initRendering)(); // called once the graphics device exists

    /// Makes only the record, with the view's layer and a context. Returns null when there is no context.
    UlmarDisplaySurfaceBase* (*create)(App::View& view);
    bool (*supportsMSAA)();
    bool (*hasSystemSurface)(const UlmarDisplaySurfaceBase& surface);

    void (*createSystemSurface)(UlmarDisplaySurfaceBase& surface);
    void (*createTargetSurface)(UlmarDisplaySurfaceBase& surface);
    void (*createSharedDepthbuffer)(UlmarDisplaySurfaceBase& surface);
    void (*createEngineSurfaces)(UlmarDisplaySurfaceBase& surface);
    void (*destroy)(UlmarDisplaySurfaceBase* surface); // frees the buffers and the record

    void (*prepareFrame)(UlmarDisplaySurfaceBase& main); // before the engine draws
    void (*acquireDrawable)(UlmarDisplaySurfaceBase& surface);
    void (*releaseDrawable)(UlmarDisplaySurfaceBase& surface);
    void (*teardownFrame)(UlmarDisplaySurfaceBase& surface);
    void (*preparePresent)(UlmarDisplaySurfaceBase& surface); // resolves, takes screenshots, fills the system buffer
    void (*present)(UlmarDisplaySurfaceBase& surface);
};

/// Set while a screenshot is pending. The code that presents a frame calls it, with the complete picture bound for
/// reading. Only the main thread sees it, not a graphics worker, so the shell presents such a frame itself.
inline thread_local void (*gPendingScreenshot)() = nullptr;

/// The routines for a RenderingAPI; null until its library has registered them.
const DisplaySurfaceRoutines* GetDisplaySurfaceRoutines(int api);
void SetDisplaySurfaceRoutines(int api, const DisplaySurfaceRoutines* routines);
