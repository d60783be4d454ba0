#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

// How devices come to be, and back after they were lost.

/// The graphics libraries by the numbers that the application's shell gives them.
enum RenderingAPI : int { kRenderingAPIOpenGLES2 = 2, kRenderingAPIOpenGLES3 = 3, kRenderingAPIMetal = 4 };

/// Each back-end says at start-up how its device is made. The function may give null.
using GfxDeviceFactory = GfxDevice* (*)();
void RegisterGfxDeviceKind(GfxRenderer kind, GfxDeviceFactory create);
GfxDevice* CreateGfxDeviceOfKind(GfxRenderer kind); // null for a kind that nobody registered

/// Makes the device that everyone uses. False when there is none for that library. With a ring of some bytes for its
/// commands, it draws on a thread of its own.
bool InitializeGfxDevice(int renderingAPI, uint32_t ringSize = 0);

void SetGfxDevice(GfxDevice* device);

// For a device that runs on a thread of its own, behind another.
enum ClientThreadingMode : int { kNoClient, kClientWithWorker, kClientWithoutWorker };
void SetGfxDeviceCreationFlags(ClientThreadingMode mode);
ClientThreadingMode GetGfxDeviceCreationFlags();
void SetExecutingGfxDevice(GfxDevice* device); // and makes the calling thread the device's
void SetGfxDeviceThreadToCurrent();
bool IsGfxDeviceThread();
void DestroyExecutingGfxDevice();

/// What a lost device takes with it. Whoever owns such things says how to make them again.
enum GraphicsResources : uint32_t {
    kRenderTextureResources = 1,
    kShaderResources = 2,
    kTextureResources = 4,
    kAllGraphicsResources = 7,
};
void RegisterGraphicsResources(GraphicsResources kind, void (*recreate)());
void RecreateGraphicsResources(uint32_t kinds); // textures first, then shaders, then render textures
