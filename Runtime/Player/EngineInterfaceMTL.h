#pragma once
#include "Runtime/GfxDevice/metal/Targets/RenderSurfaceMTL.h"

namespace Mtl {
class CommandBuffer;
}

// Called by the shell while Metal draws, on the thread that has the device. Without a Metal device these do nothing.

// Null makes a new surface. A surface from an earlier call gets the new textures, and is returned.
RenderSurfaceHandle EngineCreateColorSurfaceMTL(RenderSurfaceHandle surface, std::shared_ptr<Mtl::Texture> texture,
                                                std::shared_ptr<Mtl::Texture> resolveTexture,
                                                const RenderSurfaceDescriptionMTL& description);
RenderSurfaceHandle EngineCreateDepthSurfaceMTL(RenderSurfaceHandle surface, std::shared_ptr<Mtl::Texture> texture,
                                                std::shared_ptr<Mtl::Texture> stencilTexture,
                                                const RenderSurfaceDescriptionMTL& description);
/// A placeholder, without a texture.
RenderSurfaceHandle EngineCreateRenderSurfaceMTL(RenderSurfaceHandle surface, bool isColor,
                                                 const RenderSurfaceDescriptionMTL& description);
void EngineDestroySurfaceMTL(RenderSurfaceHandle surface);
// An untouched surface has an earlier frame's picture, which counts as black until something is drawn into it.
void EngineMarkUntouchedMTL(RenderSurfaceHandle surface);
bool EngineIsUntouchedMTL(RenderSurfaceHandle surface);

void EngineStartFrameMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth, int frameIndex);
Mtl::CommandBuffer* EngineCurrentCommandBufferMTL();
std::shared_ptr<Mtl::CommandBuffer> EngineTakeCommandBufferMTL(); // for the shell to commit; null when there is none
void EngineFrameCompletedMTL(int frameIndex);                     // on any thread

void EngineSetBackBufferMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth);
void EngineSetRenderTargetMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth);
/// Stretches the texture over the render target.
void EngineBlitRenderingTargetMTL(const std::shared_ptr<Mtl::Texture>& texture, int targetWidth, int targetHeight,
                                  int systemWidth, int systemHeight);
