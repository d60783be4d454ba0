#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/GfxDevice/RenderSurface.h"

// Translates the engine's formats to Metal's. Invalid means that Metal lacks the format.

struct UploadFormatMTL {
    Mtl::PixelFormat pixelFormat;
    TextureFormat dataFormat; // images are converted to it before the upload
};
UploadFormatMTL TextureFormatToMetalPixelFormat(TextureFormat format, bool isSRGB);
Mtl::PixelFormat RenderTextureFormatToMetalPixelFormat(RenderTextureFormat format, bool isSRGB);

constexpr Mtl::PixelFormat DepthFormatToMetalPixelFormat(DepthBufferFormat format) {
    return format == kDepthFormatNone ? Mtl::PixelFormat::Invalid : Mtl::PixelFormat::Depth32Float;
}
constexpr Mtl::PixelFormat DepthFormatToMetalStencilFormat(DepthBufferFormat format) {
    return format == kDepthFormat24 ? Mtl::PixelFormat::Stencil8 : Mtl::PixelFormat::Invalid;
}

/// Returns 0 if the engine has no such image format: the GPU has to convert the pixels first.
TextureFormat MetalPixelFormatToReadbackFormat(Mtl::PixelFormat format);

/// For Mtl::Device::decodePVRTC.
bool DecodePVRTCForMetal(Mtl::PixelFormat format, int width, int height, const uint8_t* blocks, uint8_t* pixels);
