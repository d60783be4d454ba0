#include "Runtime/Meshes/InstantiateMesh.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Meshes/MeshFixture.h"
#include <climits>

using MeshEditing = MeshFixture;
using MeshUpload = MeshFixture;
constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};

TEST(VertexData, StreamsArePackedAndAligned) {
    VertexLayout layout;
    layout.UpdateStreams(kPositionChannel | kColorChannel | kUv0Channel, 5, kSingleStreamLayout,
                         kDefaultChannelFormats);
    EXPECT_EQ(layout.GetOffset(kShaderChannelTexCoord0), 16u);
    EXPECT_EQ(layout.dataSize, 5 * 24u);
    EXPECT_EQ(layout.channels[kShaderChannelNormal], ChannelInfo());

    layout.UpdateStreams(kAllChannels, 3, kSplitStreamLayout, kDefaultChannelFormats);
    EXPECT_EQ(layout.GetOffset(kShaderChannelTangent), 24u);
    EXPECT_EQ(layout.GetOffset(kShaderChannelTexCoord1), 128u + 12);
    EXPECT_EQ(layout.dataSize, 128u + 3 * 20);
}

TEST(VertexData, ResizingKeepsWhatStaysAndZeroesTheRest) {
    for (const StreamLayout& layout : {kSingleStreamLayout, kSplitStreamLayout}) {
        VertexData data;
        const uint32_t channels = kPositionChannel | kUv0Channel;
        data.Resize(3, channels, layout);
        data.WriteChannel(kShaderChannelTexCoord0, std::vector<Vector2f>{{1, 2}, {3, 4}, {5, 6}}.data());
        data.Resize(2, channels, layout);
        data.Resize(3, channels, layout);
        const auto uv = data.GetChannelIterator<Vector2f>(kShaderChannelTexCoord0);
        EXPECT_EQ(uv[1], (Vector2f{3, 4}));
        EXPECT_EQ(uv[2], Vector2f{});
    }
}

TEST(VertexData, ResizingWidensFormatsButDoesNotNarrowThem) {
    VertexData data;
    data.Resize(1, kNormalChannel | kUv0Channel, kSingleStreamLayout, kByteChannelFormats);
    EXPECT_FALSE(data.GetChannelIterator<Vector3f>(kShaderChannelNormal));
    const uint8_t vertex[] = {0, 255, 51, 7, 0x01, 0x00, 0x00, 0xFC};
    memcpy(data.GetData(), vertex, sizeof vertex);
    data.Resize(1, kNormalChannel | kUv0Channel);
    EXPECT_EQ(*data.GetChannelIterator<Vector3f>(kShaderChannelNormal), (Vector3f{-1, 1, 51 / 255.f * 2 - 1}));
    EXPECT_EQ(*data.GetChannelIterator<Vector2f>(kShaderChannelTexCoord0), (Vector2f{0x1p-24f, -INFINITY}));

    data.Resize(1, kNormalChannel, kSingleStreamLayout, kHalfChannelFormats);
    EXPECT_THAT(TakeReports(), ElementsAre("Unsupported conversion of vertex formats"));
}

TEST_F(MeshEditing, RefusalsChangeNothing) {
    Mesh& mesh = MakeGridMesh();
    mesh.SetSubMeshCount(3);
    const SerializedBytes before = Write(mesh);
    auto expectRefusal = [&](const char* text) {
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(text)));
        EXPECT_EQ(Write(mesh), before) << text;
    };
    mesh.SetVertices(std::vector<Vector3f>(65536));
    expectRefusal("more than 65000");
    mesh.SetVertices(std::vector<Vector3f>(3));
    expectRefusal("Mesh.vertices is too small");
    mesh.SetUv(1, std::vector<Vector2f>(5));
    expectRefusal("Mesh.uv2 is out of bounds");
    mesh.SetBoneWeights(std::vector<BoneInfluence>(5));
    expectRefusal("Mesh.boneWeights is out of bounds");
    mesh.SetAllTriangles(Indices{0, 1, 2, 3});
    expectRefusal("multiple of 3");
    mesh.SetAllTriangles(Indices{0, 1, 2, 0, 1, 0xFFFFFFFF});
    expectRefusal("out of bounds vertices");
    mesh.SetTriangles(Indices{0, 1, 0x10000});
    expectRefusal("out of bounds vertices");
    mesh.SetTriangles(Indices{0, 1, 2}, -1);
    expectRefusal("Submesh index is out of bounds");
    mesh.SetIndices(nullptr, 3, 0, kPrimitiveTriangles, 0);
    expectRefusal("triangles is NULL");
    mesh.SetVertices(std::vector<Vector3f>(65535));
    EXPECT_EQ(mesh.GetVertexCount(), 65535u);
}

