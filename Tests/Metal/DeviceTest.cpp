// The Metal device through the engine's interface: passes, targets, textures and geometry.
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Tests/Metal/MetalWorld.h"
#include "Tests/Support/CountAllocations.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
constexpr uint32_t kShowTexture = EncodeTextureCombiner(kCombinerSourceTexture, kCombinerReplace, 0, 1);

struct MetalDevice : testing::Test, MetalWorld {
    struct Target {
        TextureID id;
        RenderSurfaceHandle color;
    };
    Target NewTarget(RenderTextureFormat format, int samples = 1, uint32_t flags = 0,
                     TextureDimension dimension = kTexDim2D) {
        const TextureID id = device.CreateTextureID();
        return {id, m_Surfaces.emplace_back(
                        device.CreateRenderColorSurface(id, kSide, kSide, samples, 0, dimension, format, flags))};
    }
    void DrawInto(RenderSurfaceHandle target, int level = 0, int face = -1) {
        device.SetRenderTargets(1, &target, nullptr, level, face);
        device.SetInvertProjectionMatrix(!target->backBuffer);
    }
    void Show(TextureID texture) {
        DrawInto(device.GetBackBufferColorSurface());
        UseStages(texture, {kShowTexture});
        DrawQuad(kWhite);
    }
    void Upload(TextureID id, const std::vector<uint8_t>& bytes, int side, TextureFormat format, int levels = 1,
                int skipped = 0) {
        device.UploadTexture2D(id, kTexDim2D, bytes.data(), int(bytes.size()), side, side, format, levels, 0, skipped,
                               0, 0);
    }
    Mtl::Texture* GetNative(TextureID id) { return static_cast<Mtl::Texture*>(device.GetNativeTexturePointer(id)); }

    static VertexChannelBindings ColoredChannels() {
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        channels.Bind(kShaderChannelColor, kVertexInputColor);
        return channels;
    }
    struct Vertex {
        Vector3f position;
        uint32_t color;
    };
    static std::array<Vertex, 4> MakeQuad(uint32_t pixel, float left, float right) {
        return {{{{left, -1, 0}, pixel}, {{left, 1, 0}, pixel}, {{right, 1, 0}, pixel}, {{right, -1, 0}, pixel}}};
    }
    static void Fill(VBO& mesh, const std::array<Vertex, 4>& quad) {
        static constexpr uint16_t kIndices[] = {0, 1, 2, 3};
        VertexBufferData data = {
            .channels = {}, .streams = {}, .data = quad.data(), .dataSize = sizeof quad, .vertexCount = 4};
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelColor] = {0, 12, kVertexFormatColor, 1};
        data.streams[0].stride = sizeof(Vertex);
        mesh.UpdateVertexData(data);
        mesh.UpdateIndexData({kIndices, 4, sizeof kIndices});
    }

    ~MetalDevice() override {
        for (RenderSurfaceHandle& surface : m_Surfaces) device.DestroyRenderSurface(surface);
    }
    std::vector<RenderSurfaceHandle> m_Surfaces;
};
} // namespace

TEST_F(MetalDevice, OpensPassesLazilyAndClearsLaterOnesWithAQuad) {
    const RenderPassesMTL& passes = device.GetPasses();
    DrawInto(NewTarget(kRTFormatRGBA8).color);
    const RenderSurfaceHandle screen = device.GetBackBufferColorSurface();
    device.SetRenderTargets(1, &screen, device.GetBackBufferDepthSurface(), 0, -1);
    device.SetInvertProjectionMatrix(false);
    EXPECT_EQ(passes.GetPassCount(), 0u);
    Clear(kRed);
    device.SetRenderTargets(1, &screen, device.GetBackBufferDepthSurface(), 0, -1);
    EXPECT_EQ(passes.GetState(), MetalEncoderState::Open);

    device.SetDepthState(device.CreateDepthState({true, CompareFunction::Less}));
    device.SetScissorRect({-5, -5, 9, 100}); // the left half
    device.Clear(kClearColor | kClearDepth, ToColor(kBlue), 0.25f, 0);
    device.DisableScissor();
    DrawQuad(kGreen); // at depth 0.5, with the state from before the clear
    EXPECT_EQ(passes.GetPassCount(), 1u);
    EXPECT_EQ(GetPixel(1, 1), kBlue);
    EXPECT_EQ(GetPixel(6, 1), kGreen);

    DrawQuad(kWhite); // the read-back has reset the depth state
    EXPECT_EQ(GetPixel(1, 1), kWhite);
}

