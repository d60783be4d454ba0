#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/GfxDevice/RenderSurface.h"

// The engine's formats as Metal's. Invalid stands for one that Metal lacks.

struct UploadFormatMTL {
    Mtl::PixelFormat pixelFormat;
    TextureFormat dataFormat; // what the pixels are converted to first
};
UploadFormatMTL TextureFormatToMetalPixelFormat(TextureFormat format, bool isSRGB);
Mtl::PixelFormat RenderTextureFormatToMetalPixelFormat(RenderTextureFormat format, bool isSRGB);

constexpr Mtl::PixelFormat DepthFormatToMetalPixelFormat(DepthBufferFormat format) {
    return format == kDepthFormatNone ? Mtl::PixelFormat::Invalid : Mtl::PixelFormat::Depth32Float;
}
constexpr Mtl::PixelFormat DepthFormatToMetalStencilFormat(DepthBufferFormat format) {
    return format == kDepthFormat24 ? Mtl::PixelFormat::Stencil8 : Mtl::PixelFormat::Invalid;
}

/// 0 for a format that no image of the engine has: the GPU converts those first.
TextureFormat MetalPixelFormatToReadbackFormat(Mtl::PixelFormat format);

/// For Mtl::Device::decodePVRTC.
bool DecodePVRTCForMetal(Mtl::PixelFormat format, int width, int height, const uint8_t* blocks, uint8_t* pixels);
