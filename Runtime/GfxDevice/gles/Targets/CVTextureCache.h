#pragma once
#include "Platform/Media/PixelBuffer.h"

// Pixel buffers as GPU textures, for video frames and for display surfaces that plug-ins read. Without memory that CPU
// and GPU share, the pixels are uploaded and read back. All calls need a current context of the main display's group.

/// Recycles texture names, so that a stream of frames makes no new textures.
struct CVTextureCache {
    ~CVTextureCache();
    std::vector<uint32_t> spareNames;
};

struct CVTexture {
    ~CVTexture() { cache.spareNames.push_back(name); }
    CVTextureCache& cache; // outlives its textures
    const uint32_t name;
};

std::unique_ptr<CVTextureCache> CreateCVTextureCache(); // null, and printed, without a context
void FlushVideoTextureCache(CVTextureCache* cache);     // keeps one spare name

/// With linear filtering and clamped. Null when the cache or the buffer is null, or the GPU refuses the size.
std::unique_ptr<CVTexture> CreateTextureFromPixelBuffer(CVTextureCache* cache, const Media::PixelBuffer* buffer);
std::shared_ptr<Media::PixelBuffer> CreateBGRAPixelBuffer(int width, int height);
std::unique_ptr<CVTexture> CreatePixelBufferTexture(CVTextureCache* cache, int width, int height,
                                                    std::shared_ptr<Media::PixelBuffer>& buffer);
/// Copies the bound framebuffer, which holds the buffer's texture, back into the buffer.
void ReadFramebufferIntoPixelBuffer(Media::PixelBuffer& buffer);

inline uint32_t GetGLTextureFromCVTextureCache(const CVTexture& texture) { return texture.name; }
inline intptr_t GetNativeTextureFromCVTexture(const CVTexture* texture) {
    return texture ? GetGLTextureFromCVTextureCache(*texture) : 0;
}
/// A buffer's top row comes first, and OpenGL takes the first row for the lowest.
inline bool IsCVTextureFlippedVertically(const CVTexture* texture) { return texture; }
