#include "Runtime/Meshes/Compression/CompressedMesh.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Tests/Meshes/MeshFixture.h"
#include "Tests/Support/EachDamage.h"

struct StoredMesh : MeshFixture {
    static Mesh& MakeFullMesh() {
        Mesh& mesh = MakeGridMesh(3, 2);
        AddTangentsColorsAndUv1(mesh);
        AddSkin(mesh, 3);
        AddBlendShapes(mesh);
        return mesh;
    }
    template <class T> static void ExpectNear(const Mesh& a, const Mesh& b, ShaderChannel channel, float tolerance) {
        const std::vector<T> ours = Read<T>(a, channel), theirs = Read<T>(b, channel);
        ASSERT_EQ(ours.size(), theirs.size());
        for (size_t i = 0; i < ours.size(); ++i) EXPECT_LE(Magnitude(ours[i] - theirs[i]), tolerance) << channel;
    }
    static void ExpectSameVertices(const Mesh& a, const Mesh& b, float tolerance) {
        ExpectNear<Vector3f>(a, b, kShaderChannelVertex, tolerance);
        ExpectNear<Vector3f>(a, b, kShaderChannelNormal, tolerance);
        ExpectNear<Vector4f>(a, b, kShaderChannelTangent, tolerance);
        ExpectNear<Vector2f>(a, b, kShaderChannelTexCoord0, tolerance);
        ExpectNear<Vector2f>(a, b, kShaderChannelTexCoord1, tolerance);
        EXPECT_EQ(Read<ColorRGBA32>(a, kShaderChannelColor), Read<ColorRGBA32>(b, kShaderChannelColor));
        EXPECT_EQ(GetTriangles(a), GetTriangles(b));
    }
};

TEST_F(StoredMesh, HasTheLayoutOfExistingFiles) {
    Mesh& mesh = *CreateObject<Mesh>();
    constexpr size_t kName = 4, kSubMeshes = 4 + 44, kShapes = 16, kBones = 12, kFlags = 8, kIndicesAndSkin = 8;
    constexpr size_t kVertices = 8 + (4 + 6 * 4) + (4 + 4 * 12) + 4, kCompressed = 5 * 20 + 6 * 12, kEnd = 24 + 4;
    EXPECT_EQ(Write(mesh).size(),
              kName + kSubMeshes + kShapes + kBones + kFlags + kIndicesAndSkin + kVertices + kCompressed + kEnd);

    TypeTree tree;
    GenerateTypeTreeOfObject(mesh, tree);
    EXPECT_EQ(tree.version, 8);
    EXPECT_EQ(tree.children.size(), 17u);
    EXPECT_EQ(tree.FindNodeByPath("m_SubMeshes.Array.data")->version, 2);
    EXPECT_EQ(tree.FindNodeByPath("m_IndexBuffer")->type, "vector");
    EXPECT_EQ(tree.FindNodeByPath("m_IndexBuffer.Array.data")->type, "UInt8");
    EXPECT_EQ(tree.FindNodeByPath("m_VertexData.m_Streams")->type, "vector");
    EXPECT_EQ(tree.FindNodeByPath("m_CompressedMesh.m_Colors")->type, "PackedBitVector");
}

TEST_F(StoredMesh, ComesBackExactlyWithoutCompression) {
    Mesh& mesh = MakeFullMesh();
    EXPECT_EQ(Write(Load(Write(mesh))), Write(mesh));
    mesh.SetMeshCompression(MeshCompression::High);
    Mesh& loaded = Load(Write(mesh, kWithoutMeshCompression), kWithoutMeshCompression);
    ExpectSameVertices(loaded, mesh, 0);
    EXPECT_EQ(loaded.GetBlendShapeIndex("Push"), 1);
    EXPECT_EQ(loaded.GetSkin()[1], mesh.GetSkin()[1]);
}

