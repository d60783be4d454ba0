/*
 * Draws quads from the vertex and index buffer of OpenGL ES 3 and from dynamic chunks, and reads
 * back the centre of the small screen. Fill puts one quad of a single colour into the buffer. The
 * tests then replace its data or its storage, by recreating, mapping or writing to a transform
 * feedback target, and the colour of the pixel tells which data the draw has read.
 */
#include "Runtime/GfxDevice/gles/Buffers/GLES3VBO.h"
#include "Tests/Gles2/Gles2World.h"

struct GeometryGLES30 : Gles2World {
    GeometryGLES30() : Gles2World(3) {}
    std::unique_ptr<GLES3VBO> buffer = std::make_unique<GLES3VBO>();
    // The first six indices make two triangles, the last four one quad. At two bytes for an index
    // the quad starts at byte 12, and all ten take 20 bytes.
    const std::vector<uint16_t> indices = {0, 1, 2, 0, 2, 3, 0, 1, 2, 3};

    void Fill(const ColorRGBA32& color) {
        std::vector<Vertex> quad = MakeQuad(color);
        buffer->UpdateVertexData(Describe(quad));
        buffer->UpdateIndexData({indices.data(), int(indices.size()), int(indices.size() * 2)});
    }
};

TEST_F(GeometryGLES30, DrawsAndIsRestoredAfterAContextLoss) {
    Fill(kGreen);
    EXPECT_EQ(Draw(*buffer, kPrimitiveTriangles, 0, 6), kGreenPixel);
    EXPECT_EQ(Draw(*buffer, kPrimitiveQuads, 12, 4), kGreenPixel);
    EXPECT_EQ(buffer->GetRuntimeMemorySize(), int(4 * sizeof(Vertex) + 20));
    // These triangles split the quad along its other diagonal, and they come from memory of the
    // caller instead of the index buffer.
    const uint16_t custom[] = {1, 2, 3, 1, 3, 0};
    ClearScreen();
    buffer->DrawCustomIndexed(BindChannels(), custom, 6, kPrimitiveTriangles, 0, 4, 4);
    EXPECT_EQ(screen.GetPixel(16, 16), kGreenPixel);

    // A loss is imitated by making the pool and the device forget what they know. The vector in
    // Fill is gone by now, so Recreate has to work from what the buffer itself has kept.
    GetDataBufferPoolGLES30().ForgetAll();
    device.InvalidateState();
    device.SetViewport({0, 0, 32, 32});
    buffer->Recreate();
    EXPECT_EQ(Draw(*buffer, kPrimitiveTriangles, 0, 6), kGreenPixel);
}

TEST_F(GeometryGLES30, MappingNeverWaitsForDraws) {
    for (bool canMap : {true, false}) {
        gGraphicsCaps.mapStreamBuffers = canMap;
        buffer->SetVertexStreamMode(0, kStreamDynamicEachFrame);
        Fill(kRed);
        for (int frame = 0; frame < 5; ++frame)
            for (const ColorRGBA32& color : {kGreen, kBlue, kRed}) {
                MappedVertexStream stream;
                ASSERT_TRUE(buffer->MapVertexStream(stream, 0));
                std::vector<Vertex> quad = MakeQuad(color);
                memcpy(stream.data, quad.data(), quad.size() * sizeof(Vertex));
                buffer->UnmapVertexStream(0);
                EXPECT_EQ(Draw(*buffer, kPrimitiveTriangles, 0, 6), ToPixel(color));
                // Red is the last of the three colours, so each frame has three maps. The 15 maps
                // of a pass would exceed the limit of 12 below if no buffer were used again.
                if (color == kRed) GetDataBufferPoolGLES30().AdvanceFrame();
            }
        EXPECT_LT(GetDataBufferPoolGLES30().GetPendingCount(), 12u) << "old buffers are used again";
    }
}

TEST_F(GeometryGLES30, TransformFeedbackGetsABufferThatNoDrawReads) {
    Fill(kGreen);
    uint32_t first = buffer->AcquireTransformFeedbackTarget();
    EXPECT_EQ(buffer->AcquireTransformFeedbackTarget(), first);
    std::vector<Vertex> quad = MakeQuad(kBlue);
    gl.BindBuffer(GL_ARRAY_BUFFER, first);
    gl.BufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(quad.size() * sizeof(Vertex)), quad.data());
    // The blue written above is what gets drawn, so the target has become the source of the
    // vertices. After this draw the next call must hand out another buffer.
    EXPECT_EQ(Draw(*buffer, kPrimitiveTriangles, 0, 6), kBluePixel);
    EXPECT_NE(buffer->AcquireTransformFeedbackTarget(), first);
}

TEST_F(GeometryGLES30, LargeChunksGoThroughBuffers) {
    DrawQuad(kRed); // makes the program and the indices of quads
    for (bool canMap : {true, false})
        for (int quadCount : {1, 100}) {
            gGraphicsCaps.mapStreamBuffers = canMap;
            std::vector<Vertex> vertices;
            std::vector<uint16_t> triangles;
            for (int i = 0; i < quadCount; ++i) {
                // Only the last quad is green. It has to cover the red ones, so a green pixel
                // shows that the chunk was drawn to its end.
                std::vector<Vertex> quad = MakeQuad(i == quadCount - 1 ? kGreen : kRed);
                vertices.insert(vertices.end(), quad.begin(), quad.end());
                for (int corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(uint16_t(i * 4 + corner));
            }
            for (auto mode : {DynamicVBO::kChunkQuads, DynamicVBO::kChunkIndexedTriangles}) {
                ClearScreen();
                GLCallCounter calls;
                bool hasIndices = mode == DynamicVBO::kChunkIndexedTriangles;
                DrawChunk(mode, vertices, hasIndices ? triangles : std::vector<uint16_t>());
                EXPECT_EQ(screen.GetPixel(16, 16), kGreenPixel);
                int uploads = calls.Count("MapBufferRange") + calls.Count("BufferSubData") + calls.Count("BufferData");
                // One quad has 96 bytes of vertices and must cause no upload. A hundred have 9600
                // bytes and must cause one, whether or not buffers can be mapped.
                EXPECT_EQ(uploads > 0, quadCount == 100) << calls.Describe();
            }
        }
}
