/*
 * Draws mesh renderers straight into a test device and compares the recorded vertices and indices
 * with hand-worked values. `Draw` renders one renderer, while `Queue` collects batch instances in
 * `instances` and `Flush` submits and clears them, so a queue has to come before a flush. The
 * tests follow which mesh a renderer uses, when it draws from a scaled copy, and where a run of
 * instances is cut into several draws.
 */
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Tests/MeshRenderers/RendererFixture.h"

struct MeshRendering : RendererFixture {
    static MeshRenderer& Add(Mesh& mesh) {
        GameObject& gameObject = *GameObject::Create("Thing");
        gameObject.AddComponent<MeshFilter>()->SetMesh(&mesh);
        MeshRenderer& renderer = *gameObject.AddComponent<MeshRenderer>();
        renderer.SetMaterialCount(1);
        return renderer;
    }
    TestGfxDevice::Draw Draw(MeshRenderer& renderer) {
        renderer.Render(0, Reading(kPositionChannel));
        return TakeDraws().at(0);
    }

    /// Each stands 10 units further along z than the one before.
    void Queue(MeshRenderer& renderer, size_t count = 1, int transformType = kNoScaleTransform) {
        for (size_t i = 0; i < count; ++i) {
            BatchInstance& instance =
                instances.emplace_back(BatchInstance{{}, &renderer, renderer.GetSubsetIndex(0), transformType});
            // The new instance is already in the vector, hence the minus one. Offsets go on from
            // earlier calls: after `Queue(large, 3)` the next instance stands at z = 30.
            instance.worldMatrix.SetTranslate({0, 0, 10 * float(instances.size() - 1)});
        }
    }
    std::vector<TestGfxDevice::Draw> Flush(uint32_t channels = kPositionChannel) {
        // The first instance's renderer submits the whole list, including instances of other
        // renderers, so the list must not be empty.
        instances[0].renderer->RenderMultiple(instances, Reading(channels));
        instances.clear();
        return TakeDraws();
    }
    std::vector<size_t> FlushIndexCounts(uint32_t channels = kPositionChannel) {
        std::vector<size_t> counts;
        for (const auto& draw : Flush(channels)) counts.push_back(draw.indices.size());
        return counts;
    }
    std::vector<BatchInstance> instances;
};

TEST_F(MeshRendering, TheRendererFollowsItsFilterAndItsMesh) {
    Mesh& mesh = MakeGridMesh();
    MeshRenderer& renderer = Add(mesh);
    EXPECT_EQ(renderer.GetMeshForRendering(), &mesh);
    mesh.SetBounds({{1, 2, 3}, {}});
    EXPECT_EQ(renderer.GetWorldAABB().center, (Vector3f{1, 2, 3}));

    MeshFilter& filter = *renderer.GetGameObject()->FindComponent<MeshFilter>();
    Mesh& copy = filter.GetInstantiatedMesh();
    EXPECT_EQ(&filter.GetInstantiatedMesh(), &copy);
    DeleteSingleObject(&mesh);
    EXPECT_EQ(renderer.GetMeshForRendering(), &copy);
    DestroyObjectChecked(&renderer);
    AABB bounds;
    EXPECT_TRUE(CalculateLocalBoundsFromRendererOrMesh(*filter.GetGameObject(), bounds));
    EXPECT_EQ(bounds, copy.GetBounds());
}

TEST_F(MeshRendering, NothingIsDrawnWithoutSubMeshesOrAfterTheMeshIsGone) {
    Mesh& mesh = MakeGridMesh();
    MeshRenderer& renderer = Add(mesh);
    Draw(renderer);
    for (int round = 0; round < 2; ++round) {
        // Round 0 leaves a live mesh with nothing to draw, round 1 a reference to a destroyed one.
        if (round == 0)
            mesh.SetSubMeshCount(0);
        else
            DeleteSingleObject(&mesh);
        renderer.Render(0, Reading(kPositionChannel));
        Queue(renderer, 2);
        EXPECT_THAT(Flush(), IsEmpty());
    }
}

TEST_F(MeshRendering, NonUniformScaleIsBakedIntoAPrivateCopy) {
    Mesh& mesh = MakeGridMesh();
    MeshRenderer& renderer = Add(mesh);
    TransformOf(renderer).SetLocalScale({1, 2, 1});
    // Vertex 3 of the 2 x 2 grid is at (1, 1, 0). The scale shows up in the vertex data itself,
    // giving (1, 2, 0).
    EXPECT_EQ(Draw(renderer).GetPosition(3), (Vector3f{1, 2, 0}));
    TransformOf(renderer).SetLocalScale({1, 3, 1});
    EXPECT_EQ(Draw(renderer).GetPosition(3), (Vector3f{1, 3, 0}));
    mesh.SetVertices(std::vector<Vector3f>(4, {2, 2, 2}));
    EXPECT_EQ(Draw(renderer).GetPosition(3), (Vector3f{2, 6, 2}));
    mesh.SetSubMeshCount(2);
    EXPECT_EQ(renderer.GetMeshForRendering()->GetSubMeshCount(), 2);

    renderer.GetGameObject()->SetActive(false);
    renderer.GetGameObject()->SetActive(true);
    EXPECT_EQ(Draw(renderer).GetPosition(3), (Vector3f{2, 6, 2}));

    const PPtr<Mesh> copy = renderer.GetMeshForRendering();
    // A uniform scale needs no baking, so the renderer goes back to the shared mesh and the copy
    // is destroyed.
    TransformOf(renderer).SetLocalScale({2, 2, 2});
    EXPECT_EQ(renderer.GetMeshForRendering(), &mesh);
    EXPECT_EQ(copy.Deref(), nullptr);

    Transform& parent = *GameObject::Create("Parent")->GetTransform();
    parent.SetLocalScale({2, 1, 1});
    TransformOf(renderer).SetParent(&parent, SetParentMode::KeepLocalPose);
    // The local scale is still uniform, but with the parent's it makes (4, 2, 2), which takes (2,
    // 2, 2) to (8, 4, 4).
    EXPECT_EQ(Draw(renderer).GetPosition(3), (Vector3f{8, 4, 4}));
}

