/*
 * Puts capes, grids skinned to their own transform, through gravity, motion, scaling, pausing and
 * destruction, and checks where their vertices are drawn. RunFrames imitates a frame: a physics
 * step, then the cloth update, then the skinned mesh update, and Draw afterwards fetches the
 * result. Drawn positions are relative to the renderer's place and rotation but include its scale,
 * so a cape that follows its wearer perfectly keeps corner 0 at the origin. The first number of a
 * coefficient is how far its vertex may stray from the skin.
 */
#include "Runtime/Cloth/SkinnedCloth.h"
#include "Runtime/Cloth/SkinnedClothScenes.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Threads/JobScheduler.h"
#include "Tests/Cloth/ClothTest.h"
#include <cstring>

using Ulmar::SkinnedCloth;

namespace {
struct Cape : ClothTest {
    // The scheduler starts after the base's physics world exists and, as a derived destructor runs
    // first, stops before that world goes.
    Cape() { CreateJobScheduler(); }
    ~Cape() override { DestroyJobScheduler(); }

    static Mesh& MakeSkin(int size) {
        Mesh& mesh = MakeGridMesh(size, size);
        AddSkin(mesh, 1);
        return mesh;
    }
    /// A grid in the xy plane, on its own transform as the only bone.
    static SkinnedMeshRenderer& AddCape(const StoredFields& fields = {}, int size = 3) {
        GameObject& object = Place({5, 5, 5});
        auto& renderer = Add<SkinnedMeshRenderer>(object);
        renderer.SetMesh(&MakeSkin(size));
        renderer.SetBones(std::vector<PPtr<Transform>>{object.GetTransform()});
        renderer.SetQuality(4);
        object.SendMessage(kOnBecameVisible());
        Add<SkinnedCloth>(object, fields);
        return renderer;
    }
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            Step();
            gPlayerLoopCallbacks.updateCloth();
            gPlayerLoopCallbacks.updateSkinnedMeshes();
        }
    }
    Vector3f DrawCorner(SkinnedMeshRenderer& renderer) { return Draw(renderer).GetPosition(0); }
};
} // namespace

TEST_F(Cape, EachOfACrowdSagsAsFarAsItMayTowardsTheWorldsDown) {
    std::vector<SkinnedMeshRenderer*> crowd;
    for (int i = 0; i < 70; ++i) crowd.push_back(&AddCape());
    // After a quarter turn about z the world's down is the cape's own -x.
    TransformOf(*crowd[0]).SetRotation(TurnAbout({0, 0, 1}, 90));
    RunFrames(50);
    EXPECT_THAT(DrawCorner(*crowd[0]), IsNear({-0.05f, 0, 0}, 2e-3f));
    for (size_t i = 1; i < crowd.size(); ++i) EXPECT_THAT(DrawCorner(*crowd[i]), IsNear({0, -0.05f, 0}, 2e-3f));
}

TEST_F(Cape, TrailsBehindAMovingRootButStaysOutOfTheBody) {
    auto& forwards = AddCape({{"m_UseGravity", false}, {"m_Damping", 1}});
    auto& backwards = AddCape({{"m_UseGravity", false}, {"m_Damping", 1}});
    for (float i = 0; i < 50; ++i) {
        TransformOf(forwards).SetPosition({5, 5, 5 + 0.1f * i});
        TransformOf(backwards).SetPosition({5, 5, 5 - 0.1f * i});
        RunFrames(1);
    }
    // Trailing behind a move along +z, the corner ends at its 0.05 m limit. The other cape would
    // trail to +z, but the grid's normals point to -z, so that side is the body's and the corner
    // stays at 0.
    EXPECT_THAT(DrawCorner(forwards), IsNear({0, 0, -0.05f}, 2e-3f));
    EXPECT_NEAR(DrawCorner(backwards).z, 0, 5e-3f);
}

TEST_F(Cape, IsNotFlungAboutWhenItsHeroIsTurnedAtOnceOrPutBack) {
    auto& renderer = AddCape({{"m_UseGravity", false}});
    for (const auto& [x, degrees] : {std::pair{5.0f, 180.0f}, {99.0f, 180.0f}}) {
        TransformOf(renderer).SetPosition({x, 5, 5});
        TransformOf(renderer).SetRotation(TurnAbout({0, 1, 0}, degrees));
        for (int frame = 0; frame < 10; ++frame) {
            RunFrames(1);
            EXPECT_THAT(DrawCorner(renderer), IsNear({}, 1e-3f)) << x;
        }
    }
}

TEST_F(Cape, PinnedVerticesStayOnTheSkinAndHoldTheRest) {
    const FieldValue loose{10, 0, 0, 0}, pinned{0, 0, 0, 0};
    auto& renderer = AddCape(
        {{"m_Damping", 0.5f}, {"m_Coefficients", {loose, loose, loose, loose, loose, loose, pinned, pinned, pinned}}});
    // Turned by 90 degrees about x, the world's down is the cape's own +z. The corner is 2 away
    // from the pinned row at y = 2, so at rest it hangs at (0, 2, 2).
    TransformOf(renderer).SetRotation(TurnAbout({1, 0, 0}, 90));
    RunFrames(300);
    EXPECT_THAT(Draw(renderer).GetPosition(6), IsNear({0, 2, 0}));
    EXPECT_THAT(DrawCorner(renderer), IsNear({0, 2, 2}, 0.03f));
}

