/*
 * Checks that many small meshes joined into one draw look as they would when drawn one by one. The
 * fixture sends meshes through a device that records its draws, either as ranges of a shared
 * vertex buffer or as separate vertices that are transformed on the way. The tests then compare
 * the indices, vertices and statistics of the last recorded draw. The final test calls the vertex
 * transformation directly, without a device, and compares its results for two layouts of the same
 * data.
 */
#include "Runtime/GfxDevice/Geometry/BatchGeometry.h"
#include "Runtime/Math/VertexKernels.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <cstring>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::ElementsAreArray;
using Indices = std::vector<uint16_t>;

struct BatchingTest : testing::Test {
    TestGfxDevice device;
    VertexChannelBindings channels;

    /// A mesh in a range of the shared vertex buffer.
    struct Part {
        // The indices count from the start of the shared buffer, not from firstVertex: a part that
        // begins at vertex 40 uses 40, 41 and 42.
        uint32_t firstVertex, vertexCount;
        Indices indices;
    };
    // Draws all parts as one static batch. The result refers to an entry of device.draws, so tests
    // check it before they draw again.
    const TestGfxDevice::Draw& DrawStatic(PrimitiveTopology topology, const std::vector<Part>& parts) {
        VBO* buffer = device.CreateVBO();
        device.BeginStaticBatching(channels, topology);
        for (const Part& part : parts)
            device.StaticBatchMesh(part.firstVertex, part.vertexCount,
                                   {part.indices.data(), int(part.indices.size()), 0}, 0,
                                   uint32_t(part.indices.size()));
        device.EndStaticBatching(*buffer, {}, 0, 0);
        device.DeleteVBO(buffer);
        return device.draws.back();
    }

    /// Four vertices at (x, 0, 0), (x, 1, 0) and so on, each with a texture coordinate.
    struct Mesh {
        // Three floats of position and two of texture coordinate, 20 bytes for each vertex. The
        // channel offsets 0 and 12 and the stride below have to follow this layout.
        float vertices[4][5];
        VertexBufferData data;

        // The data points into this object's own array, so it must not outlive the mesh, and a
        // copied mesh would still point at the first one. A temporary is enough for a call, as it
        // lives until the call has returned.
        explicit Mesh(float x) {
            // Vertex 2 of Mesh(5), for example, becomes (5, 2, 0) with the texture coordinate
            // (0.5, 1).
            for (int i = 0; i < 4; ++i)
                std::copy_n(std::array{x, float(i), 0.f, 0.25f * i, 1.f}.data(), 5, vertices[i]);
            data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
            data.channels[kShaderChannelTexCoord0] = {0, 12, kVertexFormatFloat, 2};
            data.streams[0] = {kMask, 0, 0, 20, 0};
            data.data = vertices;
            data.dataSize = sizeof vertices;
            data.vertexCount = 4;
        }
    };
    static constexpr uint32_t kMask = ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelTexCoord0);

    // Draws each list of indices with a mesh of its own. Here indices count from the mesh's first
    // vertex, so the batch has to add 4 for the second mesh, 8 for the third and so on.
    const TestGfxDevice::Draw& DrawDynamic(PrimitiveTopology topology, const std::vector<Indices>& meshes) {
        uint32_t indexCount = 0;
        // Joining two strips can take three more indices: one to make the count even and two to
        // bridge the gap. The room has to be announced before the first mesh.
        for (const Indices& indices : meshes) indexCount += uint32_t(indices.size()) + 3;
        EXPECT_TRUE(device.BeginDynamicBatching(channels, kMask, uint32_t(meshes.size()) * 4, indexCount, topology));
        Matrix4x4f matrix;
        for (const Indices& indices : meshes) {
            // The place in the list becomes the z of the mesh, so that a vertex shows which matrix
            // it was given.
            matrix.SetTranslate({0, 0, float(&indices - meshes.data())});
            device.DynamicBatchMesh(matrix, Mesh(5).data, 0, 4, {indices.data(), int(indices.size()), 0}, 0,
                                    uint32_t(indices.size()));
        }
        device.EndDynamicBatching(0);
        return device.draws.back();
    }
};