TEST_F(MetalDevice, CullsAlikeOnTheScreenAndInTextures) {
    for (RenderSurfaceHandle target : {device.GetBackBufferColorSurface(), NewTarget(kRTFormatRGBA8).color})
        for (CullMode mode : {CullMode::Back, CullMode::Front}) {
            DrawInto(target);
            Clear(kBlack);
            device.SetRasterState(device.CreateRasterState({mode}));
            DrawQuad(kRed); // clockwise
            EXPECT_EQ(GetPixel(), mode == CullMode::Back ? kRed : kBlack);
        }
}

TEST_F(MetalDevice, ReadsBackAndGrabsEveryFormatUpright) {
    for (int format = 0; format < kRTFormatCount; ++format) {
        const bool isInteger = format >= kRTFormatRGBAInt && format <= kRTFormatRInt;
        if (!gGraphicsCaps.supportsRenderTextureFormat[format] || IsDepthRTFormat(RenderTextureFormat(format)))
            continue;
        SCOPED_TRACE(format);
        const Target target = NewTarget(RenderTextureFormat(format)), copy = NewTarget(RenderTextureFormat(format));
        ASSERT_TRUE(GetNative(target.id));
        for (RenderSurfaceHandle source : {target.color, device.GetBackBufferColorSurface()}) {
            DrawInto(source);
            Clear(kBlack);
            if (isInteger) continue;
            DrawQuad(kRed, -1, -1, 1, 0);
            EXPECT_THAT(std::pair(GetPixel(1, 1), GetPixel(1, 6)), std::pair(kRed, kBlack));
            device.GrabIntoRenderTexture(copy.color, nullptr, 0, 2, 100, 100);
            DrawInto(copy.color);
            EXPECT_THAT(std::pair(GetPixel(1, 1), GetPixel(1, 2)), std::pair(kRed, kBlack));
        }
    }
}

TEST_F(MetalDevice, ResolvesSamplesGeneratesMipsAndDrawsIntoLevelsAndFaces) {
    const Target samples = NewTarget(kRTFormatRGBA8, 4), resolved = NewTarget(kRTFormatRGBA8);
    DrawInto(samples.color);
    Clear(kBlack);
    DrawQuad(kWhite, -1, -1, -0.625f, 1); // covers one and a half columns
    device.ResolveColorSurface(samples.color, resolved.color);
    Show(resolved.id);
    EXPECT_THAT(GetPixel(1, 1), IsAbout(0xFF808080));

    const Target mipped = NewTarget(kRTFormatRGBA8, 1, kSurfaceMipMaps | kSurfaceAutoGenerateMips);
    DrawInto(mipped.color);
    Clear(kGreen);
    DrawInto(mipped.color, 2);
    EXPECT_EQ(device.GetPasses().GetTargetRect(), (RectInt{0, 0, 2, 2}));
    EXPECT_EQ(GetPixel(1, 1), kGreen);

    const Target cube = NewTarget(kRTFormatRGBA8, 1, 0, kTexDimCube);
    for (int face : {2, 5}) {
        DrawInto(cube.color, 0, face);
        Clear(face == 2 ? kRed : kBlue);
    }
    DrawInto(cube.color, 0, 2);
    EXPECT_EQ(GetPixel(), kRed);

    device.DestroyRenderSurface(m_Surfaces.back()); // while it is drawn into
    DrawQuad(kRed);
    EXPECT_EQ(device.GetActiveRenderColorSurface(0), nullptr);
}

