/*
 * Checks how renderers enter, change and leave the scene, by what a script hears and by the colour
 * of single pixels. A test puts cameras and quads on a Stage, changes them from outside or from
 * within a rendering callback, runs frames, and then reads the log and the screen. Changes show in
 * the frames that follow, so a check of pixels needs RunFrames before it. TakeLog empties the log,
 * so an expectation covers just what was heard since the last one.
 */
#include "Runtime/Camera/Scene/LODGroup.h"
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IAnimationBinding.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/TestMeshes.h"
#include "Tests/Support/TestShaders.h"

using testing::ElementsAre;
using testing::IsEmpty;

// OnWillRenderObject comes once per camera, so two cameras give two in a frame, while
// OnBecameVisible comes once for the renderer as a whole.
TEST(Renderer, ScriptsHearOnceThatItIsVisibleAndAFrameLateThatItIsNot) {
    Stage stage;
    stage.AddCamera();
    stage.AddCamera();
    Renderer& quad = stage.AddQuad("Q", {0, 0, 1});
    stage.Watch(quad);
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), ElementsAre("Q.OnBecameVisible", "Q.OnWillRenderObject", "Q.OnWillRenderObject"));
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), ElementsAre("Q.OnWillRenderObject", "Q.OnWillRenderObject"));

    // Behind both cameras the quad is culled. The first frame after the move logs nothing, and
    // OnBecameInvisible comes with the second.
    GetTransform(quad).SetPosition({0, 0, -1});
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), IsEmpty());
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), ElementsAre("Q.OnBecameInvisible"));

    // The quad moves while it is inactive, so it has to enter the scene anew at its new place.
    quad.GetGameObject()->SetActive(false);
    GetTransform(quad).SetPosition({0, 0, 1});
    quad.GetGameObject()->SetActive(true);
    stage.RunFrames();
    EXPECT_TRUE(quad.IsVisibleInScene());
    // Drops the messages of the frame above, so that the next check holds just what SetEnabled
    // causes: OnBecameInvisible at once, with no frame run in between.
    stage.TakeLog();
    quad.SetEnabled(false);
    EXPECT_THAT(stage.TakeLog(), ElementsAre("Q.OnBecameInvisible"));
}

// At a distance of 2 the screen spans 4 units, so a unit is 16 pixels. Victim at x = -1 is looked
// for in column 32 - 16 = 16, Late at (1, 1) in column and row 32 + 16 = 48, and Killer, once
// moved, at the center.
TEST(Renderer, WhatACallbackRemovesIsNeitherToldNorDrawnAndWhatItMovesIsDrawnThere) {
    Stage stage;
    Camera& camera = stage.AddCamera("C");
    Renderer& late = stage.AddQuad("Late", {1, 1, 2});
    Renderer& victim = stage.AddQuad("Victim", {-1, 0, 2});
    Renderer& killer = stage.AddQuad("Killer", {1, -1, 2}, kGreen); // the latest enters the scene first
    stage.Watch(victim);
    stage.Watch(killer, [&](const std::string& message) {
        // Killer enters before Victim, so Victim dies while its own messages are still due. The
        // log may then hold no line of it.
        if (message == "OnBecameVisible") DestroyObjectChecked(victim.GetGameObject());
        if (message == "OnWillRenderObject") GetTransform(killer).SetPosition({0, 0, 2});
    });
    // The flag is shared because a watcher calls a copy of its reaction: a plain bool would be
    // true again in each new copy. The message is compared first, so that no other message uses up
    // the flag.
    stage.Watch(camera, [&, isFirst = std::make_shared<bool>(true)](const std::string& message) {
        if (message != "OnPreRender" || !std::exchange(*isFirst, false)) return;
        late.SetEnabled(false);
        late.SetEnabled(true);
        late.UpdateRenderer(); // the scene takes no renderers while a camera renders
    });
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), testing::Each(testing::Not(testing::StartsWith("Victim"))));
    EXPECT_EQ(stage.GetCenter(), kGreen);
    EXPECT_EQ(stage.GetPixel(16, 32), kBlue);
    EXPECT_EQ(stage.GetPixel(48, 48), kBlue);
    // Just Killer is left: Victim is destroyed, and Late waits to be let in until no camera
    // renders.
    EXPECT_EQ(GetRendererScene().GetNodeCount(), 1);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(48, 48), kRed);
    EXPECT_EQ(GetRendererScene().GetNode(late.GetSceneHandle()).renderer, &late);
}