TEST_F(MeshEditing, NewVerticesGetDefaultsUnlessTheMeshWasCleared) {
    Mesh& mesh = MakeGridMesh();
    AddTangentsColorsAndUv1(mesh);
    mesh.SetVertices(std::vector<Vector3f>(6, {2, 4, 6}));
    EXPECT_EQ(Read<ColorRGBA32>(mesh, kShaderChannelColor)[3].r, 3);
    EXPECT_EQ(Read<ColorRGBA32>(mesh, kShaderChannelColor)[5], kWhite);
    EXPECT_EQ(Read<Vector3f>(mesh, kShaderChannelNormal)[0], (Vector3f{0, 0, -1}));
    EXPECT_EQ(mesh.GetBounds(), (AABB{{2, 4, 6}, {}}));
    mesh.SetVertices(std::vector<Vector3f>(6));
    EXPECT_EQ(mesh.GetBounds().center, (Vector3f{2, 4, 6})) << "an unchanged count keeps the bounds";

    mesh.Clear(true);
    mesh.SetVertices(std::vector<Vector3f>(4));
    EXPECT_EQ(Read<ColorRGBA32>(mesh, kShaderChannelColor)[0], ColorRGBA32());
    mesh.SetColors32(std::vector(4, kWhite));
    mesh.Clear(true);
    mesh.SetVertices(std::vector<Vector3f>(4));
    EXPECT_EQ(Read<ColorRGBA32>(mesh, kShaderChannelColor)[0], ColorRGBA32()) << "white is a colour too";
    mesh.SetNormals({});
    EXPECT_EQ(mesh.GetAvailableChannels(), kAllChannels & ~kNormalChannel);
}

TEST_F(MeshEditing, AMeshWithoutColorsStaysWhiteWhenItIsMadeAnew) {
    Mesh& mesh = MakeGridMesh();
    const auto showWithColors = [&] {
        mesh.GetVertexBufferData(kColorChannel);
        return Read<ColorRGBA32>(mesh, kShaderChannelColor)[0];
    };
    EXPECT_EQ(showWithColors(), kWhite);
    mesh.Clear(true);
    mesh.SetVertices(std::vector<Vector3f>(4));
    EXPECT_EQ(showWithColors(), kWhite);
    mesh.SetVertices({});
    mesh.SetVertices(std::vector<Vector3f>(4));
    EXPECT_EQ(showWithColors(), kWhite);
    EXPECT_FALSE(InstantiateMeshForOwner(&mesh, *GameObject::Create("Trail")).HasChannel(kShaderChannelColor));
}

TEST_F(MeshEditing, SubMeshesStayBackToBack) {
    Mesh& mesh = MakeGridMesh(3, 2);
    mesh.SetSubMeshCount(3);
    EXPECT_EQ(mesh.GetSubMesh(2).firstByte, 24u);
    mesh.SetTriangles(Indices{1, 4, 5, 2}, 1, kPrimitiveQuads);
    mesh.SetTriangles(Indices{0, 1, 2, 2, 3, 4}, 2, kPrimitiveTriangleStrip);
    mesh.SetTriangles(Indices{0, 3, 4}, 0);
    EXPECT_EQ(GetTriangles(mesh), (Indices{0, 3, 4, 1, 4, 5, 1, 5, 2, 0, 1, 2, 3, 2, 4}));
    EXPECT_EQ(mesh.GetPrimitiveCount(), 1u + 2 + 4);
    const SubMesh& quad = mesh.GetSubMesh(1);
    EXPECT_EQ(std::tuple(quad.firstByte, quad.firstVertex, quad.vertexCount), std::tuple(6u, 1u, 5u));
    EXPECT_EQ(quad.localAABB, (AABB{{1.5f, 0.5f, 0}, {0.5f, 0.5f, 0}}));

    mesh.SetSubMeshCount(1);
    EXPECT_EQ(mesh.GetTotalIndexCount(), 3u);
    mesh.SetSubMeshCount(0);
    EXPECT_EQ(mesh.GetSubMeshClamped(0), nullptr);
    EXPECT_TRUE(mesh.SetAllTriangles(Indices{0, 1, 2}));
}