// Triangles in a strip alternate in winding, so each mesh must begin at an even place. After 0 1 2
// 3 the bridge 3 4 puts the second mesh at place 6, and a last 6 fills the count up to ten. In the
// dynamic case three indices are first filled up to four, and the second mesh again begins at
// place 6.
TEST_F(BatchingTest, JoinedTriangleStripsKeepTheirWinding) {
    EXPECT_THAT(DrawStatic(kPrimitiveTriangleStrip, {{0, 4, {0, 1, 2, 3}}, {4, 3, {4, 5, 6}}}).indices,
                ElementsAre(0, 1, 2, 3, 3, 4, 4, 5, 6, 6));
    // A single strip is filled up as well: five indices become six by repeating the last.
    EXPECT_THAT(DrawStatic(kPrimitiveTriangleStrip, {{0, 5, {0, 1, 2, 3, 4}}}).indices, ElementsAre(0, 1, 2, 3, 4, 4));
    EXPECT_THAT(DrawDynamic(kPrimitiveTriangleStrip, {{0, 1, 2}, {0, 1, 2, 3}}).indices,
                ElementsAre(0, 1, 2, 2, 2, 4, 4, 5, 6, 7));
}

// Strips are turned into a list of lines, since repeated indices could not hide a line between two
// meshes. 0 1 2 becomes 0 1 and 1 2, and no line leads from 2 to 3. In the dynamic batch, 1 3 of
// the second mesh becomes 5 7.
TEST_F(BatchingTest, JoinedLineStripsStaySeparate) {
    auto& draw = DrawStatic(kPrimitiveLineStrip, {{0, 3, {0, 1, 2}}, {3, 2, {3, 4}}});
    EXPECT_EQ(draw.topology, kPrimitiveLines);
    EXPECT_THAT(draw.indices, ElementsAre(0, 1, 1, 2, 3, 4));
    auto& dynamic = DrawDynamic(kPrimitiveLineStrip, {{0, 1, 2}, {1, 3}});
    EXPECT_EQ(dynamic.topology, kPrimitiveLines);
    EXPECT_THAT(dynamic.indices, ElementsAre(0, 1, 1, 2, 5, 7));
}

// The range goes from the lowest vertex to one past the highest: 10 to 40 + 5 = 45. The count is
// the sum of the parts, 5 + 10 = 15, and leaves out the gap between them.
TEST_F(BatchingTest, AStaticBatchCoversTheVerticesOfAllItsMeshes) {
    auto& draw = DrawStatic(kPrimitiveTriangles, {{40, 5, {40, 41, 42}}, {10, 10, {10, 11, 12, 13, 14, 15}}});
    EXPECT_EQ(draw.vertexBegin, 10u);
    EXPECT_EQ(draw.vertexEnd, 45u);
    EXPECT_EQ(draw.vertexCount, 15u);
    const GfxDeviceStats& stats = device.GetLiveStats();
    EXPECT_EQ(stats.batches, 1);
    EXPECT_EQ(stats.batchedDrawCalls, 2);
    EXPECT_EQ(stats.batchedTriangles, 3);
    EXPECT_EQ(stats.batchedVertices, 15);
}

// The four additional indices are one to fill up each strip and two to bridge them. This sum needs
// strips of odd length, and so an even default limit.
TEST_F(BatchingTest, AStaticBatchGrowsBeyondItsDefaultSize) {
    Indices many(GetDefaultBatchVertexLimit() - 1, 7);
    auto& draw = DrawStatic(kPrimitiveTriangleStrip, {{7, 1, many}, {7, 1, many}});
    EXPECT_EQ(draw.indices.size(), 2 * many.size() + 4);
}

