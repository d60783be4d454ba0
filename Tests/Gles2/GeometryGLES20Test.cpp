/*
 * Draws geometry through the ES 2 vertex buffers, the dynamic chunks and the immediate mode, and
 * compares both the pixels and the frame statistics. Fill describes vertices and indices to the
 * fixture's buffer, and Draw renders from it and returns a pixel. The tests cover where the data
 * is kept, in GL buffers or in client memory, and what happens when it is mapped, lost or
 * incomplete. They also check how long immediate sequences are split into several draw calls.
 * Statistics add up over draws, so they are reset before they are compared.
 */
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/gles/Buffers/GLES2VBO.h"
#include "Tests/Gles2/Gles2World.h"

struct GeometryGLES20 : Gles2World {
    std::unique_ptr<GLES2VBO> buffer = std::make_unique<GLES2VBO>();
    VertexBufferData data;

    void Fill(const std::vector<Vertex>& vertices, const std::vector<uint16_t>& indices) {
        buffer->UpdateVertexData(Describe(vertices));
        buffer->UpdateIndexData({indices.data(), int(indices.size()), int(indices.size() * 2)});
    }
    // The start is given in bytes and not in indices. As indices have two bytes, the seventh one
    // starts at 12.
    uint32_t Draw(PrimitiveTopology topology, uint32_t firstIndexByte, uint32_t indexCount) {
        return Gles2World::Draw(*buffer, topology, firstIndexByte, indexCount);
    }
};

TEST_F(GeometryGLES20, SmallDynamicGeometryStaysInMemory) {
    // With no client, 1024 bytes and 512 indices still stay in memory. One more vertex of 16 bytes
    // and one more index move both into buffers. A client with a worker gets buffers even for the
    // small sizes. A dynamic stream in buffers takes three of them, the indices one.
    const struct {
        int vertexBytes, indexCount;
        ClientThreadingMode threading;
        int vertexBuffers, indexBuffers;
    } cases[] = {{1024, 512, kNoClient, 0, 0},
                 {1040, 513, kNoClient, 3, 1},
                 {1024, 512, kClientWithWorker, 3, 1},
                 {1024, 512, kClientWithoutWorker, 0, 0}};
    for (auto& c : cases) {
        SetGfxDeviceCreationFlags(c.threading);
        // Counting starts before the object is built, so buffers generated by its constructor
        // would be noticed as well.
        GLCallCounter calls;
        GLES2VBO dynamic;
        dynamic.SetVertexStreamMode(0, kStreamDynamicEachFrame);
        dynamic.SetIndicesDynamic(true);
        std::vector<uint8_t> bytes(static_cast<size_t>(c.vertexBytes));
        // One stream of 16 bytes per vertex, in which the position takes three floats at the
        // start.
        data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, 16, 0};
        data.channels[0] = {0, 0, kVertexFormatFloat, 3};
        data.data = bytes.data();
        data.vertexCount = c.vertexBytes / 16;
        dynamic.UpdateVertexData(data);
        std::vector<uint16_t> indices(static_cast<size_t>(c.indexCount));
        dynamic.UpdateIndexData({indices.data(), c.indexCount, c.indexCount * 2});
        EXPECT_EQ(calls.Count("GenBuffers"), c.vertexBuffers + c.indexBuffers);
        EXPECT_EQ(dynamic.UsesClientVertexArray(), c.vertexBuffers == 0);
        EXPECT_EQ(dynamic.UsesClientIndexArray(), c.indexBuffers == 0);
        EXPECT_FALSE(dynamic.IsVertexBufferLost() || dynamic.IsIndexBufferLost());
    }
    // The threading mode is global, so it is set back for the tests that follow.
    SetGfxDeviceCreationFlags(kNoClient);
}

TEST_F(GeometryGLES20, DrawsTheSameFromBuffersAndFromMemory) {
    // The first six indices form two triangles, and the last four form the same area as one quad.
    const std::vector<uint16_t> indices = {0, 1, 2, 0, 2, 3, 0, 1, 2, 3};
    for (bool isDynamic : {false, true}) {
        buffer = std::make_unique<GLES2VBO>();
        if (isDynamic) buffer->SetVertexStreamMode(0, kStreamDynamicEachFrame);
        buffer->SetIndicesDynamic(isDynamic);
        std::vector<Vertex> quad = MakeQuad(kGreen);
        Fill(quad, indices);
        EXPECT_EQ(buffer->UsesClientVertexArray(), isDynamic);
        device.ResetFrameStats();
        EXPECT_EQ(Draw(kPrimitiveTriangles, 0, 6), kGreenPixel);
        EXPECT_EQ(Draw(kPrimitiveQuads, 12, 4), kGreenPixel);
        // An empty draw leaves the screen black but still counts as a draw call, which makes
        // three. The two others give two triangles each.
        EXPECT_EQ(Draw(kPrimitiveTriangles, 12, 0), kBlackPixel);
        EXPECT_EQ(stats.drawCalls, 3);
        EXPECT_EQ(stats.triangles, 4);
        EXPECT_EQ(stats.vertices, 12);

        // The screen is cleared so that the green of the earlier draws cannot hide a failure of
        // the custom indices.
        ClearScreen();
        const uint16_t custom[] = {2, 3, 0, 1};
        buffer->DrawCustomIndexed(BindChannels(), custom, 4, kPrimitiveQuads, 0, 4, 4);
        EXPECT_EQ(screen.GetPixel(1, 1), kGreenPixel);
        EXPECT_EQ(screen.GetPixel(30, 30), kGreenPixel);
    }
}

