#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

// Descriptors, from which the objects of the Metal layer are made. Enumerators have the interface's published numbers.

namespace Mtl {
class Function;
class Texture;

constexpr int kMaxColorAttachments = 4, kMaxVertexAttributes = 16, kMaxBuffers = 8, kMaxTextures = 16;

// clang-format off
enum class PixelFormat : uint16_t {
    Invalid = 0,
    A8Unorm = 1, R8Unorm = 10, R8Unorm_sRGB = 11, R16Unorm = 20, R16Float = 25,
    B5G6R5Unorm = 40, A1BGR5Unorm = 41, ABGR4Unorm = 42,
    R32Sint = 53, R32Float = 55, RG16Float = 65,
    RGBA8Unorm = 70, RGBA8Unorm_sRGB = 71, BGRA8Unorm = 80, BGRA8Unorm_sRGB = 81,
    RGB10A2Unorm = 90, RG11B10Float = 92,
    RG32Sint = 103, RG32Float = 105, RGBA16Float = 115, RGBA32Sint = 123, RGBA32Float = 125,
    PVRTC_RGB_2BPP = 160, PVRTC_RGB_2BPP_sRGB, PVRTC_RGB_4BPP, PVRTC_RGB_4BPP_sRGB,
    PVRTC_RGBA_2BPP, PVRTC_RGBA_2BPP_sRGB, PVRTC_RGBA_4BPP, PVRTC_RGBA_4BPP_sRGB,
    EAC_R11Unorm = 170, EAC_R11Snorm = 172, EAC_RG11Unorm = 174, EAC_RG11Snorm = 176,
    EAC_RGBA8 = 178, EAC_RGBA8_sRGB, ETC2_RGB8, ETC2_RGB8_sRGB, ETC2_RGB8A1, ETC2_RGB8A1_sRGB,
    Depth32Float = 252, Stencil8 = 253,
};
enum class VertexFormat : uint8_t {
    Invalid = 0,
    UChar4Normalized = 9, Char2Normalized, Char3Normalized, Char4Normalized,
    Half2 = 25, Half3, Half4, Float, Float2, Float3, Float4,
};
enum class BlendFactor : uint8_t {
    Zero, One, SourceColor, OneMinusSourceColor, SourceAlpha, OneMinusSourceAlpha,
    DestinationColor, OneMinusDestinationColor, DestinationAlpha, OneMinusDestinationAlpha, SourceAlphaSaturated,
};
enum class StencilOperation : uint8_t {
    Keep, Zero, Replace, IncrementClamp, DecrementClamp, Invert, IncrementWrap, DecrementWrap,
};
// clang-format on
enum class BlendOperation : uint8_t { Add, Subtract, ReverseSubtract, Min, Max };
enum class CompareFunction : uint8_t { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class CullMode : uint8_t { None, Front, Back };
enum class Winding : uint8_t { Clockwise, CounterClockwise };
enum class TriangleFillMode : uint8_t { Fill, Lines };
enum class PrimitiveType : uint8_t { Point, Line, LineStrip, Triangle, TriangleStrip };
enum class TextureType : uint8_t { Type2D = 2, Type2DMultisample = 4, TypeCube = 5, Type3D = 7 };
enum class MinMagFilter : uint8_t { Nearest, Linear };
enum class MipFilter : uint8_t { NotMipmapped, Nearest, Linear };
enum class AddressMode : uint8_t { ClampToEdge = 0, Repeat = 2 };
enum class StepFunction : uint8_t { Constant, PerVertex };
enum class LoadAction : uint8_t { DontCare, Load, Clear };
enum class StoreAction : uint8_t { DontCare, Store, MultisampleResolve };
enum class Stage : uint8_t { Vertex, Fragment };
enum ColorWriteMask : uint8_t { kAlphaMask = 1, kBlueMask = 2, kGreenMask = 4, kRedMask = 8, kAllMask = 15 };

constexpr bool IsPVRTC(PixelFormat format) {
    return format >= PixelFormat::PVRTC_RGB_2BPP && format <= PixelFormat::PVRTC_RGBA_4BPP_sRGB;
}
constexpr bool IsInteger(PixelFormat format) {
    return format == PixelFormat::R32Sint || format == PixelFormat::RG32Sint || format == PixelFormat::RGBA32Sint;
}

struct Error {
    std::string description, failureReason;
};

/// In pixels. Row 0 is the top of what is drawn, and lies at texture coordinate 0.
struct Region {
    int x = 0, y = 0, width = 0, height = 0;
    int z = 0; // layer of a 3D texture
};

struct TextureDescriptor {
    TextureType textureType = TextureType::Type2D;
    PixelFormat pixelFormat = PixelFormat::Invalid;
    int width = 1, height = 1, depth = 1;
    int mipmapLevelCount = 1;
    int sampleCount = 1;

