#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Objects/ClassRegistry.h"

class RenderTexture;

/// A pool of temporary render textures, which are reused when the same size and formats are requested again:
///     RenderTexture* buffer = GetRenderBufferManager().GetTempBuffer(kCameraSize, kCameraSize, kDepthFormat24, ...);
///     ...
///     GetRenderBufferManager().ReleaseTempBuffer(buffer);
class RenderBufferManager : public Labeled<MemLabel::Manager> {
public:
    /// For width and height: the size of the current camera's viewport, or a fraction of it.
    static constexpr int kCameraSize = -1, kHalfCameraSize = -2, kQuarterCameraSize = -4;
    enum CreationFlags : uint32_t { kCubeMap = 1, kContentsNotKept = 2, kDepthOption = 4 };
    enum ReadWrite : int { kDefaultColors, kLinearColors, kSRGBColors };

    /// Returns null for an impossible size or sample count, or without a camera to take the size from.
    RenderTexture* GetTempBuffer(int width, int height, DepthBufferFormat depthFormat, RenderTextureFormat colorFormat,
                                 uint32_t creationFlags, ReadWrite readWrite, int antiAliasing);
    void ReleaseTempBuffer(RenderTexture* texture); // null is ignored
    void GarbageCollect(int maxAge); // once a frame: destroys textures that were free for more than maxAge frames
    void Cleanup();                  // destroys all textures, even those in use

private:
    struct Request;
    struct FreeBuffer {
        int releaseFrame;
        InstanceID texture; // may have been destroyed meanwhile
    };
    RenderTexture* TakeFreeBuffer(const Request& request);
    RenderTexture* CreateBuffer(const Request& request);

    Vector<FreeBuffer, MemLabel::Manager> m_Free; // in the order of their release
    Vector<InstanceID, MemLabel::Manager> m_InUse;
    int m_CreatedCount = 0;
    int m_Frame = 0;
};

RenderBufferManager& GetRenderBufferManager(); // exists from the engine's start to its end
void CreateRenderBufferManager();
void DestroyRenderBufferManager();