TEST_F(GeometryGLES20, MappedStreamsTakeTurns) {
    buffer->SetVertexStreamMode(0, kStreamDynamicEachFrame);
    std::vector<Vertex> many = MakeQuad(kRed);
    many.resize(64);
    // Covers mapping a range, mapping the whole buffer and having neither. Mapping has to succeed
    // in the last case, too.
    for (auto [range, whole] : {std::pair(true, true), {false, true}, {false, false}}) {
        gGraphicsCaps.hasMapBufferRange = range;
        gGraphicsCaps.hasMapBuffer = whole;
        Fill(many, {0, 1, 2, 0, 2, 3});
        // Each map must show its own colour at once. If three buffers take turns, the fourth map
        // comes back to the first one, whose old contents must be replaced.
        for (const ColorRGBA32& color : {kGreen, kBlue, kRed, kGreen}) {
            MappedVertexStream stream;
            ASSERT_TRUE(buffer->MapVertexStream(stream, 0));
            EXPECT_EQ(stream.vertexCount, 64);
            EXPECT_EQ(stream.stride, int(sizeof(Vertex)));
            std::vector<Vertex> quad = MakeQuad(color);
            // Just the first four of the 64 vertices are written, and the indices use no others.
            memcpy(stream.data, quad.data(), quad.size() * sizeof(Vertex));
            buffer->UnmapVertexStream(0);
            EXPECT_EQ(Draw(kPrimitiveTriangles, 0, 6), ToPixel(color));
        }
    }
}

TEST_F(GeometryGLES20, LostBuffersAreFilledAgain) {
    const std::vector<uint16_t> indices = {0, 1, 2, 0, 2, 3};
    std::vector<Vertex> quad = MakeQuad(kGreen);
    // This buffer comes from the device, which can then mark it as lost when the context goes.
    buffer.reset(static_cast<GLES2VBO*>(device.CreateVBO()));
    Fill(quad, indices);
    // Drawing a quad before the loss and again at the end shows that the device's own drawing
    // recovers, too.
    DrawQuad(kRed);
    device.RecreateResourcesAfterContextLoss();
    EXPECT_TRUE(buffer->IsVertexBufferLost());
    EXPECT_TRUE(buffer->IsIndexBufferLost());
    EXPECT_EQ(Draw(kPrimitiveTriangles, 0, 6), kBlackPixel) << "the buffers are lost";

    Fill(quad, indices);
    device.SetViewport({0, 0, 32, 32});
    device.SetColor({1, 1, 1, 1});
    EXPECT_EQ(Draw(kPrimitiveTriangles, 0, 6), kGreenPixel);
    DrawQuad(kRed);
    EXPECT_EQ(screen.GetPixel(16, 16), kRedPixel);
    // The device deletes the buffer, so the pointer must give up its ownership first or the buffer
    // would be deleted twice.
    device.DeleteVBO(buffer.release());
}

TEST_F(GeometryGLES20, MissingChannelsAreNotRead) {
    std::vector<Vertex> quad = MakeQuad(kGreen);
    data = Describe(quad);
    data.channels[kShaderChannelColor] = {};
    buffer->UpdateVertexData(data);
    const uint16_t indices[] = {0, 1, 2, 0, 2, 3};
    buffer->UpdateIndexData({indices, 6, 12});
    device.SetColor({0, 0, 1, 1});
    EXPECT_EQ(Draw(kPrimitiveTriangles, 0, 6), kBluePixel) << "without vertex colours, the device's colour is used";
    // Starts at 1, so a query that writes nothing would fail the check.
    GLint isEnabled = 1;
    gl.GetVertexAttribiv(1, GL_VERTEX_ATTRIB_ARRAY_ENABLED, &isEnabled);
    EXPECT_EQ(isEnabled, 0);

    // The colour channel comes back with a vertex format that has no GL type. The draw must report
    // this.
    data.channels[kShaderChannelColor] = {0, 12, VertexFormat(7), 1};
    buffer->UpdateVertexData(data);
    Draw(kPrimitiveTriangles, 0, 6);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Vertex channel has invalid type for GLES"));
}

