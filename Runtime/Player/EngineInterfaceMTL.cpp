#include "Runtime/Player/EngineInterfaceMTL.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"

static RenderSurfaceHandle SetSurface(RenderSurfaceHandle surface, bool isColor, TextureMTL texture,
                                      TextureMTL secondTexture, const RenderSurfaceDescriptionMTL& description) {
    GfxDeviceMetal* device = GetMetalGfxDevice();
    if (!device) return surface;
    if (!surface) {
        surface = new RenderSurfaceMTL;
        surface->colorSurface = isColor;
    }
    device->SetShellSurface(*ToMTL(surface), description, std::move(texture), std::move(secondTexture));
    return surface;
}

RenderSurfaceHandle EngineCreateColorSurfaceMTL(RenderSurfaceHandle surface, TextureMTL texture,
                                                TextureMTL resolveTexture,
                                                const RenderSurfaceDescriptionMTL& description) {
    return SetSurface(surface, true, std::move(texture), std::move(resolveTexture), description);
}

RenderSurfaceHandle EngineCreateDepthSurfaceMTL(RenderSurfaceHandle surface, TextureMTL texture,
                                                TextureMTL stencilTexture,
                                                const RenderSurfaceDescriptionMTL& description) {
    return SetSurface(surface, false, std::move(texture), std::move(stencilTexture), description);
}

RenderSurfaceHandle EngineCreateRenderSurfaceMTL(RenderSurfaceHandle surface, bool isColor,
                                                 const RenderSurfaceDescriptionMTL& description) {
    return SetSurface(surface, isColor, nullptr, nullptr,
                      {description.width, description.height, 1, description.backBuffer});
}

void EngineDestroySurfaceMTL(RenderSurfaceHandle surface) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice(); device && surface)
        device->DestroyRenderSurfaceMTL(ToMTL(surface));
    else
        delete ToMTL(surface);
}

void EngineMarkUntouchedMTL(RenderSurfaceHandle surface) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->MarkUntouchedMTL(surface);
}

bool EngineIsUntouchedMTL(RenderSurfaceHandle surface) {
    return GetMetalGfxDevice() && GetMetalGfxDevice()->IsUntouchedMTL(surface);
}

void EngineStartFrameMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth, int frameIndex) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->StartFrameMTL(color, depth, frameIndex);
}

Mtl::CommandBuffer* EngineCurrentCommandBufferMTL() {
    return GetMetalGfxDevice() ? &GetMetalGfxDevice()->CurrentCommandBufferMTL() : nullptr;
}

std::shared_ptr<Mtl::CommandBuffer> EngineTakeCommandBufferMTL() {
    return GetMetalGfxDevice() ? GetMetalGfxDevice()->TakeCommandBufferMTL() : nullptr;
}

void EngineFrameCompletedMTL(int frameIndex) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->OnFrameCompleted(frameIndex);
}

void EngineSetBackBufferMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->SetBackBufferSurfacesMTL(color, depth);
}

void EngineSetRenderTargetMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->SetRenderTargets(1, &color, depth, 0, 0);
}

void EngineBlitRenderingTargetMTL(const TextureMTL& texture, int targetWidth, int targetHeight, int systemWidth,
                                  int systemHeight) {
    if (GfxDeviceMetal* device = GetMetalGfxDevice())
        device->BlitRenderingTargetMTL(texture, {0, 0, targetWidth, targetHeight}, {0, 0, systemWidth, systemHeight});
}
