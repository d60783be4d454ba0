/*
 * Turns each video frame into a texture by one of two ways: a copy into a Metal texture when there
 * is a Metal device, otherwise a texture made through the cache. Init comes before the first
 * sample and Release after the last. The functions that change the sampling hold the device's
 * ownership while they do so.
 */
#include "Classes/Ulmar/CMVideoSampling.h"
#include "Platform/Metal/Texture.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"

void InitVideoSampling(CMVideoSampling& sampling) {
    const ScopedDeviceOwnership ownership;
    // Releasing first makes a repeated call start afresh. It takes the ownership again while it is
    // held here, so ownership has to nest.
    ReleaseVideoSampling(sampling);
    if (!GetMetalDevice()) sampling.cvTextureCache = CreateCVTextureCache();
}

void ReleaseVideoSampling(CMVideoSampling& sampling) {
    const ScopedDeviceOwnership ownership;
    sampling.cvImageBuffer.reset();
    sampling.metalTexture.reset();
    sampling.cvTextureCacheTexture.reset(); // must go before its cache
    sampling.cvTextureCache.reset();
}

static void CopyIntoMetalTexture(std::shared_ptr<Mtl::Texture>& texture, const Media::PixelBuffer& image) {
    const Mtl::TextureDescriptor shape = {Mtl::TextureType::Type2D, Mtl::PixelFormat::BGRA8Unorm, image.width,
                                          image.height};
    // The texture is reused while the frame size stays the same; a change from 640x480 to 1280x720
    // makes a new one.
    if (!texture || texture->GetDescriptor() != shape) texture = Mtl::Texture::Create(GetMetalDevice(), shape);
    if (texture)
        texture->ReplaceRegion({0, 0, image.width, image.height}, 0, 0, image.GetRow(0), int(image.bytesPerRow));
}

intptr_t SampleVideoBuffer(CMVideoSampling& sampling, const Media::SampleBuffer& buffer, int& width, int& height) {
    const ScopedDeviceOwnership ownership;
    sampling.cvImageBuffer = buffer.image;
    width = buffer.image->width;
    height = buffer.image->height;
    if (GetMetalDevice()) CopyIntoMetalTexture(sampling.metalTexture, *buffer.image);
    // The previous texture is let go before the flush, so that the cache can reclaim what it used.
    sampling.cvTextureCacheTexture.reset();
    FlushVideoTextureCache(sampling.cvTextureCache.get());
    sampling.cvTextureCacheTexture = CreateTextureFromPixelBuffer(sampling.cvTextureCache.get(), buffer.image.get());
    return GetLastSampledVideoTexture(sampling);
}

intptr_t GetLastSampledVideoTexture(const CMVideoSampling& sampling) {
    // A Metal texture takes precedence; its object pointer serves as the native name.
    if (sampling.metalTexture) return reinterpret_cast<intptr_t>(sampling.metalTexture.get());
    return GetNativeTextureFromCVTexture(sampling.cvTextureCacheTexture.get());
}

bool IsSampledVideoFlipped(const CMVideoSampling& sampling) {
    return sampling.metalTexture || IsCVTextureFlippedVertically(sampling.cvTextureCacheTexture.get());
}