TEST_F(Cape, IsNotStrungOutWhenItsHeroJumpsNorFlungUpByAPoseThatStretchesIt) {
    constexpr size_t kSize = 16;
    std::vector<FieldValue> coefficients(kSize * (kSize - 1), {10, 0, 0, 0});
    // Filling up to 256 entries pins the last 16, which are the grid's top row.
    coefficients.resize(kSize * kSize, {0, 0, 0, 0});
    for (float stiffness : {1.0f, 0.8f}) {
        auto& renderer = AddCape({{"m_StretchingStiffness", stiffness}, {"m_Coefficients", coefficients}}, kSize);
        TransformOf(renderer).SetLocalScale({0.1f, 0.1f, 0.1f});
        RunFrames(20);
        for (float t = 0; t < 0.5f; t += 0.02f) {
            TransformOf(renderer).SetPosition({5, 5 + 5 * t - 5 * t * t, 5});
            RunFrames(1);
            EXPECT_NEAR(DrawCorner(renderer).y, 0, 0.08f) << t << " s after the jump";
        }
    }
    auto& tall = AddCape({{"m_Coefficients", coefficients}}, kSize);
    TransformOf(tall).SetLocalScale({0.1f, 0.12f, 0.1f});
    for (int frame = 0; frame < 50; ++frame) {
        RunFrames(1);
        // The pinned row is at 15 * 0.12 = 1.8 m, while cloth cut for a scale of 0.1 is 1.5 m
        // long, so its free corner may hang up to 0.3 m above the pose.
        EXPECT_NEAR(DrawCorner(tall).y, 0.2f, 0.15f);
    }
}

TEST_F(Cape, HangsStillAsAShirtThatNeckAndBeltHold) {
    constexpr int kColumns = 24, kRows = 9;
    std::vector<Vector3f> positions;
    for (int vertex = 0; vertex < (kColumns + 1) * kRows; ++vertex) {
        const float degrees = float(vertex % (kColumns + 1) % kColumns) * 15; // the last column meets the first
        const float row = float(vertex / (kColumns + 1));
        const float radius = 0.18f + 0.003f * row * (kRows - 1 - row);
        positions.push_back(RotateVector(TurnAbout({0, 1, 0}, degrees), {radius, 0.05f * row, 0}));
    }
    Mesh& mesh = MakeGridMesh(kColumns + 1, kRows);
    mesh.SetVertices(positions);
    AddSkin(mesh, 1);
    // There are 24 rather than 25 entries to a row, because the seam's two columns coincide and
    // share their particles. The loop below pins the first and last 24, the belt and the neck.
    std::vector<FieldValue> coefficients(kColumns * kRows, {0.1f, 0, 0, 0});
    for (size_t i = 0; i < kColumns; ++i) coefficients[i] = coefficients[coefficients.size() - 1 - i] = {0, 0, 0, 0};
    auto& renderer = AddCape();
    renderer.SetMesh(&mesh);
    // This frame lets the cloth take up the new mesh before it gets coefficients that fit only
    // that mesh.
    RunFrames(1);
    Set(*renderer.GetCloth(), {{"m_Damping", 0.3f}, {"m_Coefficients", coefficients}});
    RunFrames(500);
    const auto before = Draw(renderer);
    RunFrames(1);
    const auto after = Draw(renderer);
    for (size_t i = 0; i < positions.size(); ++i)
        EXPECT_THAT(after.GetPosition(i), IsNear(before.GetPosition(i), 1e-4f)) << "it trembles";
}

TEST_F(Cape, HasTheSizeOfItsWearer) {
    const FieldValue loose{10, 0, 0, 0}, pinned{0, 0, 0, 0};
    auto& renderer = AddCape(
        {{"m_Damping", 0.5f}, {"m_Coefficients", {loose, loose, loose, loose, loose, loose, pinned, pinned, pinned}}});
    // Scale 0 squeezes the cape into a point, and the 3 after it shows that the simulation
    // recovers from that.
    for (float scale : {0.1f, 0.0f, 3.0f}) {
        TransformOf(renderer).SetLocalScale({scale, scale, scale});
        RunFrames(100);
        EXPECT_THAT(DrawCorner(renderer), IsNear({}, 0.03f * scale + 3e-3f)) << scale;
    }
}

TEST_F(Cape, OfADollIsNoSofterThanItsModel) {
    const FieldValue loose{10, 0, 0, 0}, pinned{0, 0, 0, 0};
    auto& renderer = AddCape({{"m_Damping", 0.5f},
                              {"m_StretchingStiffness", 0.2f},
                              {"m_Coefficients", {loose, loose, loose, loose, loose, loose, pinned, pinned, pinned}}});
    TransformOf(renderer).SetLocalScale({0.1f, 0.1f, 0.1f});
    RunFrames(100);
    // The cape is 0.2 m high at this scale, so a stiffness of 0.2 may cost it no more than 0.01 m,
    // a twentieth.
    EXPECT_THAT(DrawCorner(renderer), IsNear({}, 0.01f));
}