// Last is added first and so gets the later node, behind First. Removing First moves Last from
// node 1 to node 0 while its new bounds are still queued. Were they left with the old index, the
// quad would stay culled behind the camera and the center would be blue.
TEST(Renderer, ANodeThatMovesKeepsItsQueuedBounds) {
    Stage stage;
    stage.AddCamera();
    Renderer &last = stage.AddQuad("Last", {0, 0, -1}), &first = stage.AddQuad("First", {0, 0, -1});
    stage.RunFrames();
    GetTransform(last).SetPosition({0, 0, 1});
    DestroyObjectChecked(&first);
    stage.RunFrames();
    EXPECT_EQ(last.GetSceneHandle(), 0);
    EXPECT_EQ(stage.GetCenter(), kRed);
    // Handle 1 is past the end now that one node is left, so it yields null and a report.
    EXPECT_EQ(GetRendererScene().RemoveRenderer(1), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid SceneHandle"));
}

TEST(Renderer, LayersHaveMasksAndCullDistances) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    GetTransform(camera).SetPosition({0, 0, 100});
    Renderer& quad = stage.AddQuad("Q", {8, 0, 110}); // 12.8 away
    // At a depth of 10 the screen spans 20 units, 3.2 pixels to each, so x = 8 falls at 32 + 25.6,
    // in column 57.
    auto isSeen = [&] {
        stage.RunFrames();
        return stage.GetPixel(57, 32) == kRed;
    };
    EXPECT_TRUE(isSeen());
    quad.GetGameObject()->SetLayer(9);
    camera.SetCullingMask(~(1u << 9));
    EXPECT_FALSE(isSeen());
    camera.SetCullingMask(1 << 9);
    camera.SetLayerCullDistance(9, 9);
    EXPECT_FALSE(isSeen());
    // Unless it is spherical, the distance is measured along the view, where the quad is 10 away:
    // 9 hides it and 11 shows it. As a sphere, 11 falls short of sqrt(8 * 8 + 10 * 10) = 12.8 and
    // hides it again.
    camera.SetLayerCullDistance(9, 11);
    EXPECT_TRUE(isSeen());
    camera.SetLayerCullSpherical(true);
    EXPECT_FALSE(isSeen());
}

TEST(Renderer, LODGroupsShowTheLevelOfTheirDistance) {
    Stage stage;
    Camera& camera = stage.AddCamera(); // with a field of view of 90 degrees, LOD distances are doubled
    LODGroup group;
    group.GetData() = {
        .referencePoint = {}, .sqrCullDistance = 40 * 40, .lodDistances = {10, 40}, .lodCount = 2, .fadeLength = 2};
    // The squares are 4 wide and meet at x = 0, one left of the center and one right of it.
    // Columns 30 and 33 hit them even from 21 away, where each is still some 6 pixels wide.
    group.AddRenderer(stage.AddQuad("Fine", {-2, 0, 0}, kRed, 4), 0);
    Renderer& coarse = stage.AddQuad("Coarse", {2, 0, 0}, kGreen, 4);
    group.AddRenderer(coarse, 1);
    auto show = [&](float distance, float bias = 1, int maximumLevel = 0) {
        // Both settings outlast a call, so they are set each time, and a call without them goes
        // back to a bias of 1 and level 0.
        QualitySettings::listeners.setLevelOfDetail(bias, maximumLevel);
        GetTransform(camera).SetPosition({0, 0, -distance});
        stage.RunFrames();
        return std::string(stage.GetPixel(30, 32) == kRed ? "fine" : "") +
               (stage.GetPixel(33, 32) == kGreen ? "coarse" : "");
    };
    // The doubled distances are compared with 10 and 40: 6 is fine, 12 is coarse, and 42 is beyond
    // the last level. 9 lies within the fade length of 2 before 10, where both levels are drawn.
    EXPECT_EQ(show(3), "fine");
    EXPECT_EQ(show(4.5f), "finecoarse");
    EXPECT_EQ(show(6), "coarse");
    EXPECT_EQ(show(21), "");
    // A bias of 2 makes 12 count as 6. A maximum level of 1 then rules out level 0 even close by.
    EXPECT_EQ(show(6, 2), "fine");
    EXPECT_EQ(show(3, 1, 1), "coarse");
    // The mask has one bit per level. Bit 0 forces the fine one even where the distance would cull
    // the group.
    group.GetData().forcedLODMask = 1;
    EXPECT_EQ(show(21), "fine");
    // A destroyed renderer leaves its group, so it belongs to no level and its mask is 0.
    DestroyObjectChecked(&coarse);
    EXPECT_EQ(group.GetLODMaskForRenderer(coarse), 0);
}

