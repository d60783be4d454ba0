/*
 * Covers the way of vertex data to the inputs of a shader: channel names, index conversion,
 * bindings from channels to inputs, and the copy of the vertices that BufferedVBO keeps. The
 * buffer tests share a fixture whose bytes equal their own positions, so a value read back tells
 * where it came from.
 */
#include "Runtime/GfxDevice/Geometry/BufferedVBO.h"
#include <gmock/gmock.h>
#include <numeric>

using testing::ElementsAre;

TEST(VertexChannels, NamesInAnyCase) {
    EXPECT_EQ(ShaderChannelFromName("Vertex"), kShaderChannelVertex);
    EXPECT_EQ(ShaderChannelFromName("texcoord1"), kShaderChannelTexCoord1);
    EXPECT_EQ(ShaderChannelFromName("TexCoord2"), kShaderChannelNone);
}

TEST(VertexChannels, QuadsBecomeTriangles) {
    const uint16_t quads[] = {0, 1, 2, 3, 4, 5, 6, 7};
    uint16_t out[12] = {};
    // The size is in bytes: 12 bytes hold six 16-bit indices, the two triangles of one quad. A
    // quad that doesn't fit whole is left out, and the returned pointer is the end of what was
    // written.
    EXPECT_EQ(QuadsToTriangleIndices(out, 12, quads, 2), out + 6) << "only one fits";
    EXPECT_EQ(QuadsToTriangleIndices(out, sizeof out, quads, 2), out + 12);
    EXPECT_THAT(out, ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
}

TEST(VertexChannelBindings, DetectWhenEachChannelGoesToItsOwnInput) {
    VertexChannelBindings bindings;
    bindings.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0);
    EXPECT_TRUE(bindings.IsDirectMapping());
    // One channel may feed several inputs. The second input isn't the channel's own, so the
    // mapping stops being direct until it is unbound.
    bindings.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0 + 1);
    EXPECT_FALSE(bindings.IsDirectMapping());
    bindings.Unbind(kVertexInputTexCoord0 + 1);
    EXPECT_TRUE(bindings.IsDirectMapping());
    EXPECT_EQ(bindings.GetTargetMask(), 1u << kVertexInputTexCoord0);

    // A channel bound to no input still counts as a source, but adds nothing to the target mask.
    bindings.Bind(kShaderChannelNormal, kVertexInputNone);
    EXPECT_EQ(bindings.GetTargetMask(), 1u << kVertexInputTexCoord0);
    EXPECT_EQ(bindings.GetSourceMask(), ChannelMask(kShaderChannelTexCoord0) | ChannelMask(kShaderChannelNormal));
}

namespace {
// Fills in the abstract methods so that BufferedVBO can be created without a graphics API, and
// makes its protected helpers public for the tests.
struct TestBuffer : BufferedVBO {
    void UpdateVertexData(const VertexBufferData& data) override { BufferAllVertexData(data); }
    void UpdateIndexData(const IndexBufferData&) override {}
    void DrawVBO(const VertexChannelBindings&, uint32_t, uint32_t, PrimitiveTopology, uint32_t, uint32_t) override {}
    void DrawCustomIndexed(const VertexChannelBindings&, const uint16_t*, uint32_t, PrimitiveTopology, uint32_t,
                           uint32_t, uint32_t) override {}
    bool IsVertexBufferLost() const override { return false; }
    void DiscardBuffers() override {}

    using BufferedVBO::BufferAccessibleVertexData;
    using BufferedVBO::GetChannelDataAndStride;
    using BufferedVBO::HasStreamWithMode;
};
} // namespace

/// Three vertices: positions in the first stream, colours in the second, which begins at 48.
struct BufferedVBOTest : testing::Test {
    uint8_t bytes[60];
    VertexBufferData data;
    TestBuffer buffer;

    BufferedVBOTest() {
        std::iota(std::begin(bytes), std::end(bytes), uint8_t(0));
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelColor] = {1, 0, kVertexFormatColor, 1};
        // Three positions of 12 bytes end at 36, so the colours at 48 follow a gap. Three colours
        // of four bytes then end at 60, the size of the array.
        data.streams[0] = {ChannelMask(kShaderChannelVertex), 0, 0, 12, 0};
        data.streams[1] = {ChannelMask(kShaderChannelColor), 48, 0, 4, 0};
        data.data = bytes;
        data.dataSize = sizeof bytes;
        data.vertexCount = 3;
    }
};

TEST_F(BufferedVBOTest, KeepsACopyOfAllStreams) {
    buffer.UpdateVertexData(data);
    EXPECT_EQ(buffer.GetRuntimeMemorySize(), 80);
    int stride;
    const uint8_t* colors = buffer.GetChannelDataAndStride(kShaderChannelColor, stride);
    EXPECT_EQ(stride, 4);
    // The third colour starts 8 bytes into its stream, at 48 + 8 = 56 in the source. A channel
    // without data gives null and a stride of 0.
    EXPECT_EQ(colors[2 * stride], 56);
    EXPECT_EQ(buffer.GetChannelDataAndStride(kShaderChannelNormal, stride), nullptr);
    EXPECT_EQ(stride, 0);

    buffer.UpdateVertexData(data);
    EXPECT_EQ(buffer.GetChannelDataAndStride(kShaderChannelColor, stride), colors)
        << "memory of the right size is reused";
}

TEST_F(BufferedVBOTest, OnlyStreamsThatChangeCanBeWrittenTo) {
    MappedVertexStream stream;
    buffer.SetVertexStreamMode(1, kStreamDynamic);
    EXPECT_FALSE(buffer.MapVertexStream(stream, 1)) << "it has no vertices yet";
    buffer.BufferAccessibleVertexData(data);
    EXPECT_FALSE(buffer.MapVertexStream(stream, 0));
    ASSERT_TRUE(buffer.MapVertexStream(stream, 1));
    EXPECT_EQ(stream.channelMask, ChannelMask(kShaderChannelColor));
    EXPECT_EQ(stream.vertexCount, 3);
    EXPECT_EQ(static_cast<uint8_t*>(stream.data)[0], 48);
    // 32 bytes are fewer than the 36 that the positions alone would need.
    EXPECT_EQ(buffer.GetRuntimeMemorySize(), 32) << "static streams are not kept";
    EXPECT_TRUE(buffer.HasStreamWithMode(kStreamStatic));
    EXPECT_FALSE(buffer.HasStreamWithMode(kStreamDynamicEachFrame));

    // Once the kept vertices are dropped there is nothing left to map, even though the stream's
    // mode is still dynamic.
    buffer.UnloadSourceVertices();
    EXPECT_FALSE(buffer.MapVertexStream(stream, 1));
}