TEST_F(Cape, IsWornAndLitOnTheOtherSideAtOnceWhenItsHeroTurnsRound) {
    const FieldValue loose{10, 0, 0, 0}, pinned{0, 0, 0, 0};
    auto& renderer = AddCape({{"m_Coefficients", {loose, loose, loose, loose, loose, loose, pinned, pinned, pinned}}});
    for (const auto& [side, degrees] : {std::pair{1.0f, 0.0f}, {-1.0f, 0.0f}, {-1.0f, 180.0f}}) {
        TransformOf(renderer).SetLocalPoseAndScale({5, 5, 5}, TurnAbout({0, 1, 0}, degrees), {side, 1, 1});
        RunFrames(5);
        const TestGfxDevice::Draw draw = Draw(renderer);
        Vector3f normal;
        // The normal follows the position in a vertex, so vertex 0 has it 12 bytes in.
        std::memcpy(&normal, &draw.vertices.at(sizeof(Vector3f)), sizeof(normal));
        // Mirroring reverses the winding of the triangles, yet the normal has to keep pointing to
        // -z.
        EXPECT_THAT(normal, IsNear({0, 0, -1}, 0.1f));
        EXPECT_THAT(draw.GetPosition(2), IsNear({2 * side, 0, 0}, 0.1f));
    }
}

TEST_F(Cape, SurvivesBeingSwitchedRemeshedAndTakenApart) {
    auto& renderer = AddCape();
    SkinnedCloth& cloth = *renderer.GetCloth();
    gPlayerLoopCallbacks.updateCloth(); // before any time has passed
    RunFrames(20);
    cloth.SetEnabled(false);
    RunFrames(1);
    EXPECT_THAT(DrawCorner(renderer), IsNear({}));
    cloth.SetEnabled(true);
    RunFrames(1);
    EXPECT_GT(DrawCorner(renderer).y, -0.011f) << "it fades in";

    renderer.SetMesh(&MakeSkin(6));
    RunFrames(20);
    EXPECT_EQ(cloth.GetKitCloth()->GetNumberOfParticles(), 36u);
    EXPECT_THAT(DrawCorner(renderer), IsNear({0, -0.05f, 0}, 2e-3f));
    DestroyObjectChecked(&cloth);
    EXPECT_EQ(renderer.GetCloth(), nullptr);

    // First a renderer is destroyed under its cloth, then a cloth is added without a renderer; the
    // updates have to run through both.
    auto& doomed = AddCape();
    RunFrames(2);
    DestroyObjectChecked(&doomed);
    FreeDestroyedObjects();
    Add<SkinnedCloth>(Place());
    RunFrames(2);
}

TEST_F(Cape, StandsStillInAPausedGameAndGoesOnAtFullSpeed) {
    TimeManager& time = GetTimeManager();
    // A capture rate makes each Update advance the game by 1/50 s, whatever the real clock does.
    time.SetCaptureFrameRate(50);
    auto setTimeScale = [&](float scale) {
        time.SetTimeScale(scale);
        time.Update();
    };
    setTimeScale(1);
    auto fall = [&](int framesPaused) {
        auto& renderer = AddCape();
        RunFrames(3);
        const Vector3f corner = DrawCorner(renderer);
        setTimeScale(0);
        RunFrames(framesPaused);
        EXPECT_THAT(DrawCorner(renderer), IsNear(corner));
        setTimeScale(1);
        RunFrames(2);
        return DrawCorner(renderer);
    };
    const Vector3f corner = fall(0);
    EXPECT_LT(corner.y, -0.01f);
    // Both capes get five unpaused frames, so equal corners show that a pause is neither simulated
    // nor made up for later.
    EXPECT_THAT(fall(1000), IsNear(corner));
}

TEST_F(Cape, ReportsAnUnusableScaleOnceAndStillFeelsTheWind) {
    for (const char* field : {"m_WorldVelocityScale", "m_WorldAccelerationScale"}) {
        auto& renderer =
            AddCape({{field, kNotANumber}, {"m_UseGravity", false}, {"m_ExternalAcceleration", {9, 0, 0}}});
        RunFrames(50);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("scale is out of range")));
        EXPECT_THAT(DrawCorner(renderer), IsNear({0.05f, 0, 0}, 2e-3f));
    }
}

TEST(SkinnedClothScenes, AreFourForEachProcessorUpToALimit) {
    // Six processors give 4 * 6 = 24 scenes and ten would give 40 but stop at 32, while a lone
    // processor gets 1 instead of 4.
    for (auto [processors, scenes] : {std::pair{1, 1}, {6, 24}, {8, 32}, {10, 32}})
        EXPECT_EQ(GetSkinnedClothSceneLimit(processors), scenes);
}
