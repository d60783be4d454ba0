/*
 * Gives each test a screen, a device that is registered as the global one, and helpers that draw
 * coloured quads and read pixels. The constructor fills the global capabilities before it makes
 * the device, and the destructor takes both away again, so a test may change capabilities freely.
 * Quads reach the device on two paths: DrawChunk copies them into the dynamic buffer, while
 * Describe and Draw serve a VBO that the test owns.
 */
#pragma once
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <bit>
#include <gmock/gmock.h>

/// The device for OpenGL ES 2 or 3 with a screen of 32 by 32 pixels, on which (-1, -1) is the lower left corner.
struct Gles2World : testing::Test {
    explicit Gles2World(int api = 2, int size = 32) : screen(api, size, size), owner(Create(api, size)) {}

    // The order of these members matters. The screen comes first, so that it exists before the
    // device is made and outlives it, and the two references are taken from the finished owner.
    GLScreen screen;
    std::unique_ptr<GfxDeviceGLES> owner;
    GfxDeviceGLES& device = *owner;
    GfxDeviceStats& stats = device.GetLiveStats();

    static std::unique_ptr<GfxDeviceGLES> Create(int api, int size) {
        (api == 2 ? InitGLES20Caps : InitGLES30Caps)(gGraphicsCaps);
        // This has to follow the call above, which fills the same structure.
        gGraphicsCaps.hasBinaryShaders = false;
        std::unique_ptr<GfxDeviceGLES> device;
        if (api == 2)
            device = std::make_unique<GfxDeviceGLES20>();
        else
            device = std::make_unique<GfxDeviceGLES30>();
        // The global pointer owns nothing; the returned unique_ptr does. The destructor therefore
        // has to set it back to null.
        SetGfxDevice(device.get());
        device->SetViewport({0, 0, size, size});
        device->SetProjectionMatrix({});
        device->SetViewMatrix({});
        device->SetColor({1, 1, 1, 1});
        device->Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
        return device;
    }
    ~Gles2World() override {
        // OpenGL keeps an error until it is read, so this one check finds errors from anywhere in
        // the test. It needs the screen, which is destroyed only after this body.
        EXPECT_EQ(gl.GetError(), GLenum(GL_NO_ERROR));
        owner.reset();
        SetGfxDevice(nullptr);
        gGraphicsCaps = {};
    }

    // DrawChunk copies this structure byte by byte into memory laid out for kChannels, so its
    // members must stay in the order of those channels and without gaps: 12 + 4 + 8 = 24 bytes.
    struct Vertex {
        Vector3f position;
        ColorRGBA32 color;
        Vector2f texCoord;
    };
    static constexpr uint32_t kChannels =
        ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelColor) | ChannelMask(kShaderChannelTexCoord0);
    static VertexChannelBindings BindChannels() {
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        channels.Bind(kShaderChannelColor, kVertexInputColor);
        channels.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0);
        return channels;
    }

    // The corners run clockwise from the lower left. With the identity matrices of Create, a size
    // of 1 fills the screen and 0.5 covers the pixels 8 to 23 in both directions.
    static std::vector<Vertex> MakeQuad(const ColorRGBA32& color, float size = 1, float depth = 0) {
        return {{{-size, -size, depth}, color, {0, 0}},
                {{-size, size, depth}, color, {0, 1}},
                {{size, size, depth}, color, {1, 1}},
                {{size, -size, depth}, color, {1, 0}}};
    }
    /// Draws a quad around the centre of the screen, through the dynamic vertex buffer.
    void DrawQuad(const ColorRGBA32& color, float size = 1, float depth = 0) {
        DrawChunk(DynamicVBO::kChunkQuads, MakeQuad(color, size, depth));
    }
    void DrawChunk(DynamicVBO::ChunkMode mode, const std::vector<Vertex>& vertices,
                   const std::vector<uint16_t>& indices = {}) {
        DynamicVBO& buffer = device.GetDynamicVBO();
        void* vertexMemory = nullptr;
        uint16_t* indexMemory = nullptr;
        // ASSERT_TRUE returns from this function only, so after a failure the test goes on without
        // the draw.
        ASSERT_TRUE(buffer.GetChunk(kChannels, uint32_t(vertices.size()), uint32_t(indices.size()), mode, vertexMemory,
                                    indexMemory));
        std::copy(vertices.begin(), vertices.end(), static_cast<Vertex*>(vertexMemory));
        // Without indices this copies nothing, and the pointer is not used.
        std::copy(indices.begin(), indices.end(), indexMemory);
        buffer.ReleaseChunk(uint32_t(vertices.size()), uint32_t(indices.size()));
        buffer.DrawChunk(BindChannels());
    }

    // The result points into the vector, which has to live until the data has been taken over. The
    // offsets 0, 12 and 16 repeat the layout of Vertex and must change with it.
    static VertexBufferData Describe(const std::vector<Vertex>& vertices) {
        VertexBufferData data;
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelColor] = {0, 12, kVertexFormatColor, 1};
        data.channels[kShaderChannelTexCoord0] = {0, 16, kVertexFormatFloat, 2};
        data.streams[0] = {kChannels, 0, 0, sizeof(Vertex), 0};
        data.data = vertices.data();
        data.dataSize = int(vertices.size() * sizeof(Vertex));
        data.vertexCount = int(vertices.size());
        return data;
    }
    /// Draws over black, and returns the pixel at the centre of the screen.
    uint32_t Draw(VBO& buffer, PrimitiveTopology topology, uint32_t firstIndexByte, uint32_t indexCount) {
        ClearScreen();
        buffer.DrawVBO(BindChannels(), firstIndexByte, indexCount, topology, 0, 4);
        return screen.GetPixel(16, 16);
    }
    void ClearScreen() { device.Clear(kClearAll, {0, 0, 0, 1}, 1, 0); }
};

// The first member becomes the lowest byte on a little-endian machine, so red {255, 0, 0, 255}
// gives 0xFF0000FF.
inline uint32_t ToPixel(const ColorRGBA32& color) { return std::bit_cast<uint32_t>(color); }

constexpr ColorRGBA32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255};
// The same colours as GLScreen returns them.
constexpr uint32_t kRedPixel = 0xFF0000FF, kGreenPixel = 0xFF00FF00, kBluePixel = 0xFFFF0000, kBlackPixel = 0xFF000000;
