#pragma once
#include "Runtime/GfxDevice/gles/Targets/CVTextureCache.h"

namespace Mtl {
class Texture;
}

/// Turns a stream of video frames into textures, and holds the last frame while its texture is in use.
struct CMVideoSampling {
    std::unique_ptr<CVTextureCache> cvTextureCache;
    std::unique_ptr<CVTexture> cvTextureCacheTexture;
    std::shared_ptr<Media::PixelBuffer> cvImageBuffer;
    std::shared_ptr<Mtl::Texture> metalTexture; // in place of the cache and its texture, while Metal draws
};

void InitVideoSampling(CMVideoSampling& sampling);
void ReleaseVideoSampling(CMVideoSampling& sampling);

/// Makes the frame's picture a texture, and returns its native name; 0 if that fails.
intptr_t SampleVideoBuffer(CMVideoSampling& sampling, const Media::SampleBuffer& buffer, int& width, int& height);
intptr_t GetLastSampledVideoTexture(const CMVideoSampling& sampling);
bool IsSampledVideoFlipped(const CMVideoSampling& sampling); // true if the first row is the picture's top

constexpr bool IsTextureCacheOSFlagSet() { return true; } // every system that the shell runs on has the cache
