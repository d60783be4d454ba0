/*
 * Bakes small occlusion data sets and checks which renderers, lights and shadow casters survive
 * culling. In the fixture, Bake describes a wall with a door, Load hands the result to the scene
 * settings together with the renderers and the portal, and See runs a frame, culls again and
 * returns the visible names. Renderers in the baked list become static nodes whose handle is their
 * place in it; the others are culled as moving ones. The last test gets its data from a packed
 * level.
 */
#include "Runtime/Camera/Occlusion/OcclusionCulling.h"
#include "Packer/Authoring.h"
#include "Platform/Occlusion/Baker.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Occlusion/OcclusionCamera.h"
#include "Runtime/Camera/Occlusion/OcclusionPortal.h"
#include "Runtime/Camera/Occlusion/SceneSettings.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Tests/Camera/Stage.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {
/// A wall across the view at z = 5, with a door in its middle. Neither is drawn.
class TwoRooms : public testing::Test {
protected:
    // User indices count through the renderers and then the portals: with four renderers, 4 means
    // the door and a smaller number names a renderer.
    void Bake(const std::vector<Renderer*>& renderers, uint32_t gateUserIndex) {
        Occlusion::BakeInput input;
        input.viewVolume = {{-20, -20, -20}, {20, 20, 20}};
        input.occluders = {{{-20, -20, 5}, {-1, 20, 6}}, {{1, -20, 5}, {20, 20, 6}}};
        input.gates = {{{{-1, -20, 5}, {1, 20, 6}}, gateUserIndex}};
        for (Renderer* renderer : renderers) {
            // A missing renderer still adds an object, with a zero box, so that the indices after
            // it stay in step with the list.
            const AABB box = renderer ? renderer->GetWorldAABB() : AABB::zero;
            input.objects.push_back({ToOcclusionBox(box), uint32_t(input.objects.size())});
        }
        Load(Occlusion::Bake(input).Save(), renderers);
    }
    void Load(const std::vector<uint8_t>& bytes, const std::vector<Renderer*>& renderers = {}) {
        GetSceneSettings()->SetOcclusion(bytes, renderers, {&door, 1});
        GetSceneSettings()->AwakeAfterLoad(kAwakeCreated);
    }
    Log See() {
        // The frame lets the scene take up moved or destroyed objects before the separate Cull.
        // The results stay in the fixture for checks on lights and parameters.
        stage.RunFrames();
        results.Clear();
        camera.Cull(results);
        Log names;
        for (const VisibleNode& node : results.visibleNodes)
            names.push_back(AsRendererComponent(*node.renderer)->GetName());
        return names;
    }

    // Members are built in this order, so stage must stay ahead of the camera and quads that are
    // made through it.
    Stage stage;
    CullResults results;
    Camera& camera = stage.AddCamera();
    OcclusionPortal* door = GameObject::Create("Door")->AddComponent<OcclusionPortal>();
    // Near stands before the wall and Ahead is seen through the door. The line from the origin to
    // Aside crosses z = 5 at x = -3.5, where the wall is solid.
    Renderer& near = stage.AddQuad("Near", {2, 0, 3});
    Renderer& ahead = stage.AddQuad("Ahead", {0, 0, 10});
    Renderer& aside = stage.AddQuad("Aside", {-7, 0, 10});
    Renderer& behind = stage.AddQuad("Behind", {0, 0, -3});
};
} // namespace

TEST_F(TwoRooms, WallsHideStaticAndMovingThingsAndLightsAndDoorsObeyTheirPortal) {
    Renderer& walker = stage.AddQuad("Walker", {7, 0, 10});
    GameObject* lamp = GameObject::Create("Lamp");
    lamp->GetTransform()->SetPosition({0, 0, 18});
    lamp->AddComponent<Light>(); // its range of 10 ends before the wall
    Bake({&behind, &aside, &near, &ahead}, 4);
    EXPECT_THAT(See(), ElementsAre("Near", "Ahead"));
    EXPECT_EQ(aside.GetSceneHandle(), 1);
    EXPECT_EQ(results.activeLights.lights.size(), 1u);
    // The line of sight now crosses z = 5 at about x = 0.42, within the door's -1 to 1. Walker was
    // not baked, so it comes after the static nodes.
    GetTransform(walker).SetPosition({1, 0, 12});
    EXPECT_THAT(See(), ElementsAre("Near", "Ahead", "Walker"));

    door->SetOpen(false);
    EXPECT_THAT(See(), ElementsAre("Near"));
    EXPECT_EQ(results.activeLights.lights.size(), 0u);
    EXPECT_EQ(stage.GetCenter(), kBlue);
    // An inactive portal blocks nothing, although it was last set closed.
    door->GetGameObject()->SetActive(false);
    EXPECT_THAT(See(), ElementsAre("Near", "Ahead", "Walker"));

    GetTransform(camera).SetPosition({0, 0, -30}); // outside the baked space
    EXPECT_EQ(See().size(), 5u);
    EXPECT_FALSE(results.sceneCullingParameters.useOcclusionForLights);
}