TEST(Renderer, IntermediateRenderersLastOneFrameAndOutliveTheirMesh) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    Mesh& mesh = MakeGridMesh();
    auto draw = [&](float x, int layer, Camera* only) -> MeshIntermediateRenderer& {
        IntermediateRenderer::Settings settings = {.material = stage.MakeColor(kRed), .layer = layer};
        settings.matrix.SetTranslate({x, -0.5f, 1});
        return CreateMeshIntermediateRendererFromMesh(settings, &mesh, 5, only);
    };
    EXPECT_EQ(draw(-1, 0, nullptr).GetSubsetIndex(0), 0);
    // A layer of 1000 does not fit a culling mask of 32 bits and reads back as 0.
    EXPECT_EQ(draw(0, 1000, &camera).GetLayer(), 0);
    stage.RunFrames();
    // One unit away the screen spans 2 units, so columns 16 and 48 lie half a unit to the right of
    // the two positions, -1 and 0.
    EXPECT_EQ(stage.GetPixel(16, 32), kRed);
    EXPECT_EQ(stage.GetPixel(48, 32), kRed);
    EXPECT_EQ(camera.GetIntermediateRenderers().GetCount() + GetRendererScene().GetIntermediateRenderers().GetCount(),
              0u);

    // Another camera's callback switches this one off before its turn.
    Camera& first = stage.AddCamera();
    // A lower depth renders earlier, so this camera's OnPreRender comes before the turn of the
    // other.
    first.SetDepth(-1);
    stage.Watch(first, [&](const std::string& message) {
        if (message == "OnPreRender") camera.SetEnabled(false);
    });
    draw(0, 0, &camera);
    stage.RunFrames();
    // The camera drew nothing in the frame above, yet its renderer must be gone with that frame.
    // Kept for later, it would turn up red now.
    first.SetEnabled(false);
    camera.SetEnabled(true);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(48, 32), kBlue);

    draw(0, 0, nullptr);
    // The mesh dies between the request and the frame, so the renderer must draw nothing rather
    // than read it.
    DestroyObjectChecked(&mesh);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(48, 32), kBlue);
}

TEST(Renderer, MaterialsSubsetsLightmapsAndSortingKeepInStep) {
    Stage stage;
    Renderer& quad = stage.AddQuad("Q", {5, 0, 0});
    quad.SetSubsetIndex(0, 7);
    // Growing the list from 1 material to 3 keeps subset 7 in slot 0 and gives the new slot 2 its
    // own number. A subset set by hand also marks the quad as batched, hence the identity matrix
    // below although it stands at x = 5.
    Material* own = quad.GetInstantiatedMaterial(2);
    EXPECT_EQ(quad.GetInstantiatedMaterial(2), own);
    EXPECT_EQ(quad.GetMaterialCount(), 3);
    EXPECT_EQ(quad.GetSubsetIndex(0), 7);
    EXPECT_EQ(quad.GetSubsetIndex(2), 2);
    EXPECT_EQ(quad.GetTransformInfo().worldMatrix, Matrix4x4f()) << "a static batch without a root is in world space";
    // Ends the batch, so that the transform counts again in the bounds below.
    quad.ClearSubsetIndices();

    GetTransform(quad).SetLocalScale({2, 6, 1});
    AABB bounds;
    EXPECT_TRUE(CalculateLocalBoundsFromRenderer(*quad.GetGameObject(), bounds));
    // The quad is 1 high, so half of it is 0.5 in local space whatever the scale, and 0.5 * 6 = 3
    // in the world.
    EXPECT_NEAR(bounds.extent.y, 0.5f, 1e-5f);
    EXPECT_EQ(quad.GetWorldAABB().extent.y, 3);

    // 254 counts as having an index, though not as being lightmapped. 300 is out of range, so it
    // is reported and the index becomes -1.
    quad.SetLightmapIndex(254);
    EXPECT_TRUE(quad.HasLightmapIndex() && !quad.IsLightmapped());
    quad.SetLightmapIndex(300);
    EXPECT_EQ(quad.GetLightmapIndex(), -1);
    EXPECT_THAT(TakeReports(), ElementsAre("Lightmap index must be less than 256"));
    quad.SetSortingOrder(-1);
    // The order fills the upper 16 bits, where -1 is 0xFFFF.
    EXPECT_EQ(quad.sortingKey, 0xFFFF0000);
}