TEST_F(StoredMesh, ComesBackAsPreciseAsItsCompression) {
    for (auto [level, tolerance] :
         {std::pair{MeshCompression::Low, 1e-4f}, {MeshCompression::Medium, 2e-3f}, {MeshCompression::High, 8e-3f}}) {
        Mesh& mesh = MakeFullMesh();
        std::vector<BoneInfluence> skin(6);
        skin[1] = {{0.5f, 0.3f, 0.1f, 0.1f}, {2, 1, 0, 2}};
        skin[2] = {{0.5f, 0.5f}, {1, 2}};
        mesh.SetBoneWeights(skin);
        const size_t plainSize = Write(mesh).size();
        mesh.SetMeshCompression(level);
        EXPECT_LT(Write(mesh).size(), plainSize);

        Mesh& loaded = Load(Write(mesh));
        ExpectSameVertices(loaded, mesh, tolerance);
        EXPECT_EQ(loaded.GetSkin()[0], (BoneInfluence{{1}, {}}));
        EXPECT_EQ(loaded.GetSkin()[1], (BoneInfluence{{15 / 31.f, 9 / 31.f, 3 / 31.f, 4 / 31.f}, {2, 1, 0, 2}}));
        EXPECT_EQ(loaded.GetSkin()[2], (BoneInfluence{{15 / 31.f, 16 / 31.f}, {1, 2}}));
    }
}

TEST_F(StoredMesh, HalfAndByteChannelsSurviveCompressionOnAnyDevice) {
    Mesh& original = MakeGridMesh(3, 2);
    AddTangentsColorsAndUv1(original);
    for (StreamCompression mode : {StreamCompression::Half, StreamCompression::Byte})
        for (MeshCompression level : {MeshCompression::Off, MeshCompression::Low})
            for (bool hasHalves : {false, true}) {
                gGraphicsCaps.hasHalfFloatVertex = hasHalves;
                Mesh& mesh = Load(Write(original));
                mesh.SetStreamCompression(mode);
                mesh.SetMeshCompression(level);
                Mesh& loaded = Load(Write(mesh));
                EXPECT_EQ(bool(loaded.GetChannel<Vector3f>(kShaderChannelNormal)), !hasHalves);
                loaded.SetNormals({}); // frozen
                ExpectSameVertices(loaded, original, 0.02f);
            }
}

TEST_F(StoredMesh, ASecondUvSetAloneIsLostInCompression) {
    Mesh& mesh = MakeFullMesh();
    mesh.SetUv(0, {});
    mesh.SetMeshCompression(MeshCompression::Low);
    EXPECT_FALSE(Load(Write(mesh)).HasChannel(kShaderChannelTexCoord1));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("UVs will be dropped")));
}

TEST_F(StoredMesh, AnIndexBeyondTheVerticesIsReportedOnceAndLeavesNothingToDraw) {
    Mesh& mesh = MakeGridMesh();
    mesh.GetSubMeshIndexData(0)[5] = 4;
    Mesh& loaded = Load(Write(mesh));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Mesh 'Grid' is damaged")));
    EXPECT_EQ(loaded.PrepareVertexBuffer(0), nullptr);
}

TEST_F(StoredMesh, DamagedBytesNeverLeaveIndicesOutOfRange) {
    for (MeshCompression level : {MeshCompression::Off, MeshCompression::Medium}) {
        Mesh& good = MakeFullMesh();
        good.SetMeshCompression(level);
        ForEachDamage(Write(good), [&](const uint8_t* bytes, size_t size) {
            Mesh& mesh = Load({bytes, size});
            TakeReports();
            for (int i = 0; i < mesh.GetSubMeshCount(); ++i) {
                const SubMesh& subMesh = mesh.GetSubMesh(i);
                ASSERT_LE(uint64_t(subMesh.firstVertex) + subMesh.vertexCount, mesh.GetVertexCount());
                ASSERT_LE(subMesh.GetFirstIndex() + subMesh.indexCount, mesh.GetTotalIndexCount());
                for (uint16_t index : mesh.GetSubMeshIndices(i))
                    ASSERT_LT(index - subMesh.firstVertex, subMesh.vertexCount);
            }
            ASSERT_TRUE(!mesh.HasSkin() || mesh.GetSkin().size() == mesh.GetVertexCount());
            mesh.RecalculateBounds();
            mesh.GetCachedBonesBounds();
            DeleteSingleObject(&mesh);
            FreeDestroyedObjects();
        });
    }
}
