#include "Classes/Ulmar/CMVideoSampling.h"

void InitVideoSampling(CMVideoSampling& sampling) {
    ReleaseVideoSampling(sampling);
    sampling.cvTextureCache = CreateCVTextureCache();
}

void ReleaseVideoSampling(CMVideoSampling& sampling) {
    sampling.cvImageBuffer.reset();
    sampling.cvTextureCacheTexture.reset(); // before its cache
    sampling.cvTextureCache.reset();
}

intptr_t SampleVideoBuffer(CMVideoSampling& sampling, const Media::SampleBuffer& buffer, int& width, int& height) {
    sampling.cvImageBuffer = buffer.image;
    width = buffer.image->width;
    height = buffer.image->height;
    sampling.cvTextureCacheTexture.reset();
    FlushVideoTextureCache(sampling.cvTextureCache.get());
    sampling.cvTextureCacheTexture = CreateTextureFromPixelBuffer(sampling.cvTextureCache.get(), buffer.image.get());
    return GetLastSampledVideoTexture(sampling);
}

intptr_t GetLastSampledVideoTexture(const CMVideoSampling& sampling) {
    return GetNativeTextureFromCVTexture(sampling.cvTextureCacheTexture.get());
}