TEST_F(MeshEditing, SkinCachesFollowTheMesh) {
    Mesh& mesh = MakeGridMesh();
    AddSkin(mesh, 2);
    EXPECT_EQ(mesh.GetVertexData().GetLayout().streams[1].channelMask, kUv0Channel);
    EXPECT_EQ(mesh.GetBoneWeights(3), nullptr);
    EXPECT_EQ(mesh.GetCachedBonesBounds()[1], MinMaxAABB({-1, 0, 0}, {0, 1, 0}));
    mesh.SetBindposes(std::vector<Matrix4x4f>(2));
    EXPECT_EQ(mesh.GetCachedBonesBounds()[1], MinMaxAABB({0, 0, 0}, {1, 1, 0}));

    mesh.GetBoneWeights(2);
    mesh.SetVertices(std::vector<Vector3f>(1000));
    EXPECT_EQ(static_cast<const BoneInfluence2*>(mesh.GetBoneWeights(2))[999].weight[0], 1);

    mesh.SetBoneWeights(std::vector(1000, BoneInfluence{{0.375f, 0.125f, 0.5f}, {0, 1, -1}}));
    EXPECT_EQ(static_cast<const BoneInfluence2*>(mesh.GetBoneWeights(2))->weight[0], 0.75f);
    EXPECT_EQ(mesh.GetMaxBoneIndex(), INT_MAX);
    EXPECT_EQ(mesh.GetCachedBonesBounds().size(), 2u);
}

TEST_F(MeshEditing, TwoBonesAreAmongThoseThatMoveTheVertex) {
    Mesh& mesh = MakeGridMesh();
    mesh.SetBoneWeights(std::vector(4, BoneInfluence{{0, 0, 0.25f, 0.75f}, {0, 1, 2, 3}}));
    const auto& [weights, bones] = *static_cast<const BoneInfluence2*>(mesh.GetBoneWeights(2));
    EXPECT_THAT(weights, ElementsAre(0.25f, 0.75f));
    EXPECT_THAT(bones, ElementsAre(2, 3));
}

TEST_F(MeshEditing, BoundsIncludeBlendShapesOfVerticesThatStillExist) {
    Mesh& mesh = MakeGridMesh();
    AddBlendShapes(mesh);
    mesh.RecalculateBounds();
    EXPECT_EQ(mesh.GetBounds().GetMax(), (Vector3f{1, 4, 2}));
    mesh.SetTriangles({});
    mesh.SetVertices(std::vector<Vector3f>(1));
    EXPECT_EQ(mesh.GetBounds().GetMax(), (Vector3f{0, 4, 0}));
}

TEST_F(MeshEditing, InstancingCopiesOnceAndLeavesAssetsAlone) {
    GameObject& owner = *GameObject::Create("Owner");
    Mesh& shared = MakeGridMesh();
    Mesh& copy = InstantiateMeshForOwner(&shared, owner);
    EXPECT_STREQ(copy.GetName(), "Grid Instance");
    EXPECT_EQ(GetTriangles(copy), GetTriangles(shared));
    EXPECT_EQ(&InstantiateMeshForOwner(&copy, owner), &copy);

    shared.SetReadable(false);
    Mesh& dropped = Load(Write(shared));
    EXPECT_STREQ(InstantiateMeshForOwner(&dropped, owner).GetName(), "Owner");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Grid' is not readable")));
    EXPECT_STREQ(dropped.GetName(), "Grid");
    EXPECT_NE(Prepare(dropped, 0), nullptr);

    Mesh* empty = CreateObject<Mesh>();
    EXPECT_EQ(&InstantiateMeshForOwner(empty, owner), empty);
}