TEST_F(MeshRendering, SmallMeshesAreMovedIntoOneDrawCall) {
    MeshRenderer& renderer = Add(MakeGridMesh());
    Queue(renderer, 2, kUniformScaleTransform);
    const auto draws = Flush(kPositionChannel | kTangentChannel); // the mesh has no tangents
    ASSERT_THAT(draws, SizeIs(1));
    // Vertex 7 is vertex 3 of the second grid, moved by its z of 10. The second grid's indices
    // start at position 6 and are shifted by the 4 vertices before them.
    EXPECT_EQ(draws[0].GetPosition(7), (Vector3f{1, 1, 10}));
    EXPECT_EQ(draws[0].indices[6], 4);
    EXPECT_THAT(device.TakeCalls(), testing::Contains("SetNormalizationBackface 2 0"));

    Queue(renderer, 2);
    Queue(renderer, 1, kOddNegativeScaleTransform);
    EXPECT_THAT(FlushIndexCounts(), ElementsAre(12, 6));
    GetBuildSettings().enableDynamicBatching = false;
    Queue(renderer, 2);
    EXPECT_THAT(FlushIndexCounts(), ElementsAre(6, 6));
}

TEST_F(MeshRendering, DynamicBatchesKeepTheirLimits) {
    constexpr uint32_t kThreeChannels = kPositionChannel | kNormalChannel | kUv0Channel;
    auto withOneTriangleOver = [](uint32_t vertexCount) -> MeshRenderer& {
        Mesh& mesh = MakeGridMesh(200, 2);
        mesh.SetTriangles(std::vector<uint32_t>{0, 1, vertexCount - 1});
        return Add(mesh);
    };
    Queue(withOneTriangleOver(300), 2);
    // 300 vertices with three channels make 900 values per instance and still batch; a fourth
    // channel makes 1200 and does not.
    EXPECT_THAT(Flush(kThreeChannels), SizeIs(1));
    Queue(withOneTriangleOver(300), 2);
    EXPECT_THAT(Flush(kThreeChannels | kColorChannel), SizeIs(2));
    Queue(withOneTriangleOver(301), 2);
    EXPECT_THAT(Flush(), SizeIs(2));
    Queue(withOneTriangleOver(256), 257);
    // 255 copies of 256 vertices are 65280. One more would make 65536, so the last two go into a
    // second draw.
    EXPECT_THAT(FlushIndexCounts(), ElementsAre(255 * 3, 2 * 3));

    Mesh& lines = MakeGridMesh();
    lines.SetTriangles(std::vector<uint32_t>(1000), 0, kPrimitiveLines);
    Queue(Add(lines), 34);
    // 32 copies give 32000 indices; a 33rd would bring 33000, so the batch ends before it.
    EXPECT_THAT(FlushIndexCounts(), ElementsAre(32000, 2000));
}

TEST_F(MeshRendering, PartsOfACombinedMeshShareADrawCallUpToTheLimit) {
    // The integer division keeps whole triangles: 16383 indices, and 3 * 16383 + 3 = 49152.
    constexpr size_t kThird = 49152 / 3 / 3 * 3; // three of them and one triangle fill a batch exactly
    Mesh& combined = MakeGridMesh(4, 2);
    combined.SetSubMeshCount(2);
    combined.SetTriangles(std::vector<uint32_t>(kThird, 1), 0);
    combined.SetTriangles(std::vector<uint32_t>{2, 3, 7}, 1);
    MeshRenderer &large = Add(combined), &small = Add(combined);
    large.SetSubsetIndex(0, 0);
    small.SetSubsetIndex(0, 1);
    TransformOf(small).SetLocalScale({1, 2, 1});
    // As part of a combined mesh, the renderer keeps the shared mesh despite its non-uniform
    // scale.
    EXPECT_EQ(small.GetMeshForRendering(), &combined);
    EXPECT_EQ(small.GetStaticBatchIndex(), combined.GetInstanceID());

    Queue(large, 3);
    Queue(small, 3);
    EXPECT_THAT(FlushIndexCounts(), ElementsAre(49152, 6));

    large.SetMaterialCount(2);
    large.SetSubsetIndex(1, 1);
    large.BoundsChanged();
    // Subset 0 touches just vertex 1 at (1, 0, 0), subset 1 the vertices 2, 3 and 7, up to (3, 1,
    // 0). The box around both runs from (1, 0, 0) to (3, 1, 0).
    EXPECT_EQ(large.GetTransformInfo().localAABB, (AABB{{2, 0.5f, 0}, {1, 0.5f, 0}}));
    large.SetSharedMesh(&MakeGridMesh());
    EXPECT_FALSE(large.IsStaticallyBatched());
}