    bool operator==(const TextureDescriptor&) const = default;
};

struct SamplerDescriptor {
    MinMagFilter minFilter = MinMagFilter::Nearest, magFilter = MinMagFilter::Nearest;
    MipFilter mipFilter = MipFilter::NotMipmapped;
    AddressMode addressMode = AddressMode::ClampToEdge; // used for all three axes
    int maxAnisotropy = 1;
    std::string label = {};
};

struct StencilDescriptor {
    CompareFunction stencilCompareFunction = CompareFunction::Always;
    StencilOperation stencilFailureOperation = StencilOperation::Keep;
    StencilOperation depthFailureOperation = StencilOperation::Keep;
    StencilOperation depthStencilPassOperation = StencilOperation::Keep;
    uint8_t readMask = 255, writeMask = 255;
};

struct DepthStencilDescriptor {
    CompareFunction depthCompareFunction = CompareFunction::Always;
    bool depthWriteEnabled = false;
    StencilDescriptor frontFaceStencil = {}, backFaceStencil = {};
    std::string label = {};
};

struct VertexDescriptor {
    struct Attribute {
        VertexFormat format = VertexFormat::Invalid;
        int offset = 0, bufferIndex = 0;
    };
    struct Layout {
        int stride = 0;
        StepFunction stepFunction = StepFunction::PerVertex;
    };
    Attribute attributes[kMaxVertexAttributes];
    Layout layouts[kMaxBuffers];
};

struct RenderPipelineDescriptor {
    struct ColorAttachment {
        PixelFormat pixelFormat = PixelFormat::Invalid;
        bool blendingEnabled = false;
        BlendOperation rgbBlendOperation = BlendOperation::Add, alphaBlendOperation = BlendOperation::Add;
        BlendFactor sourceRGBBlendFactor = BlendFactor::One, destinationRGBBlendFactor = BlendFactor::Zero;
        BlendFactor sourceAlphaBlendFactor = BlendFactor::One, destinationAlphaBlendFactor = BlendFactor::Zero;
        uint8_t writeMask = kAllMask;
    };
    std::shared_ptr<Function> vertexFunction, fragmentFunction;
    VertexDescriptor vertexDescriptor;
    ColorAttachment colorAttachments[kMaxColorAttachments]; // the first one with a format sets the blending of all
    PixelFormat depthAttachmentPixelFormat = PixelFormat::Invalid, stencilAttachmentPixelFormat = PixelFormat::Invalid;
    int sampleCount = 1;
};

struct RenderPassDescriptor {
    struct Attachment {
        std::shared_ptr<Texture> texture, resolveTexture;
        int level = 0, slice = 0;
        LoadAction loadAction = LoadAction::DontCare;
        StoreAction storeAction = StoreAction::DontCare;
    };
    Attachment colorAttachments[kMaxColorAttachments], depthAttachment, stencilAttachment;
    float clearColor[4] = {0, 0, 0, 1};
    float clearDepth = 1;
    int clearStencil = 0;
};
} // namespace Mtl