TEST_F(MeshUpload, IsLazyAndCoversAllChannelsEverRequested) {
    EXPECT_EQ(CreateObject<Mesh>()->PrepareVertexBuffer(kAllChannels), nullptr);
    Mesh& mesh = MakeGridMesh();
    Device::Buffer& buffer = *Prepare(mesh, kPositionChannel | kUv1Channel);
    EXPECT_EQ(buffer.vertices.channels[kShaderChannelTexCoord1], buffer.vertices.channels[kShaderChannelTexCoord0]);
    for (int i = 0; i < 2; ++i) {
        Prepare(mesh, kColorChannel);
        Prepare(mesh, kUv1Channel);
    }
    EXPECT_EQ(std::pair(buffer.vertexUploads, buffer.indexUploads), std::pair(2, 1));
    EXPECT_EQ(Read<ColorRGBA32>(mesh, kShaderChannelColor)[3], kWhite);

    mesh.MarkDynamic();
    mesh.RecalculateNormals();
    mesh.SetTriangles(Indices{0, 1, 2});
    Prepare(mesh, 0);
    EXPECT_EQ(std::pair(buffer.vertexUploads, buffer.indexCount), std::pair(3, 3));
    EXPECT_EQ(buffer.GetVertexStreamMode(0), kStreamDynamicEachFrame);
}

TEST_F(MeshUpload, AMeshThatIsNotReadableDropsItsCopiesAndKeepsItsBuffer) {
    for (bool keepVertices : {false, true}) {
        Mesh& source = MakeGridMesh();
        source.SetReadable(false, keepVertices);
        Mesh& mesh = Load(Write(source));
        EXPECT_EQ(mesh.HasVertexData(), keepVertices);
        EXPECT_FALSE(mesh.HasIndexData());

        mesh.SetSubMeshCount(2);
        mesh.SetBoneWeights({});
        mesh.AwakeAfterLoad(kAwakeCreated);
        const Device::Buffer* buffer = Prepare(mesh, kAllChannels);
        ASSERT_NE(buffer, nullptr);
        EXPECT_TRUE(buffer->vertices.channels[kShaderChannelColor].IsPresent());
        EXPECT_EQ(buffer->indexCount, 6);
        EXPECT_EQ(mesh.GetBounds(), source.GetBounds());
        EXPECT_EQ(mesh.GetSubMesh(0).localAABB, source.GetBounds());
        EXPECT_EQ(Load(Write(mesh)).GetPrimitiveCount(), 0u);
    }
}

TEST_F(MeshUpload, ASkinnedMeshGetsColorsAlsoWhenItIsNotReadable) {
    Mesh& mesh = MakeGridMesh();
    AddSkin(mesh, 2);
    mesh.SetReadable(false);
    mesh.AwakeAfterLoad(kAwakeCreated);
    Prepare(mesh, kPositionChannel);
    EXPECT_TRUE(Prepare(mesh, kColorChannel)->vertices.channels[kShaderChannelColor].IsPresent());
}

TEST_F(MeshUpload, EveryChangeWaitsForTheDevice) {
    const std::function<void(Mesh&)> changes[] = {
        [](Mesh& mesh) { mesh.SetVertices(std::vector<Vector3f>(4)); },
        [](Mesh& mesh) { mesh.SetNormals(std::vector<Vector3f>(4)); },
        [](Mesh& mesh) { mesh.SetTriangles({}); },
        [](Mesh& mesh) { mesh.SetSubMeshCount(0); },
        [](Mesh& mesh) { mesh.SetBoneWeights({}); },
        [](Mesh& mesh) { mesh.RecalculateNormals(); },
        [](Mesh& mesh) { mesh.Clear(false); },
        [](Mesh& mesh) { mesh.CopyTransformed(MakeGridMesh(), {}); },
        [](Mesh& mesh) { mesh.AddColorChannelIfRequested(kColorChannel); },
        [](Mesh& mesh) { DeleteSingleObject(&mesh); },
    };
    for (const auto& change : changes) {
        Mesh& mesh = MakeGridMesh();
        mesh.SetCurrentCPUFence(7);
        change(mesh);
        EXPECT_THAT(std::exchange(device.fencesWaitedFor, {}), ElementsAre(7)) << &change - changes;
    }
}