TEST_F(MetalDevice, UploadsEveryFormat) {
    const TextureID id = device.CreateTextureID();
    const struct {
        TextureFormat format;
        std::vector<uint8_t> pixel;
        uint32_t expected;
    } cases[] = {
        {Alpha8, {0x80}, 0x80000000},
        {ARGB4444, {0x00, 0xFF}, kRed},
        {RGBA4444, {0x0F, 0xF0}, kRed},
        {RGB565, {0x00, 0xF8}, kRed},
        {RGB24, {255, 0, 0}, kRed},
        {BGR24, {255, 0, 0}, kBlue},
        {ARGB32, {255, 0, 255, 0}, kGreen},
        {BGRA32, {255, 0, 0, 255}, kBlue},
        {LuminanceAlpha16, {0, 0x80}, 0xFF000080},
        {RGBAHalf, {0, 0, 0, 0x3C, 0, 0, 0, 0x3C}, kGreen},
        {ARGBFloat, {0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x80, 0x3F}, kBlue},
        {DXT1, {0x00, 0xF8, 0, 0, 0, 0, 0, 0}, kRed},
    };
    for (const auto& each : cases) {
        Upload(id, each.pixel, 1, each.format); // each of another shape than the texture before
        Show(id);
        EXPECT_THAT(GetPixel(), IsAbout(each.expected)) << each.format;
    }
    for (int format = PVRTC_RGB2; format <= ETC2_RGBA8; ++format) {
        if (!gGraphicsCaps.supportsTextureFormat[format]) continue;
        const auto size = size_t(CalculateFullMipChainSize(16, 16, TextureFormat(format)));
        Upload(id, std::vector<uint8_t>(size, 0xFF), 16, TextureFormat(format), 5);
        Show(id);
        if (format <= PVRTC_RGBA4) { EXPECT_EQ(GetPixel(), kWhite) << format; }
    }
    const std::vector<uint8_t> voxels(4 * (8 + 1), 255);
    device.UploadTexture3D(id, voxels.data(), int(voxels.size()), 2, 2, 2, ARGB32, 2, 0);
    EXPECT_EQ(GetNative(id)->GetDescriptor().depth, 2);
}

TEST_F(MetalDevice, ChecksSkipsAndUnbindsTextures) {
    const TextureID id = device.CreateTextureID();
    Upload(id, std::vector<uint8_t>(63), 4, RGBA32);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("needs 64 bytes")));
    Upload(id, std::vector<uint8_t>(2000), 32, Alpha8, 6, 4);
    EXPECT_EQ(GetNative(id)->GetWidth(), 8);
    device.UploadTexture2D(id, kTexDim2D, nullptr, 0, 8192, 2, Alpha8, 1, 0, 0, 0, 0);
    Show(id);
    EXPECT_EQ(GetPixel(), 0xFFFF8080) << "a placeholder, as the image is too large and has no smaller levels";

    Show(id);
    Upload(id, {0, 255, 0}, 1, RGB24);
    device.UploadTextureSubData2D(id, std::array<uint8_t, 3>{255, 0, 0}.data(), 3, 0, 0, 0, 1, 1, RGB24, 0);
    DrawQuad(kWhite, -1, -1, 0, 1);
    device.DeleteTexture(id);
    DrawQuad(kWhite, 0, -1, 1, 1);
    EXPECT_THAT(std::pair(GetPixel(1, 1), GetPixel(6, 1)), std::pair(kRed, kBlack));

    device.UpdateExternalTexture(id, 0);
    EXPECT_EQ(GetNative(id)->GetWidth(), 4) << "the placeholder for webcams";
}

