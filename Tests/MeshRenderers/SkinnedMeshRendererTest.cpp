/*
 * Skins a small two-bone mesh and checks the vertices that reach the test device. `DrawFrame`
 * first runs the player loop's skinning update and then renders, so a moved bone shows in the next
 * `DrawFrame` if the renderer is visible. `FakeAnimation` takes the place of the animation module
 * and gives bones fixed heights, which tell apart the two ways bone matrices can arrive.
 */
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Math/MatrixArrays.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Modules/IAnimationBinding.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/MeshRenderers/RendererFixture.h"

namespace {
struct FakeAnimator : Component {
    using Super = Component;
    static constexpr ClassID kClassID = KnownClasses::kAnimator;
    static constexpr const char* kClassName = "Animator";
};

/// All bones are at the height 2 if there is a pose, and at 1 before.
struct FakeAnimation : IAnimation {
    bool hasPose = false;
    int bindCount = 0;

    FakeAnimation() { SetIAnimation(this); }
    ~FakeAnimation() override { SetIAnimation(nullptr); }
    static void Raise(Matrix4x4f* matrices, size_t count, float height) {
        for (size_t i = 0; i < count; ++i) matrices[i].SetTranslate({0, height, 0});
    }
    const kinetra::SkeletonPose* GetGlobalSpaceSkeletonPose(Component&) override {
        // The pointer just says that a pose exists. It does not point to a real pose and must not
        // be dereferenced as one.
        return hasPose ? reinterpret_cast<const kinetra::SkeletonPose*>(this) : nullptr;
    }
    bool CalculateBoneWorldMatrices(Component&, std::span<const uint16_t> bones, Matrix4x4f* matrices) override {
        Raise(matrices, bones.size(), 1);
        return true;
    }
    // `Raise` is static, so the lambda needs no capture. The job fills its output and then
    // multiplies it in place with the base matrix and the bind poses.
    SkinMatricesJob GetSkinMatricesJob() override {
        return [](void* data) -> void* {
            const auto& job = *static_cast<SkinMatricesJobData*>(data);
            Raise(job.output, size_t(job.boneCount), 2);
            MultiplyMatrixArrayWithBase(job.baseMatrix, job.output, job.bindPoses, job.output, size_t(job.boneCount));
            return nullptr;
        };
    }
    // Counts the bindings; the new count is at least 1 and so converts to true. The indices are
    // left unwritten, which works because the fakes above use just the number of bones.
    bool GetBoneSkeletonIndices(Component&, std::span<const uint32_t>, uint16_t*) override { return ++bindCount; }
};

/// A 2 x 2 grid on two bones, in their bind pose.
struct Skinning : RendererFixture {
    // The base constructor registers the fake animator and builds the object model before the
    // members below create their objects.
    Skinning() : RendererFixture(ClassRegistry::AddClass<FakeAnimator>) {
        CreateJobScheduler();
        AddSkin(mesh, 2);
        bone1.SetLocalPosition({1, 0, 0});
        renderer.SetMesh(&mesh);
        renderer.SetBones(std::vector<PPtr<Transform>>{&bone0, &bone1});
        renderer.SetQuality(4);
        // Without this message the frame update would leave the renderer out.
        renderer.GetGameObject()->SendMessage(kOnBecameVisible());
    }
    ~Skinning() override { DestroyJobScheduler(); }

    std::vector<TestGfxDevice::Draw> DrawFrame(uint32_t channels = kPositionChannel) {
        gPlayerLoopCallbacks.updateSkinnedMeshes();
        renderer.Render(0, Reading(channels));
        return TakeDraws();
    }
    Vector3f DrawVertex(int vertex) { return DrawFrame().at(0).GetPosition(vertex); }

    Mesh& mesh = MakeGridMesh();
    Transform& bone0 = *GameObject::Create("Bone 0")->GetTransform();
    Transform& bone1 = *GameObject::Create("Bone 1")->GetTransform();
    SkinnedMeshRenderer& renderer = *GameObject::Create("Skin")->AddComponent<SkinnedMeshRenderer>();
};
} // namespace