TEST_F(TwoRooms, HiddenCastersCountOnlyWhenTheirShadowFallsOnWhatIsSeen) {
    Bake({&near, &ahead, &aside}, 3);
    door->SetOpen(false);
    ASSERT_THAT(See(), ElementsAre("Near"));
    SceneCullingParameters parameters = results.sceneCullingParameters;
    // Light travels along (9, 0, -7), from Aside to Near, so that shadow lands on Near. Ahead
    // shifted by the same vector ends at (9, 0, 3), clear of Near at x = 2, and is left out.
    parameters.lightDirection = GetTransform(near).GetPosition() - GetTransform(aside).GetPosition();
    IndexLists casters;
    CullShadowCastersWithOcclusion(parameters, casters);
    EXPECT_THAT(casters[kStaticNodes], ElementsAre(near.GetSceneHandle(), aside.GetSceneHandle()));
}

TEST_F(TwoRooms, RenderersThatAreMissingRepeatedOrDestroyedLeavePlaceholders) {
    Bake({nullptr, &ahead, &ahead, &near}, 4);
    EXPECT_THAT(See(), ElementsAre("Ahead", "Near"));
    DestroyObjectChecked(&near);
    EXPECT_THAT(See(), ElementsAre("Ahead"));
    // The null, the repeat and the destroyed renderer keep their nodes, so the handles of the
    // others do not shift.
    EXPECT_EQ(GetRendererScene().GetStaticNodes().nodes.size(), 4u);

    Bake({&ahead}, 0); // a gate that names a renderer has no portal, and stays closed
    EXPECT_THAT(See(), ElementsAre());
    // The new data replaces the four old nodes: Ahead is now static, Aside and Behind are moving.
    EXPECT_EQ(GetRendererScene().GetNodeCount(), 3);
}

TEST_F(TwoRooms, DamagedOrOldDataAndANewLevelMeanNoOcclusion) {
    std::vector<uint8_t> bytes = Occlusion::Bake({}).Save();
    bytes[4] = 0; // the version
    Load(bytes);
    // Three bytes end before the version at offset 4.
    Load({1, 2, 3});
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Please rebake"), HasSubstr("damaged")));
    // With just the view left to cull by, Aside appears despite the wall and Behind stays out.
    EXPECT_THAT(See(), UnorderedElementsAre("Near", "Ahead", "Aside"));

    Bake({&near, nullptr}, 2);
    See();
    stage.LoadLevel("Empty");
    stage.RunFrames();
    EXPECT_EQ(GetRendererScene().GetNodeCount(), 0);
    EXPECT_EQ(GetRendererScene().GetOcclusionData(), nullptr);
}

TEST(OcclusionCulling, ALevelBringsItsBakedData) {
    auto level = [](auto& scene) {
        AddComponent(Place(scene, "Eye"), "Camera");
        auto crate = Place(scene, "Crate", {0, 0, 10});
        AddComponent(crate, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
        AddComponent(crate, "MeshRenderer");
        Renderer* renderer = FindObjectsOfClass<Renderer>().front();
        Occlusion::BakeInput input;
        input.viewVolume = {{-9, -9, -9}, {9, 9, 9}};
        input.occluders = {{{-9, -9, 5}, {9, 9, 6}}};
        input.objects = {{ToOcclusionBox(renderer->GetWorldAABB()), 0}};
        GetSceneSettings()->SetOcclusion(Occlusion::Bake(input).Save(), {&renderer, 1}, {});
    };
    PackedGame game({{"Walled", level}});
    game.RunFrames();
    const Renderer* crate = FindObjectsOfClass<Renderer>().front();
    EXPECT_EQ(GetRendererScene().GetStaticNodes().nodes[0].renderer, crate);
    EXPECT_FALSE(crate->IsVisibleInScene());
    // Seeing the crate with occlusion off proves that the wall hid it before, not the edge of the
    // view.
    FindObjectsOfClass<Camera>().front()->SetUseOcclusionCulling(false);
    game.RunFrames();
    EXPECT_TRUE(crate->IsVisibleInScene());
}
