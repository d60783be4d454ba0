#pragma once
#include "Platform/Metal/Descriptors.h"

namespace Mtl {
/// How OpenGL ES holds a pixel format.
struct PixelFormatInfo {
    enum Trait : uint8_t {
        kRenderable = 1,
        kUnfiltered = 2,
        kSwapsRedAndBlue = 4, // stored as RGBA, which can be drawn into everywhere
        kCompressed = 8,      // in blocks of 4 by 4 pixels
    };
    PixelFormat format;
    unsigned internalFormat, channels, type;
    int bytes; // per pixel, or per block of a compressed format; 0 if the CPU has no access
    uint8_t traits;

    bool Is(Trait trait) const { return traits & trait; }
};
const PixelFormatInfo* FindPixelFormatInfo(PixelFormat format); // null for an invalid one

struct VertexFormatInfo {
    unsigned type;
    int componentCount;
    int bytes; // 0 for an invalid format
};
VertexFormatInfo GetVertexFormatInfo(VertexFormat format);
} // namespace Mtl