TEST_F(MetalDevice, NeverOverwritesWhatALateGPUStillReads) {
    constexpr int kFrameCount = 9;
    queue->SetLatency(kFrameCount);
    VBO* mesh = device.CreateVBO();
    std::vector<TextureMTL> drawables;
    auto colorOf = [](int index) { return kBlack | uint32_t(20 * (index + 1)); };
    for (int i = 0; i < kFrameCount; ++i) {
        EndFrame();
        drawables.push_back(UseNewDrawable());
        StartFrame();
        Fill(*mesh, MakeQuad(colorOf(i), -1, -0.5f)); // a mesh of the same size
        mesh->DrawVBO(ColoredChannels(), 0, 4, kPrimitiveQuads, 0, 4);
        MappedVertexStream mapped;
        ASSERT_TRUE(mesh->MapVertexStream(mapped, 0));
        memcpy(mapped.data, MakeQuad(kWhite, -0.5f, 0).data(), 4 * sizeof(Vertex));
        device.SetColor(ToColor(colorOf(i))); // a uniform
        mesh->DrawVBO({}, 0, 4, kPrimitiveQuads, 0, 4);
        DrawQuad(colorOf(i), 0, -1, 0.5f, 1); // dynamic vertices
        device.SetScissorRect({6, 0, 2, kSide});
        device.Clear(kClearColor, ToColor(colorOf(i)), 1, 0); // a quad's values
    }
    EndFrame();
    EXPECT_EQ(device.GetFrames().lastCompleted, 1);
    queue->SetLatency(0);
    for (int i = 0; i < kFrameCount; ++i) {
        uint32_t row[kSide];
        drawables[size_t(i)]->GetBytes(row, sizeof row, {0, 0, kSide, 1}, 0);
        EXPECT_THAT(row, testing::Each(colorOf(i))) << "frame " << i;
    }
    device.DeleteVBO(mesh);
}

TEST_F(MetalDevice, DrawsMoreThanOneIndexBufferHolds) {
    constexpr uint32_t kQuadCount = 17000; // only the last has an area
    Clear(kBlack);
    DynamicVBO& chunks = device.GetDynamicVBO();
    void* vertices;
    uint16_t* noIndices;
    const uint32_t mask = ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelColor);
    ASSERT_TRUE(chunks.GetChunk(mask, 4 * kQuadCount, 0, DynamicVBO::kChunkQuads, vertices, noIndices));
    memset(vertices, 0, 4 * kQuadCount * sizeof(Vertex));
    memcpy(static_cast<Vertex*>(vertices) + 4 * (kQuadCount - 1), MakeQuad(kRed, -1, 0).data(), 4 * sizeof(Vertex));
    chunks.ReleaseChunk(4 * kQuadCount, 0);
    chunks.DrawChunk(ColoredChannels());

    VBO* mesh = device.CreateVBO();
    Fill(*mesh, MakeQuad(kGreen, 0, 1));
    std::vector<uint16_t> indices(4 * (kQuadCount - 1));
    indices.insert(indices.end(), {0, 1, 2, 3});
    mesh->DrawCustomIndexed(ColoredChannels(), indices.data(), uint32_t(indices.size()), kPrimitiveQuads, 0, 4, 4);
    device.DeleteVBO(mesh);
    EXPECT_THAT((std::array{GetPixel(1, 6), GetPixel(6, 1), GetPixel(5, 7)}), ElementsAre(kRed, kGreen, kGreen));
    EXPECT_EQ(device.GetLiveStats().triangles, int(4 * kQuadCount));
}

TEST_F(MetalDevice, CarriesUniformsFromOneBufferToTheNext) {
    for (int i = 0; i < 2000; ++i) DrawQuad(i ? kBlue : kRed, i ? 0 : -1); // fills all four buffers, and more
    EXPECT_THAT(std::pair(GetPixel(1, 1), GetPixel(6, 1)), std::pair(kRed, kBlue));
}

TEST_F(MetalDevice, AllocatesNothingInASteadyFrame) {
    VBO* mesh = device.CreateVBO();
    long before = 0;
    for (int i = 0; i < 12; ++i) {
        if (i == 8) before = CountAllocations();
        Clear(kRed);
        Fill(*mesh, MakeQuad(kGreen, 0, 1));
        mesh->DrawVBO(ColoredChannels(), 0, 4, kPrimitiveQuads, 0, 4);
        Clear(kBlue);
        DrawQuad(kWhite);
        EndFrame();
        StartFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
    device.DeleteVBO(mesh);
}
