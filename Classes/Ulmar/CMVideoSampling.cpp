#include "Classes/Ulmar/CMVideoSampling.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"

void InitVideoSampling(CMVideoSampling& sampling) {
    const ScopedDeviceOwnership ownership;
    ReleaseVideoSampling(sampling);
    sampling.cvTextureCache = CreateCVTextureCache();
}

void ReleaseVideoSampling(CMVideoSampling& sampling) {
    const ScopedDeviceOwnership ownership;
    sampling.cvImageBuffer.reset();
    sampling.cvTextureCacheTexture.reset(); // before its cache
    sampling.cvTextureCache.reset();
}

intptr_t SampleVideoBuffer(CMVideoSampling& sampling, const Media::SampleBuffer& buffer, int& width, int& height) {
    const ScopedDeviceOwnership ownership;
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
