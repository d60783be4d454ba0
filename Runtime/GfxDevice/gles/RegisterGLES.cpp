#include "Runtime/GfxDevice/gles/RegisterGLES.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GlesHelper.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"

void RegisterGLES() {
    RegisterGfxDeviceKind(kGfxRendererOpenGLES20, CreateGfxDeviceGLES20);
    RegisterGfxDeviceKind(kGfxRendererOpenGLES30, CreateGfxDeviceGLES30);
    RegisterGlslPrograms();
    RegisterDisplaySurfacesGLES();
}
