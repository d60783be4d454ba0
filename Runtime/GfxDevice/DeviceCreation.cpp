#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/WaitingDraws.h"
#include "Runtime/GfxDevice/threaded/ClientCreation.h"
#include <iterator>

static GfxDeviceFactory s_DeviceFactories[kGfxRendererMetal + 1];
static GfxDevice* s_Device;
static GfxDevice* s_ExecutingDevice;
static ThreadID s_DeviceThread;
static ClientThreadingMode s_ThreadingMode = kNoClient;
static thread_local void (*s_PerformWaitingDraws)();

void RegisterGfxDeviceKind(GfxRenderer kind, GfxDeviceFactory create) { s_DeviceFactories[kind] = create; }

GfxDevice* CreateGfxDeviceOfKind(GfxRenderer kind) {
    return s_DeviceFactories[kind] ? s_DeviceFactories[kind]() : nullptr;
}

static GfxRenderer GetRendererOf(int renderingAPI) {
    switch (renderingAPI) {
    case kRenderingAPIOpenGLES2: return kGfxRendererOpenGLES20;
    case kRenderingAPIOpenGLES3: return kGfxRendererOpenGLES30;
    case kRenderingAPIMetal: return kGfxRendererMetal;
    }
    return kGfxRendererNone;
}

bool InitializeGfxDevice(int renderingAPI, uint32_t ringSize) {
    const uint32_t flags = ringSize ? kClientThreaded : kClientRealDeviceOnly;
    SetGfxDevice(CreateClientGfxDevice(GetRendererOf(renderingAPI), flags, ringSize));
    UpdateDeferredLightingCap(gGraphicsCaps);
    return HasGfxDevice();
}

GfxDevice& GetGfxDevice() {
    if (s_PerformWaitingDraws) [[unlikely]]
        s_PerformWaitingDraws();
    return *s_Device;
}
void SetWaitingDraws(void (*perform)()) { s_PerformWaitingDraws = perform; }
bool HasGfxDevice() { return s_Device; }
void SetGfxDevice(GfxDevice* device) { s_Device = device; }

GfxDevice& GetExecutingGfxDevice() { return s_ExecutingDevice ? *s_ExecutingDevice : *s_Device; }
void SetExecutingGfxDevice(GfxDevice* device) {
    s_ExecutingDevice = device;
    SetGfxDeviceThreadToCurrent();
}
void SetGfxDeviceThreadToCurrent() { s_DeviceThread = CurrentThreadID(); }
bool IsGfxDeviceThread() { return s_DeviceThread == CurrentThreadID(); }
void DestroyExecutingGfxDevice() {
    delete s_ExecutingDevice;
    s_ExecutingDevice = nullptr;
}

void SetGfxDeviceCreationFlags(ClientThreadingMode mode) { s_ThreadingMode = mode; }
ClientThreadingMode GetGfxDeviceCreationFlags() { return s_ThreadingMode; }

static constexpr GraphicsResources kRecreationOrder[] = {kTextureResources, kShaderResources, kRenderTextureResources};
static void (*s_Recreate[std::size(kRecreationOrder)])();

void RegisterGraphicsResources(GraphicsResources kind, void (*recreate)()) {
    for (size_t i = 0; i < std::size(kRecreationOrder); ++i)
        if (kRecreationOrder[i] == kind) s_Recreate[i] = recreate;
}
void RecreateGraphicsResources(uint32_t kinds) {
    for (size_t i = 0; i < std::size(kRecreationOrder); ++i)
        if (kinds & kRecreationOrder[i] && s_Recreate[i]) s_Recreate[i]();
}