TEST_F(Skinning, VerticesFollowAsManyBonesAsTheQualityAllows) {
    bone1.SetLocalPosition({1, 4, 0});
    // The influences count in stored order, and the weights used are scaled to add up to 1. With
    // bone 1 raised by 4, one influence gives 0, two give 0.125 / 0.5 * 4 = 1, and all three give
    // 0.625 * 4 = 2.5.
    mesh.SetBoneWeights(std::vector(4, BoneInfluence{{0.375f, 0.125f, 0.5f}, {0, 1, 1}}));
    for (auto [quality, height] : {std::pair{1, 0.f}, {2, 1.f}, {4, 2.5f}}) {
        renderer.SetQuality(quality);
        EXPECT_EQ(DrawVertex(0), (Vector3f{0, height, 0})) << quality;
        EXPECT_EQ(renderer.GetTransformInfo().transformType, quality == 1 ? 0 : kNonUniformScaleTransform);
    }
    renderer.SetQuality(3);
    bone1.SetLocalPosition({});
    EXPECT_EQ(DrawVertex(0), (Vector3f{0, 2.5f, 0})) << "an invalid quality skins nothing";
}

TEST_F(Skinning, EveryLayoutIsSkinned) {
    bone0.SetLocalPosition({0, 4, 0});
    AddTangentsColorsAndUv1(mesh);
    // Bone 0 carries three quarters of this vertex: 1 + 0.75 * 4 = 4.
    EXPECT_EQ(DrawVertex(2), (Vector3f{0, 4, 0}));
    mesh.SetNormals({});
    const TestGfxDevice::Draw draw = DrawFrame().at(0);
    EXPECT_EQ(draw.GetPosition(2), (Vector3f{0, 4, 0}));
    // Without normals a skinned vertex is 28 bytes, a position of 12 and a tangent of 16, so this
    // reads the x of vertex 2's tangent.
    EXPECT_EQ(*reinterpret_cast<const float*>(&draw.vertices[2 * 28 + 12]), 0.6f) << "tangents stay as they are";

    mesh.RecalculateNormals();
    mesh.GetVertexData().Convert(kSingleStreamLayout, kDefaultChannelFormats);
    mesh.SetChannelsDirty(kAllChannels, false);
    EXPECT_EQ(DrawVertex(2), (Vector3f{0, 4, 0}));
    // 0x3f has bits 0 to 5 set: the six channels now lie in one stream. Skinning still works but
    // is reported.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("channelMask was 3f")));
}

TEST_F(Skinning, BlendShapesMorphBeforeTheBones) {
    AddBlendShapes(mesh);
    bone0.SetLocalScale({2, 2, 2});
    // Bone 1 is moved to twice its bind position, so both bones scale the mesh by 2 about the
    // origin and their weights do not matter.
    bone1.SetLocalPoseAndScale({2, 0, 0}, {}, {2, 2, 2});
    // The height grows by 0.02 per unit of weight up to 50 and by 0.06 after it, so 75 gives 1 +
    // 25 * 0.06 = 2.5. Weight 150 stops at 4, where that slope would have reached 7.
    for (auto [weight, height] : {std::pair{0.f, 0.f}, {25.f, 0.5f}, {50.f, 1.f}, {75.f, 2.5f}, {150.f, 4.f}}) {
        renderer.SetBlendShapeWeight(0, weight);
        EXPECT_EQ(DrawVertex(0), (Vector3f{0, 2 * height, 0})) << weight;
    }
    mesh.SetBoneWeights({});
    renderer.SetBlendShapeWeight(1, 150);
    // x stays 1 rather than 2: without bone weights the scaled bones have no say.
    EXPECT_EQ(DrawVertex(1), (Vector3f{1, 0, 2}));

    renderer.SetBlendShapeWeight(-1, 1);
    EXPECT_THAT(TakeReports(), ElementsAre("Array index (-1) is out of bounds (size=2)"));
    mesh.Clear(true);
    EXPECT_EQ(renderer.GetBlendShapeWeight(1), 0);
    EXPECT_THAT(DrawFrame(), IsEmpty());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("requires a mesh with skinning or blendshape information")));
}

TEST_F(Skinning, MismatchedBonesAndADestroyedMeshDrawNothing) {
    renderer.SetBones(std::vector<PPtr<Transform>>{&bone0});
    renderer.Render(0, Reading(kPositionChannel));
    EXPECT_THAT(TakeDraws(), IsEmpty());

    renderer.SetBones(std::vector<PPtr<Transform>>{&bone0, &bone1});
    mesh.SetBoneWeights(std::vector(4, BoneInfluence{{1}, {-1}}));
    EXPECT_THAT(DrawFrame(), IsEmpty());
    EXPECT_THAT(TakeReports(), testing::Contains("Bone influences do not match bones."));

    DeleteSingleObject(&mesh);
    EXPECT_THAT(DrawFrame(), IsEmpty());
}

