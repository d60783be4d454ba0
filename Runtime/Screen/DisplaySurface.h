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

// What a display shows, and the buffers behind it. The shell keeps one record a display and says what it wants of it;
// each graphics library brings the routines that make it so.

/// The engine draws into the render buffers. Those are the system's own (the screen's), unless it draws at another size
/// or with several samples: then the system buffers are filled from them before a frame is shown.
struct UlmarDisplaySurfaceBase {
    virtual ~UlmarDisplaySurfaceBase() = default;

    RenderSurfaceBase *renderColorBuffer = nullptr, *renderDepthBuffer = nullptr;
    RenderSurfaceBase *systemColorBuffer = nullptr, *systemDepthBuffer = nullptr; // only when they are apart

    // With useCVTextureCache: the target's texture, and its picture for plug-ins once a frame is resolved.
    std::shared_ptr<CVTextureCache> cvTextureCache;
    std::shared_ptr<CVTexture> cvTextureCacheTexture;
    std::shared_ptr<Media::PixelBuffer> cvPixelBuffer;

    uint32_t targetWidth = 0, targetHeight = 0; // what the engine draws, in pixels
    uint32_t systemWidth = 0, systemHeight = 0; // the screen
    int msaaSamples = 0;                        // 0 or 1 for none
    bool useCVTextureCache = false;
    bool use32BitColor = false;   // or 16
    bool use24BitDepth = false;   // with stencil, or 16
    bool allowScreenshot = false; // pending screenshots are taken from here
    int api = 0;                  // a RenderingAPI
};

struct UlmarDisplaySurfaceGLES : UlmarDisplaySurfaceBase {
    Gles::Layer* layer = nullptr; // the view's
    std::unique_ptr<Gles::Context> context;

    // Names of GL objects, 0 for none.
    uint32_t systemFramebuffer = 0, systemColorRenderbuffer = 0;
    uint32_t targetFramebuffer = 0, targetColorTexture = 0;
    uint32_t msaaFramebuffer = 0, msaaColorRenderbuffer = 0;
    uint32_t depthRenderbuffer = 0;
    uint32_t colorFormat = 0, depthFormat = 0;
};

/// What is asked of a surface.
struct RenderingSurfaceParams {
    int msaaSampleCount = 0;
    int renderWidth = -1, renderHeight = -1; // 0 or less for the screen's
    bool use32BitColor = true, use24BitDepth = true, useCVTextureCache = false;
};

/// The steps of one graphics library. Each gets the records that it created, with what is wanted filled in, and
/// replaces what it made before. Those of a frame run on the thread of the real device, which may be a worker; the
/// others on the main thread while it owns that device (Runtime/GfxDevice/threaded/DeviceThread.h).
struct DisplaySurfaceRoutines {
    void (*initRendering)(); // once the graphics device exists

    /// Only the record, with the view's layer and a context; null when the library gives none.
    UlmarDisplaySurfaceBase* (*create)(App::View& view);
    bool (*supportsMSAA)();
    bool (*hasSystemSurface)(const UlmarDisplaySurfaceBase& surface);

    void (*createSystemSurface)(UlmarDisplaySurfaceBase& surface);
    void (*createTargetSurface)(UlmarDisplaySurfaceBase& surface);
    void (*createSharedDepthbuffer)(UlmarDisplaySurfaceBase& surface);
    void (*createEngineSurfaces)(UlmarDisplaySurfaceBase& surface);
    void (*destroy)(UlmarDisplaySurfaceBase* surface); // everything, the record too

    void (*prepareFrame)(UlmarDisplaySurfaceBase& main); // before the engine draws
    void (*acquireDrawable)(UlmarDisplaySurfaceBase& surface);
    void (*releaseDrawable)(UlmarDisplaySurfaceBase& surface);
    void (*teardownFrame)(UlmarDisplaySurfaceBase& surface);
    void (*preparePresent)(UlmarDisplaySurfaceBase& surface); // resolves, takes screenshots, fills the system buffer
    void (*present)(UlmarDisplaySurfaceBase& surface);
};

/// Set while a screenshot waits. Whoever presents a frame calls it, with the whole picture bound for reading. It is
/// the main thread's: a graphics worker never sees one, so the shell presents such a frame itself.
inline thread_local void (*gPendingScreenshot)() = nullptr;

/// For a RenderingAPI; null while its library isn't there.
const DisplaySurfaceRoutines* GetDisplaySurfaceRoutines(int api);
void SetDisplaySurfaceRoutines(int api, const DisplaySurfaceRoutines* routines);
