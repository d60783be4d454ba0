#pragma once
#include "Platform/Metal/Layer.h"
#include "Runtime/Screen/DisplaySurface.h"

namespace Mtl {
class CommandQueue;
}

/// A display that Metal draws. The system's colour buffer is the frame's drawable.
struct UlmarDisplaySurfaceMTL : UlmarDisplaySurfaceBase {
    std::shared_ptr<Mtl::Device> device;
    std::shared_ptr<Mtl::CommandQueue> commandQueue; // the main display's queue takes the commands of all displays
    std::unique_ptr<Mtl::Layer> layer;
    std::shared_ptr<Mtl::Drawable> drawable; // held from the start of a frame's rendering to its teardown

    std::shared_ptr<Mtl::Texture> targetColorRT;   // only when the engine doesn't draw at the screen's size
    std::shared_ptr<Mtl::Texture> targetAAColorRT; // only with multisampling
    std::shared_ptr<Mtl::Texture> depthRB, stencilRB;
    Mtl::PixelFormat colorFormat = Mtl::PixelFormat::Invalid; // Invalid until the layer is set up
};

// The main display's objects; null while another graphics library draws.
UlmarDisplaySurfaceMTL* GetMainDisplaySurfaceMTL();
std::shared_ptr<Mtl::Device> GetMetalDevice();
std::shared_ptr<Mtl::CommandQueue> GetMetalCommandQueue();