TEST_F(Skinning, OnlyVisibleRenderersAreSkinnedEachFrame) {
    DrawFrame();
    renderer.GetGameObject()->SendMessage(kOnBecameInvisible());
    bone0.SetLocalPosition({0, 4, 0});
    // The bone has moved, but the update passes over an invisible renderer, so the old vertices
    // are drawn.
    EXPECT_EQ(DrawVertex(0), Vector3f{});
    renderer.GetGameObject()->SendMessage(kOnBecameVisible());
    renderer.Render(0, Reading(kPositionChannel));
    // Becoming visible is enough to get current vertices without a frame update: 0.75 * 4 = 3.
    EXPECT_EQ(TakeDraws().at(0).GetPosition(0), (Vector3f{0, 3, 0}));
}

TEST_F(Skinning, ASharedMeshMayGetColorsWhileItsRenderersAreSkinned) {
    auto show = [&](Mesh& shown) -> SkinnedMeshRenderer& {
        AddSkin(shown, 2);
        auto& other = *GameObject::Create("Other")->AddComponent<SkinnedMeshRenderer>();
        other.SetMesh(&shown);
        other.SetBones(renderer.GetBones());
        other.GetGameObject()->SendMessage(kOnBecameVisible());
        return other;
    };
    constexpr int kSide = 8; // of a mesh whose colours take more than the allocator's rounding leaves free
    mesh.SetVertices(std::vector(kSide * kSide, Vector3f{1, 1, 0}));
    AddSkin(mesh, 2);
    Mesh& coloredMesh = MakeGridMesh();
    AddTangentsColorsAndUv1(coloredMesh);
    SkinnedMeshRenderer& colored = show(coloredMesh);
    colored.Render(0, Reading(kPositionChannel | kColorChannel));
    TakeDraws();
    colored.SetMesh(&mesh);           // the mesh now needs colours, and so more memory
    show(MakeGridMesh(kSide, kSide)); // takes the memory that the first mesh frees
    // Both renderers of `mesh` are skinned here. A read from the memory it had before could find
    // the new grid, whose vertex 0 is at the origin.
    EXPECT_EQ(DrawVertex(0), (Vector3f{1, 1, 0}));
}

TEST_F(Skinning, BoundsAreThoseOfTheFirstPoseUnlessTheyFollowTheBones) {
    const AABB bindPose = {{0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}};
    Mesh& unfinished = *CreateObject<Mesh>();
    renderer.SetMesh(&unfinished);
    EXPECT_EQ(renderer.GetLocalAABB(), AABB());
    unfinished.CopyTransformed(mesh, {});
    unfinished.SetBindposes(mesh.GetBindposes());
    EXPECT_EQ(renderer.GetLocalAABB(), bindPose);
    renderer.SetRootBone(&bone0);
    bone0.SetLocalPoseAndScale({0, 0, 5}, {}, {2, 2, 2});
    UpdatePendingRenderers();
    // The local box hangs on the root bone: 0 to 1 in x and y doubles to 0 to 2, and z moves to 5.
    EXPECT_EQ(renderer.GetWorldAABB(), (AABB{{1, 1, 5}, {1, 1, 0}}));
    EXPECT_EQ(renderer.GetTransformInfo().worldMatrix.GetAxis(0), (Vector3f{1, 0, 0}));
    EXPECT_EQ(renderer.GetLocalAABB(), bindPose);

    renderer.SetUpdateWhenOffscreen(true);
    for (float z : {-1.f, -3.f}) {
        bone1.SetLocalPosition({1, 0, z});
        UpdatePendingRenderers();
        // Bone 1 takes its own box along in full, so the minimum reaches z even though bone 0
        // stays at 5.
        EXPECT_EQ(renderer.GetWorldAABB().GetMin(), (Vector3f{0, 0, z}));
    }
}

TEST_F(Skinning, BoundsGrowWithALargerMeshUnlessTheyWereSet) {
    const auto makeGiant = [](int size) {
        Mesh& giant = MakeGridMesh(size + 1, size + 1);
        AddSkin(giant, 2);
        return &giant;
    };
    const AABB small = renderer.GetLocalAABB(), large = {{2, 2, 0}, {2, 2, 0}};
    renderer.SetMesh(makeGiant(4));
    EXPECT_EQ(renderer.GetLocalAABB(), large);
    renderer.SetMesh(&mesh);
    EXPECT_EQ(renderer.GetLocalAABB(), large);
    renderer.SetLocalAABB(small);
    renderer.SetMesh(makeGiant(5));
    EXPECT_EQ(renderer.GetLocalAABB(), small);
}

