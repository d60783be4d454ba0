#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Objects/ClassRegistry.h"

class RenderTexture;

/// Lends render textures for one step of drawing, and keeps them for the next who asks for the same:
///     RenderTexture* buffer = GetRenderBufferManager().GetTempBuffer(kCameraSize, kCameraSize, kDepthFormat24, ...);
///     ...
///     GetRenderBufferManager().ReleaseTempBuffer(buffer);
class RenderBufferManager : public Labeled<MemLabel::Manager> {
public:
    /// Sides as large as what the current camera draws, and parts of that.
    static constexpr int kCameraSize = -1, kHalfCameraSize = -2, kQuarterCameraSize = -4;
    enum CreationFlags : uint32_t { kCubeMap = 1, kContentsNotKept = 2, kDepthOption = 4 };
    enum ReadWrite : int { kDefaultColors, kLinearColors, kSRGBColors };

    /// Null when there can't be one, or there is no camera to take the size from.
    RenderTexture* GetTempBuffer(int width, int height, DepthBufferFormat depthFormat, RenderTextureFormat colorFormat,
                                 uint32_t creationFlags, ReadWrite readWrite, int antiAliasing);
    void ReleaseTempBuffer(RenderTexture* texture); // null is fine
    void GarbageCollect(int maxAge); // once a frame: destroys those that were free for more frames than that
    void Cleanup();                  // destroys them all, also those that somebody has

private:
    struct Request;
    struct FreeBuffer {
        int releaseFrame;
        InstanceID texture; // it may have been destroyed
    };
    RenderTexture* TakeFreeBuffer(const Request& request);
    RenderTexture* CreateBuffer(const Request& request);

    Vector<FreeBuffer, MemLabel::Manager> m_Free; // the first were released first
    Vector<InstanceID, MemLabel::Manager> m_InUse;
    int m_CreatedCount = 0;
    int m_Frame = 0;
};

RenderBufferManager& GetRenderBufferManager(); // from the engine's start to its end
void CreateRenderBufferManager();
void DestroyRenderBufferManager();
