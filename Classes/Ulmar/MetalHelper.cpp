/*
 * Fills a table of routines through which the engine manages a display's Metal textures and its
 * frames. Setup has an order: the system surface fixes the colour format, the target and depth
 * textures follow, and the engine's handles are built over them. During a frame a drawable is put
 * behind the colour handles, the picture is stretched over it if the target is a texture of its
 * own, and presenting is queued on the command buffer before teardown commits it. Displays share
 * the device and the frame count, and keep the rest of their state in their own surface.
 */
#include "Classes/Ulmar/MetalHelper.h"
#include "Classes/ShellAssert.h"
#include "Platform/App/View.h"
#include "Platform/Metal/CommandBuffer.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Texture.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Player/EngineInterfaceMTL.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Runtime/Screen/Shell.h"

// The textures of a display. The engine draws straight into the layer's drawable, or at another size into a target
// that is then stretched over it. With several samples it draws into a texture that resolves into either.

namespace {
using Surface = UlmarDisplaySurfaceMTL;
// The cast is unchecked. It holds as long as the surface came from Create.
Surface& ToMetal(UlmarDisplaySurfaceBase& surface) { return static_cast<Surface&>(surface); }

std::shared_ptr<Mtl::Device> s_Device;
std::atomic<int> s_FrameCount;

// A setting of 0 counts as one sample, so 0 and 1 both mean no multisampling.
int GetSampleCount(const Surface& surface) { return std::max(surface.msaaSamples, 1); }
RenderSurfaceDescriptionMTL DescribeSystem(const Surface& surface) {
    return {int(surface.systemWidth), int(surface.systemHeight), 1, true};
}
RenderSurfaceDescriptionMTL DescribeTarget(const Surface& surface) {
    return {int(surface.targetWidth), int(surface.targetHeight), GetSampleCount(surface), true};
}

// Gives null before CreateRenderingMTL has found a device, after ReleaseRenderingMTL, and for a
// view without a layer. Displays share the device, but each has its own command queue.
UlmarDisplaySurfaceBase* Create(App::View& view) {
    if (!s_Device || !view.GetLayer()) return nullptr;
    auto* surface = new Surface;
    surface->device = s_Device;
    surface->commandQueue = std::make_shared<Mtl::CommandQueue>(s_Device);
    surface->layer = std::make_unique<Mtl::Layer>(s_Device, *view.GetLayer());
    return surface;
}

// Textures

void CreateSystemSurfaceMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    // The held drawable has the old size. Dropping it makes the next AcquireDrawableMTL ask the
    // layer for one of the new size.
    surface.drawable = nullptr;
    // NewTargetTexture is later given this format for the colour targets, so this routine has to
    // run before CreateTargetSurfaceMTL. The entry hasSystemSurface tests the same field.
    surface.colorFormat = surface.layer->pixelFormat = Mtl::PixelFormat::BGRA8Unorm;
    surface.layer->SetDrawableSize(int(surface.systemWidth), int(surface.systemHeight),
                                   GetGfxDeviceCreationFlags() == kClientWithWorker);
}

std::shared_ptr<Mtl::Texture> NewTargetTexture(const Surface& surface, Mtl::PixelFormat format, int samples,
                                               const char* label) {
    // Metal rejects a texture without width or height, so a target of size zero leaves the field
    // null.
    if (!surface.targetWidth || !surface.targetHeight) return nullptr;
    const auto type = samples > 1 ? Mtl::TextureType::Type2DMultisample : Mtl::TextureType::Type2D;
    auto texture = Mtl::Texture::Create(
        surface.device, {type, format, int(surface.targetWidth), int(surface.targetHeight), 1, 1, samples});
    if (texture) texture->label = label;
    return texture;
}

/// There is no texture cache for Metal: useCVTextureCache gives a plain target.
void CreateTargetSurfaceMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    surface.targetColorRT = surface.targetAAColorRT = nullptr;
    // With a target of 1000 x 500 on a system surface of 2000 x 1000, the engine draws into
    // targetColorRT. With equal sizes and no useCVTextureCache the field stays null, which the
    // other routines take to mean drawing straight into the drawable.
    const bool hasOwnSize = surface.targetWidth != surface.systemWidth || surface.targetHeight != surface.systemHeight;
    if (hasOwnSize || surface.useCVTextureCache)
        surface.targetColorRT = NewTargetTexture(surface, surface.colorFormat, 1, "targetColorRT");
    if (const int samples = GetSampleCount(surface); samples > 1)
        surface.targetAAColorRT = NewTargetTexture(surface, surface.colorFormat, samples, "targetAAColorRT");
}

void CreateSharedDepthbufferMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    // Metal wants the same sample count in all attachments of a pass, so depth and stencil take
    // theirs from GetSampleCount, as the multisampled colour texture does.
    surface.depthRB = NewTargetTexture(surface, Mtl::PixelFormat::Depth32Float, GetSampleCount(surface), "depthRB");
    surface.stencilRB = NewTargetTexture(surface, Mtl::PixelFormat::Stencil8, GetSampleCount(surface), "stencilRB");
}

// Surfaces of the engine

/// Writes only changed handles: with a threaded device, the main thread reads them while the worker draws.
void Keep(RenderSurfaceHandle& handle, RenderSurfaceHandle surface) {
    if (handle != surface) handle = surface;
}

/// Makes the colour surfaces stand for the current drawable. Without one they are placeholders.
void UpdateColorSurfaces(Surface& surface) {
    const std::shared_ptr<Mtl::Texture> shown = surface.drawable ? surface.drawable->texture : nullptr;
    const std::shared_ptr<Mtl::Texture>& resolved = surface.targetColorRT ? surface.targetColorRT : shown;
    const std::shared_ptr<Mtl::Texture>& samples = surface.targetAAColorRT;
    // With 4 samples and a target of its own size, the engine draws into targetAAColorRT and
    // resolves into targetColorRT. With 4 samples alone it resolves into the drawable. With one
    // sample it draws into the target or the drawable, and nothing is resolved.
    Keep(surface.renderColorBuffer, EngineCreateColorSurfaceMTL(surface.renderColorBuffer, samples ? samples : resolved,
                                                                samples ? resolved : nullptr, DescribeTarget(surface)));
    // Without targetColorRT the render surface already ends in the drawable, so there is no second
    // colour surface to keep up to date.
    if (surface.targetColorRT)
        Keep(surface.systemColorBuffer,
             EngineCreateColorSurfaceMTL(surface.systemColorBuffer, shown, nullptr, DescribeSystem(surface)));
}

void DestroySystemEngineSurfaces(Surface& surface) {
    // The exchange clears the field before the engine destroys the surface, so the display no
    // longer holds a handle that is being destroyed.
    EngineDestroySurfaceMTL(std::exchange(surface.systemColorBuffer, nullptr));
    EngineDestroySurfaceMTL(std::exchange(surface.systemDepthBuffer, nullptr));
}

void CreateEngineSurfacesMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    // Usually no drawable is held yet after a change of size, so what should show the drawable
    // starts as a placeholder. AcquireDrawableMTL fills it in later.
    UpdateColorSurfaces(surface);
    surface.renderDepthBuffer = EngineCreateDepthSurfaceMTL(surface.renderDepthBuffer, surface.depthRB,
                                                            surface.stencilRB, DescribeTarget(surface));
    // The stretch in PreparePresentMTL binds a colour and a depth surface of system size. When the
    // target loses its own texture, the pair left from the earlier setup is destroyed.
    if (surface.targetColorRT)
        surface.systemDepthBuffer =
            EngineCreateRenderSurfaceMTL(surface.systemDepthBuffer, false, DescribeSystem(surface));
    else
        DestroySystemEngineSurfaces(surface);
}

void DestroyEngineSurfacesMTL(Surface& surface) {
    EngineDestroySurfaceMTL(std::exchange(surface.renderColorBuffer, nullptr));
    EngineDestroySurfaceMTL(std::exchange(surface.renderDepthBuffer, nullptr));
    DestroySystemEngineSurfaces(surface);
}

void Destroy(UlmarDisplaySurfaceBase* surface) {
    DestroyEngineSurfacesMTL(ToMetal(*surface));
    delete surface;
}

// Frames

void PrepareFrameRenderingMTL(UlmarDisplaySurfaceBase& main) {
    // The first frame gets number 1. TeardownRenderingMTL reads the same counter, so it must run
    // before the next frame starts here.
    EngineStartFrameMTL(main.renderColorBuffer, main.renderDepthBuffer, ++s_FrameCount);
}