TEST(Renderer, AnimationDrivesMaterialSlotsAndValues) {
    Stage stage;
    stage.AddCamera();
    Renderer& quad = stage.AddQuad("Q", {0, 0, 1});
    const IAnimationBinding& slots = *GetIAnimationBinding(uint8_t(BindKind::RendererMaterialSlot));
    const IAnimationBinding& values = *GetIAnimationBinding(uint8_t(BindKind::RendererMaterialProperty));
    // Turns the name of a curve into a bound target, or returns nothing if the binder rejects the
    // name. The flag for GenerateBinding is true for slots, whose values are objects rather than
    // floats.
    auto bind = [&](const IAnimationBinding& binder, const char* name) -> std::optional<BoundCurve> {
        GenericBinding binding;
        BoundCurve bound = {.targetObject = &quad};
        if (!binder.GenerateBinding(name, &binder == &slots, binding)) return {};
        EXPECT_NE(binder.BindValue(quad, binding, bound), kNothingBound);
        return bound;
    };
    for (const char* name : {"m_Materials.Array.data[-2]", "m_Materials.Array.data[0", "m_Materials.Array.data[]"})
        EXPECT_FALSE(bind(slots, name)) << name;
    // The prefix is required, and exactly one known channel must follow the property.
    for (const char* name : {"material._Color.q", "material._Color.rgb", "material._Color.", "_Color.r"})
        EXPECT_FALSE(bind(values, name)) << name;

    Material* tinted = MakeMaterial(
        R"(Shader "T" { Properties { _Color ("", Color) = (1,0,0,1) } SubShader { Pass { Color [_Color] } } })");
    slots.SetPPtrValue(*bind(slots, "m_Materials.Array.data[0]"), tinted->GetInstanceID());
    slots.SetPPtrValue(*bind(slots, "m_Materials.Array.data[1]"), 0);
    EXPECT_EQ(values.GetFloatValue(*bind(values, "material._Color.r")), 1);
    // Values go to the renderer's own properties, which are laid over the material's when it is
    // drawn. The letter y names the same channel as g, so it reads back the 1 written here.
    values.SetFloatValue(*bind(values, "material._Color.g"), 1);
    values.SetFloatValue(*bind(values, "material._Color.w"), 1);
    EXPECT_EQ(values.GetFloatValue(*bind(values, "material._Color.y")), 1);
    EXPECT_NE(quad.customPropertiesHash, 0u);
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kRed | kGreen) << "the red that no curve sets is the material's";
    EXPECT_EQ(tinted->GetColor(FastPropertyName("_Color")).g, 0) << "other renderers may share the material";
}

TEST(Renderer, PropertyBlocksWithEqualValuesButOtherNamesHaveDifferentHashes) {
    Stage stage;
    Renderer &wide = stage.AddQuad("Wide", {}), &high = stage.AddQuad("High", {});
    // Both blocks hold a single float of 2, so nothing but the name can set their hashes apart.
    wide.GetOrCreateCustomProperties().AddFloat(FastPropertyName("_Width"), 2);
    high.GetOrCreateCustomProperties().AddFloat(FastPropertyName("_Height"), 2);
    for (Renderer* renderer : {&wide, &high}) renderer->UpdateCustomPropertiesHash();
    EXPECT_NE(wide.customPropertiesHash, high.customPropertiesHash) << "equal hashes share one pass set-up";
}

TEST(RendererVisibility, ScriptsSwitchARendererForOneCameraOfASplitScreen) {
    Stage stage;
    Camera &left = stage.AddCamera("Left"), &right = stage.AddCamera("Right");
    left.SetNormalizedViewportRect({0, 0, 0.5f, 1});
    right.SetNormalizedViewportRect({0.5f, 0, 0.5f, 1});
    Renderer& quad = stage.AddQuad("Quad", {0, 0, 1});
    bool isShown = false; // to the left one alone
    // The quad has the wanted state from the left camera's OnPreCull to its OnPostRender and the
    // opposite one for the rest of the time, which is what the right camera draws with.
    stage.Watch(left, [&](const std::string& message) {
        if (message == "OnPreCull") quad.SetEnabled(isShown);
        if (message == "OnPostRender") quad.SetEnabled(!isShown);
    });
    for (bool show : {false, true}) {
        isShown = show;
        // The second frame makes the result independent of which camera goes first: by then the
        // left one has set the state for both.
        stage.RunFrames(2);
        EXPECT_EQ(stage.GetPixel(16, 32), show ? kRed : kBlue);
        EXPECT_EQ(stage.GetPixel(48, 32), show ? kBlue : kRed);
    }
}
