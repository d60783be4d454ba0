#include "Runtime/GfxDevice/metal/RegisterMetal.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"

void RegisterMetal() {
    RegisterGfxDeviceKind(kGfxRendererMetal, CreateGfxDeviceMetal);
    RegisterGpuProgramKind(kGfxRendererMetal, [](std::string_view text, CreateGpuProgramOutput&) -> GpuProgram* {
        return GpuProgramMetal::Create(text).release();
    });
}