// Each quad becomes two triangles, 0 1 2 and 0 2 3, which makes four for the two meshes. Vertex 7
// is the last of the second mesh and has been moved to z = 1 by its matrix.
TEST_F(BatchingTest, ADynamicBatchTransformsItsMeshes) {
    const Indices quad = {0, 1, 2, 3};
    auto& draw = DrawDynamic(kPrimitiveQuads, {quad, quad});
    EXPECT_EQ(draw.topology, kPrimitiveTriangles);
    EXPECT_THAT(draw.indices, ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
    EXPECT_EQ(draw.stride, 20);
    EXPECT_EQ(draw.GetPosition(2), Vector3f(5, 2, 0));
    EXPECT_EQ(draw.GetPosition(7), Vector3f(5, 3, 1));
    EXPECT_EQ(device.GetLiveStats().batchedTriangles, 4);
}

// The vertices of a sprite have no colour of their own, so the batch writes the one it is given
// into each of them. The room announced is exactly that of two sprites.
TEST_F(BatchingTest, SpritesGetTheirColour) {
    uint32_t mask = kMask | ChannelMask(kShaderChannelColor);
    const SpriteVertex vertices[] = {{{1, 2, 3}, {0, 0}}, {{2, 2, 3}, {1, 0}}, {{1, 3, 3}, {0, 1}}};
    const uint16_t indices[] = {0, 2, 1};
    ASSERT_TRUE(device.BeginDynamicBatching(channels, mask, 6, 6, kPrimitiveTriangles));
    for (uint8_t red : {10, 20}) device.DynamicBatchSprite({}, vertices, 3, indices, 3, {red, 0, 0, 255});
    device.EndDynamicBatching(0);
    auto& draw = device.draws.back();
    EXPECT_THAT(draw.indices, ElementsAre(0, 2, 1, 3, 5, 4));
    EXPECT_EQ(draw.GetPosition(5), vertices[2].position);
    // The colour follows the 12 bytes of the position, and a vertex takes 24 bytes with its
    // texture coordinate. Vertex 4 belongs to the second sprite, so its red is at 4 * 24 + 12.
    EXPECT_EQ(draw.vertices[12], 10);
    EXPECT_EQ(draw.vertices[4 * 24 + 12], 20);
}

// The first mesh takes all 4 vertices and 3 of the 5 indices. The second is refused as a whole,
// and the batch is still drawn with what it has.
TEST_F(BatchingTest, MeshesBeyondTheAnnouncedSizeAreReportedAndLeftOut) {
    const uint16_t indices[] = {0, 1, 2};
    device.BeginDynamicBatching(channels, kMask, 4, 5, kPrimitiveTriangles);
    for (int i = 0; i < 2; ++i) device.DynamicBatchMesh({}, Mesh(0).data, 0, 4, {indices, 3, 0}, 0, 3);
    device.EndDynamicBatching(0);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Dynamic batch: no room for 4 vertices and 3 indices. There are 4 of 4 and 3 of 5"));
    EXPECT_EQ(device.draws.back().vertexCount, 4u);
}

TEST(BatchGeometry, TransformsEveryCombinationOfChannels) {
    // Interleaved vertices take the fast kernels, and separate channels the general path. Both must agree.
    struct Vertex {
        Vector3f position, normal;
        uint32_t color;
        float uv0[2], uv1[2];
        float tangent[4];
    };
    std::vector<Vertex> vertices(5);
    for (size_t i = 0; i < vertices.size(); ++i) {
        float f = float(i);
        vertices[i] = {{f, 1, 2}, {0, 0, 1}, uint32_t(i), {f, 7}, {8, f}, {1, 0, 0, -1}};
    }
    Matrix4x4f matrix;
    matrix.SetTR({10, 0, 0}, Quaternionf{0, 0.6f, 0, 0.8f});
    // Indexed by the number of the channel, so the order here must be that of the shader channels
    // and not just that of the struct.
    const size_t offsets[] = {offsetof(Vertex, position), offsetof(Vertex, normal), offsetof(Vertex, color),
                              offsetof(Vertex, uv0),      offsetof(Vertex, uv1),    offsetof(Vertex, tangent)};
    // Counts through the masks from 1 to the one with all channels, so each combination but the
    // empty one has its turn.
    for (uint32_t mask = 1; mask <= kAllChannels; ++mask) {
        VertexChannelSources together, apart;
        std::vector<uint8_t> channels[kShaderChannelCount];
        for (int i = 0; i < kShaderChannelCount; ++i) {
            if (!(mask & 1u << i)) continue;
            together.data[i] = reinterpret_cast<const uint8_t*>(vertices.data()) + offsets[i];
            together.strides[i] = sizeof(Vertex);
            int size = GetDefaultChannelByteSize(i);
            for (const Vertex& vertex : vertices) {
                auto* bytes = reinterpret_cast<const uint8_t*>(&vertex) + offsets[i];
                channels[i].insert(channels[i].end(), bytes, bytes + size);
            }
            // Taken after the last insert, as a growing vector may move its bytes.
            apart.data[i] = channels[i].data();
            apart.strides[i] = size_t(size);
        }
        // The output is counted in floats: the bytes of one vertex divided by four, times the
        // number of vertices.
        size_t size = size_t(GetDefaultVertexSize(mask)) / 4 * vertices.size();
        std::vector<float> first(size), second(size);
        TransformVertices(together, vertices.size(), matrix, first.data());
        TransformVertices(apart, vertices.size(), matrix, second.data());
        ASSERT_THAT(first, testing::Pointwise(testing::FloatNear(1e-5f), second)) << "channels " << mask;
        // Positions come first in the output. The matrix turns about the y axis and moves along x,
        // so the y of 1 must come through unchanged.
        if (mask & 1) { ASSERT_FLOAT_EQ(first[1], 1); }
    }
}
