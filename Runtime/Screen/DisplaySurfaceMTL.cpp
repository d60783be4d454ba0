#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Runtime/Screen/Shell.h"

UlmarDisplaySurfaceMTL* GetMainDisplaySurfaceMTL() {
    return dynamic_cast<UlmarDisplaySurfaceMTL*>(GetMainDisplaySurface());
}

std::shared_ptr<Mtl::Device> GetMetalDevice() {
    const UlmarDisplaySurfaceMTL* surface = GetMainDisplaySurfaceMTL();
    return surface ? surface->device : nullptr;
}

std::shared_ptr<Mtl::CommandQueue> GetMetalCommandQueue() {
    const UlmarDisplaySurfaceMTL* surface = GetMainDisplaySurfaceMTL();
    return surface ? surface->commandQueue : nullptr;
}