/// A display that has a drawable keeps it: something may be drawn in it already.
void AcquireDrawableMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    const bool isNew = !surface.drawable;
    if (isNew) surface.drawable = surface.layer->NextDrawable();
    // The layer may have no drawable to give. The colour surfaces then stay as they are, and
    // PresentMTL skips this display.
    if (!surface.drawable) return;
    // This may replace the colour handle, so it comes before the handles are marked and passed on
    // as the back buffer.
    UpdateColorSurfaces(surface);
    // Only a new drawable is marked. Marking one that was kept would make PresentMTL drop what has
    // been drawn in it.
    if (isNew)
        for (RenderSurfaceHandle each : {surface.renderColorBuffer, surface.renderDepthBuffer})
            EngineMarkUntouchedMTL(each);
    if (&surface == GetMainDisplaySurface())
        EngineSetBackBufferMTL(surface.renderColorBuffer, surface.renderDepthBuffer);
}

void ReleaseDrawableMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    // Without a drawable the surfaces are placeholders already, so there is nothing to undo.
    if (!std::exchange(surface.drawable, nullptr)) return;
    UpdateColorSurfaces(surface);
    if (&surface == GetMainDisplaySurface())
        EngineSetBackBufferMTL(surface.renderColorBuffer, surface.renderDepthBuffer);
}

void PreparePresentMTL(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToMetal(base);
    // The callback runs while the render surfaces are bound, before the stretch binds the system
    // ones.
    if (surface.allowScreenshot && gPendingScreenshot) {
        EngineSetRenderTargetMTL(surface.renderColorBuffer, surface.renderDepthBuffer);
        gPendingScreenshot();
    }
    // For example, a target of 1000 x 500 is stretched over a drawable of 2000 x 1000. Without a
    // target texture this step falls away, as the picture goes to the drawable directly or by the
    // resolve.
    if (surface.targetColorRT) {
        SHELL_ASSERT(surface.systemColorBuffer && surface.systemDepthBuffer,
                     "surface->systemColorBuffer != 0 && surface->systemDepthBuffer != 0");
        EngineSetRenderTargetMTL(surface.systemColorBuffer, surface.systemDepthBuffer);
        EngineBlitRenderingTargetMTL(surface.targetColorRT, int(surface.targetWidth), int(surface.targetHeight),
                                     int(surface.systemWidth), int(surface.systemHeight));
    }
    NotifyFrameResolved();
}

/// A display that no camera has drawn to in this frame keeps its old picture.
void PresentMTL(UlmarDisplaySurfaceBase& base) {
    const Surface& surface = ToMetal(base);
    Mtl::CommandBuffer* commands = EngineCurrentCommandBufferMTL();
    // Metal takes a present request only before the buffer is committed, so this must run before
    // TeardownRenderingMTL. The untouched mark was set when the drawable was acquired.
    if (commands && surface.drawable && !EngineIsUntouchedMTL(surface.renderColorBuffer))
        commands->PresentDrawable(surface.drawable);
}

void TeardownRenderingMTL(UlmarDisplaySurfaceBase&) {
    const std::shared_ptr<Mtl::CommandBuffer> commands = EngineTakeCommandBufferMTL();
    if (!commands) return;
    // The handler has to be added before the commit. It copies the number now, as the GPU may
    // finish later: frame 7 is still reported as 7 when the counter stands at 8.
    commands->AddCompletedHandler([frameIndex = s_FrameCount.load()] { EngineFrameCompletedMTL(frameIndex); });
    commands->Commit();
}

constexpr DisplaySurfaceRoutines kRoutines = {
    .initRendering = [] {},
    .create = Create,
    .supportsMSAA = [] { return true; },
    .hasSystemSurface =
        [](const UlmarDisplaySurfaceBase& surface) {
            return static_cast<const Surface&>(surface).colorFormat != Mtl::PixelFormat::Invalid;
        },
    .createSystemSurface = CreateSystemSurfaceMTL,
    .createTargetSurface = CreateTargetSurfaceMTL,
    .createSharedDepthbuffer = CreateSharedDepthbufferMTL,
    .createEngineSurfaces = CreateEngineSurfacesMTL,
    .destroy = Destroy,
    .prepareFrame = PrepareFrameRenderingMTL,
    .acquireDrawable = AcquireDrawableMTL,
    .releaseDrawable = ReleaseDrawableMTL,
    .teardownFrame = TeardownRenderingMTL,
    .preparePresent = PreparePresentMTL,
    .present = PresentMTL,
};
} // namespace

bool CreateRenderingMTL() {
    s_Device = Mtl::CreateSystemDefaultDevice();
    // Without a device the routines are not installed.
    if (s_Device) SetDisplaySurfaceRoutines(kRenderingAPIMetal, &kRoutines);
    return s_Device != nullptr;
}

// Create returns null from here on, until CreateRenderingMTL makes a device again.
void ReleaseRenderingMTL() { s_Device = nullptr; }
