#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

// Creates the device, and restores its resources after it was lost.

/// The graphics libraries, by the application shell's numbers.
enum RenderingAPI : int { kRenderingAPIOpenGLES2 = 2, kRenderingAPIOpenGLES3 = 3, kRenderingAPIMetal = 4 };

/// Back-ends register at start-up how their device is created. The function may return null.
using GfxDeviceFactory = GfxDevice* (*)();
void RegisterGfxDeviceKind(GfxRenderer kind, GfxDeviceFactory create);
GfxDevice* CreateGfxDeviceOfKind(GfxRenderer kind); // null for a kind that isn't registered

/// Creates the device that GetGfxDevice() returns. Returns false if none can be made for that library. With a ring
/// size, which is in bytes, the device draws on a worker thread that reads its commands from a ring buffer.
bool InitializeGfxDevice(int renderingAPI, uint32_t ringSize = 0);

void SetGfxDevice(GfxDevice* device);

// For a real device behind a client (threaded/GfxDeviceClient.h).
enum ClientThreadingMode : int { kNoClient, kClientWithWorker, kClientWithoutWorker };
void SetGfxDeviceCreationFlags(ClientThreadingMode mode);
ClientThreadingMode GetGfxDeviceCreationFlags();
void SetExecutingGfxDevice(GfxDevice* device); // also calls SetGfxDeviceThreadToCurrent
void SetGfxDeviceThreadToCurrent();
bool IsGfxDeviceThread();
void DestroyExecutingGfxDevice();

/// Resources that are lost with the device. Their owners register how to create them again.
enum GraphicsResources : uint32_t {
    kRenderTextureResources = 1,
    kShaderResources = 2,
    kTextureResources = 4,
    kAllGraphicsResources = 7,
};
void RegisterGraphicsResources(GraphicsResources kind, void (*recreate)());
void RecreateGraphicsResources(uint32_t kinds); // GraphicsResources flags; textures first, render textures last