TEST_F(GeometryGLES20, ChunksOfEveryKind) {
    // The quad's corners run around its edge. A strip needs them in zigzag, so the last two are
    // swapped.
    std::vector<Vertex> quad = MakeQuad(kGreen), strip = {quad[0], quad[1], quad[3], quad[2]};
    const struct {
        DynamicVBO::ChunkMode mode;
        const std::vector<Vertex>& vertices;
        std::vector<uint16_t> indices;
        // The triangle statistic counts primitives of whatever kind: ten line indices give 5 and
        // four point indices give 4.
        int primitives;
    } cases[] = {
        {DynamicVBO::kChunkIndexedTriangles, quad, {0, 1, 2, 0, 2, 3}, 2},
        {DynamicVBO::kChunkTriangleStrip, strip, {}, 2},
        {DynamicVBO::kChunkQuads, quad, {}, 2},
        {DynamicVBO::kChunkIndexedTriangleStrip, quad, {0, 1, 3, 2}, 2},
        {DynamicVBO::kChunkIndexedLines, quad, {0, 2, 1, 3, 0, 2, 1, 3, 0, 2}, 5},
        {DynamicVBO::kChunkIndexedPoints, quad, {0, 1, 2, 3}, 4},
    };
    for (auto& c : cases) {
        ClearScreen();
        device.ResetFrameStats();
        DrawChunk(c.mode, c.vertices, c.indices);
        EXPECT_EQ(stats.triangles, c.primitives) << c.mode;
        // The lines are the diagonals and cross in the middle, but the points lie at the corners
        // and leave it black.
        bool isInTheMiddle = c.mode != DynamicVBO::kChunkIndexedPoints;
        EXPECT_EQ(screen.GetPixel(16, 16), isInTheMiddle ? kGreenPixel : kBlackPixel) << c.mode;
    }
    EXPECT_EQ(stats.drawTicks, 0u);
    // Draw times stay at zero until the second argument turns the measuring on. The call after the
    // chunk turns it off again.
    SetPresentCallback(nullptr, true);
    DrawChunk(DynamicVBO::kChunkIndexedTriangles, quad, {0, 1, 2});
    SetPresentCallback(nullptr);
    EXPECT_GT(stats.drawTicks, 0u);

    device.ResetFrameStats();
    // Chunks without indices or without vertices are dropped before they count as a draw call,
    // unlike an empty draw from a buffer.
    DrawChunk(DynamicVBO::kChunkIndexedTriangles, quad, {});
    DrawChunk(DynamicVBO::kChunkQuads, {});
    EXPECT_EQ(stats.drawCalls, 0);
}

TEST_F(GeometryGLES20, ImmediateMode) {
    // Components are clamped to the range from 0 to 1 and then scaled to bytes. Red 1.5 becomes
    // 0xFF, green -0.2 becomes 0, and blue 0.5 gives 127.5, cut to 0x7F.
    device.ImmediateColor(1.5f, -0.2f, 0.5f, 1);
    device.ImmediateBegin(kPrimitiveQuads);
    for (auto [x, y] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {1, -1}}) device.ImmediateVertex(float(x), float(y), 0);
    device.ImmediateEnd();
    EXPECT_EQ(screen.GetPixel(8, 24), 0xFF7F00FF);
    device.ImmediateTexCoord(8, 0, 0, 0);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Invalid unit for texcoord"));

    // Long sequences are split between whole primitives, so none is lost: 2049 vertices give 683
    // triangles in two calls. A quad counts as two triangles. The strip has 4400 - 2 = 4398
    // triangles over three calls, which works only if each new call repeats the last two vertices.
    // Otherwise each split would lose two.
    const struct {
        PrimitiveTopology topology;
        int vertices, primitives, calls;
    } cases[] = {{kPrimitiveTriangles, 2046, 682, 1}, {kPrimitiveTriangles, 2049, 683, 2},
                 {kPrimitiveQuads, 2044, 1022, 1},    {kPrimitiveQuads, 2048, 1024, 2},
                 {kPrimitiveLines, 2046, 1023, 2},    {kPrimitiveTriangleStrip, 4400, 4398, 3},
                 {kPrimitiveTriangles, 0, 0, 0}};
    for (auto& c : cases) {
        device.ResetFrameStats();
        device.ImmediateBegin(c.topology);
        for (int i = 0; i < c.vertices; ++i) device.ImmediateVertex(float(i) / 2200 - 1, i % 2 ? 1 : -1, 0);
        device.ImmediateEnd();
        EXPECT_EQ(stats.drawCalls, c.calls) << c.topology;
        EXPECT_EQ(stats.triangles, c.primitives) << c.topology;
    }
}

TEST_F(GeometryGLES20, LongStripsHaveNoGapsAndKeepTheirSides) {
    // Triangles in a strip alternate their winding. With back faces culled, a split that starts
    // the next call on the wrong side would make its triangles disappear.
    device.SetRasterState(device.CreateRasterState({CullMode::Back, 0, 0}));
    device.ImmediateColor(0, 1, 0, 1);
    ClearScreen();
    device.ImmediateBegin(kPrimitiveTriangleStrip);
    // Each pair of vertices spans the full height, and the pairs move from x = -1 to 2048 / 1024 -
    // 1 = 1. The strip fills the screen, so a gap at a split would leave pixels that are not
    // green.
    for (int i = 0; i < 4098; ++i) device.ImmediateVertex(float(i / 2) / 1024 - 1, i % 2 ? 1 : -1, 0);
    device.ImmediateEnd();
    EXPECT_THAT(screen.GetPixels(), testing::Each(kGreenPixel));
}