TEST_F(Skinning, WithoutBonesItUsesTheAnimatorAboveIt) {
    FakeAnimation animation;
    Component& animator = *bone0.GetGameObject()->AddComponent<FakeAnimator>();
    TransformOf(renderer).SetParent(&bone0, SetParentMode::KeepLocalPose);
    renderer.SetBones({});
    DrawFrame();
    EXPECT_THAT(TakeReports(), testing::Contains("Bones do not match bindpose."));

    mesh.SetBoneNameHashes(std::vector<uint32_t>{1, 2}, 1);
    // Before there is a pose the matrices come from `CalculateBoneWorldMatrices`, at height 1;
    // afterwards they come from the job, at 2. Both draws share one binding.
    EXPECT_EQ(DrawVertex(0).y, 1);
    animation.hasPose = true;
    EXPECT_EQ(DrawVertex(0).y, 2);
    EXPECT_EQ(animation.bindCount, 1);
    animator.InvokeEventListeners(ObjectEvent::LostBindings);
    EXPECT_EQ(DrawVertex(0).y, 2);
    EXPECT_EQ(animation.bindCount, 2);

    // A binding that was made while the renderer was inactive must end with it.
    renderer.GetGameObject()->SetActive(false);
    renderer.GetLocalAABB();
    EXPECT_EQ(animation.bindCount, 3);
    DestroyObjectChecked(&renderer);
    FreeDestroyedObjects();
    // There is nothing to expect here: a listener left behind would be called on freed memory.
    animator.InvokeEventListeners(ObjectEvent::LostBindings);
}

TEST_F(Skinning, RenderersWithAClothAreSkinnedInAPassOfTheirOwn) {
    using Stage = SkinnedMeshRenderer::Stage;
    renderer.SetCloth(reinterpret_cast<Ulmar::SkinnedCloth*>(this)); // a dummy, as only physics uses it
    DrawFrame();
    TransformOf(renderer).SetLocalPoseAndScale({1, 0, 0}, {0, 1, 0, 0}, {1, 1, 1});
    // The ordinary update leaves the vertices of the first frame in place. Skinned anew, vertex 3
    // would be at (0, 1, 0) relative to the moved renderer.
    EXPECT_EQ(DrawVertex(3), (Vector3f{1, 1, 0}));

    SkinnedMeshRenderer::Renderers skinned;
    SkinnedMeshRenderer::UpdateAllSkinnedMeshes(Stage::BeforeCloth, &skinned);
    EXPECT_THAT(skinned, ElementsAre(&renderer));
    SkinnedMeshRenderer::UploadCPUSkinnedVertices(skinned);
    // Vertex 2 is at (0, 1, 0) in the world, and taking away the renderer's position gives x = -1.
    // Undoing the half turn as well would give (1, 1, 0).
    EXPECT_EQ(DrawVertex(2), (Vector3f{-1, 1, 0})) << "moved to the root, and not turned with it";
}

TEST_F(Skinning, ClipsFindBlendShapesByName) {
    AddBlendShapes(mesh);
    const IAnimationBinding& binder = *GetIAnimationBinding(uint8_t(BindKind::BlendShapeWeight));
    GenericBinding binding;
    EXPECT_FALSE(binder.GenerateBinding("BlendShape.Push", false, binding));
    ASSERT_TRUE(binder.GenerateBinding("blendShape.Push", false, binding));
    BoundCurve bound = {.targetObject = &renderer};
    EXPECT_EQ(binder.BindValue(bone0, binding, bound), kNothingBound);
    ASSERT_EQ(binder.BindValue(renderer, binding, bound), kBoundFloat);
    binder.SetFloatValue(bound, 40);
    EXPECT_EQ(renderer.GetBlendShapeWeight(1), 40);

    const std::string path = binder.CurveAttributeToSerializedPropertyPath(bound);
    EXPECT_EQ(binder.SerializedPropertyPathToCurveAttribute(renderer, path), "blendShape.Push");
    EXPECT_EQ(binder.SerializedPropertyPathToCurveAttribute(renderer, "m_BlendShapeWeights.Array.data[7]"), "");

    renderer.SetMesh(nullptr);
    EXPECT_EQ(binder.BindValue(renderer, binding, bound), kBoundFloat) << "for the mesh that comes later";
    binder.SetFloatValue(bound, 50);
    BlendShapeData shapes;
    shapes.AddFrame("Push", 100, {});
    Mesh& other = MakeGridMesh();
    other.SetBlendShapeData(shapes);
    renderer.SetMesh(&other);
    binder.SetFloatValue(bound, 60);
    // The curve was bound without a mesh, yet it finds Push at index 0 here, although that was
    // index 1 in the first mesh. The name is thus looked up in the current mesh.
    EXPECT_EQ(renderer.GetBlendShapeWeight(0), 60);
}
