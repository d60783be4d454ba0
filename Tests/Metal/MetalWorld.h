#pragma once
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Texture.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/GraphicsCapsMetal.h"
#include "Runtime/GfxDevice/metal/RegisterMetal.h"
#include "Runtime/Images/Image.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

// Pixels are 0xAABBGGRR.
constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000, kWhite = 0xFFFFFFFF, kBlack = 0xFF000000;

inline ColorRGBAf ToColor(uint32_t pixel) {
    auto channel = [=](int shift) { return float(pixel >> shift & 255) / 255; };
    return {channel(0), channel(8), channel(16), channel(24)};
}

inline std::shared_ptr<Mtl::Device> NewMetalDevice() {
    Mtl::OfferDevice(true);
    std::shared_ptr<Mtl::Device> device = Mtl::CreateSystemDefaultDevice();
    Mtl::OfferDevice(false);
    return device;
}

/// The Metal device as the engine's, in a frame that draws into a small back buffer. The test plays the shell.
struct MetalWorld {
    static constexpr int kSide = 8;

    explicit MetalWorld(std::shared_ptr<Mtl::Device> given = NewMetalDevice())
        : metal(std::move(given)),
          queue(std::make_shared<Mtl::CommandQueue>(metal)),
          device(metal, queue, true) {
        InitMetalDeviceCaps(gGraphicsCaps, *metal);
        RegisterMetal();
        SetGfxDevice(&device);
        device.SetProjectionMatrix({});
        device.SetViewMatrix({});
        device.SetShellSurface(depth, {kSide, kSide, 1, true}, NewTexture(Mtl::PixelFormat::Depth32Float),
                               NewTexture(Mtl::PixelFormat::Stencil8));
        color.colorSurface = true;
        UseNewDrawable();
        StartFrame();
    }
    ~MetalWorld() {
        SetGfxDevice(nullptr);
        gGraphicsCaps = {};
    }

    TextureMTL NewTexture(Mtl::PixelFormat format) {
        return Mtl::Texture::Create(metal, {.pixelFormat = format, .width = kSide, .height = kSide});
    }
    TextureMTL UseNewDrawable() {
        device.SetShellSurface(color, {kSide, kSide, 1, true}, NewTexture(Mtl::PixelFormat::RGBA8Unorm), nullptr);
        return color.texture;
    }
    void StartFrame() {
        device.StartFrameMTL(&color, &depth, ++frame);
        device.BeginFrame();
    }
    void EndFrame() {
        device.PresentFrame();
        const auto commands = device.TakeCommandBufferMTL();
        commands->AddCompletedHandler([this, index = frame] { device.OnFrameCompleted(index); });
        commands->Commit();
    }

    void Clear(uint32_t pixel) { device.Clear(kClearAll, ToColor(pixel), 1, 0); }
    /// Draws a quad in clip space, with texture coordinates from 0 to 1.
    void DrawQuad(uint32_t pixel, float left = -1, float bottom = -1, float right = 1, float top = 1, float z = 0) {
        const ColorRGBAf tint = ToColor(pixel);
        device.ImmediateBegin(kPrimitiveQuads);
        device.ImmediateColor(tint.r, tint.g, tint.b, tint.a);
        device.ImmediateNormal(0, 0, 1);
        for (Vector2f corner : {Vector2f(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
            device.ImmediateTexCoordAll(corner.x, corner.y, 0);
            device.ImmediateVertex(corner.x ? right : left, corner.y ? top : bottom, z);
        }
        device.ImmediateEnd();
    }
    /// Sets up fixed-function texture stages: one for each combiner word, all with this texture.
    void UseStages(TextureID texture, const std::vector<uint32_t>& words, TextureDimension dimension = kTexDim2D,
                   TexGenMode texGen = kTexGenNone, const Vector4f& constant = {1, 1, 1, 1}) {
        std::vector<ShadeWork::TextureStage> stages(words.size());
        for (size_t i = 0; i < words.size(); ++i) stages[i].colorCombiner = stages[i].alphaCombiner = words[i];
        TextureStageBinding binding;
        binding.textureID = texture;
        binding.dimension = dimension;
        binding.texGen = texGen;
        binding.identityMatrix = true;
        TextureCombiners combiners(int(words.size()), stages.data());
        device.SetTextureCombinersThreadable(&combiners, std::vector(words.size(), binding).data(),
                                             std::vector(words.size(), constant).data());
    }

    /// Reads a pixel of the current target, counted from its lower left corner.
    uint32_t GetPixel(int x = 1, int y = 1) {
        uint32_t pixel = 0;
        ImageView image(1, 1, 4, RGBA32, &pixel);
        EXPECT_TRUE(device.ReadbackImage(image, x, y, 1, 1, 0, 0));
        return pixel;
    }

    std::shared_ptr<Mtl::Device> metal;
    std::shared_ptr<Mtl::CommandQueue> queue;
    GfxDeviceMetal device;
    RenderSurfaceMTL color, depth;
    int frame = 0;
};

MATCHER_P(IsAbout, expected, "") {
    for (int shift = 0; shift < 32; shift += 8)
        if (std::abs(int(arg >> shift & 255) - int(uint32_t(expected) >> shift & 255)) > 3) return false;
    return true;
}
