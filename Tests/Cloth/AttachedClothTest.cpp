/*
 * Checks that cloth held by colliders follows them, comes to rest and lets go when it should.
 * Tests use the fixture's helpers to make a sheet and its colliders, advance the simulation with
 * Step or with Run for a number of seconds, and compare the bounds of the cloth. An entry of
 * m_AttachedColliders has the collider, then whether the cloth acts back on it, then whether the
 * attachment can tear. A cloth that sleeps has come to rest, which bounds alone would not show.
 */
#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Physics/CharacterController.h"
#include "Tests/Cloth/SheetTest.h"

TEST_F(Sheet, HangsFromItsColliderFollowsItAndFallsWithoutIt) {
    BoxCollider& bar = AddBar(0);
    // Turned by 90 degrees the sheet starts out flat, with one edge at the bar, and has to swing
    // down until its lower edge is 2 below.
    auto& cloth = AddSheet({}, 90, {{"m_Damping", 0.5f}, {"m_AttachedColliders", {{&bar, false, false}}}});
    Run(6);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({0, -2, 0}, 0.03f));
    EXPECT_TRUE(cloth.GetKitCloth()->IsSleeping());
    // Carries the bar 1 unit along z in 25 small moves of 0.04, which the cloth follows by
    // swinging after it.
    for (float i = 1; i <= 25; ++i) {
        TransformOf(bar).SetPosition({1, 0, i / 25});
        Step();
    }
    Run(6);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({0, -2, 1}, 0.03f));
    // A jump of 50 in one step is too far to be dragged, so the whole sheet has to be there after
    // that very step.
    TransformOf(bar).SetPosition({51, 0, 1});
    Step();
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({50, -2, 1}, 0.03f)) << "teleported";
    bar.SetEnabled(false);
    Run(2);
    // Even the top edge is now lower than the bottom edge was while it hung.
    EXPECT_LT(BoundsOf(cloth).max.y, -2);
}

TEST_F(Sheet, StaysOnAPoleThatAHeroWithABodyPicksUpAndDrops) {
    BoxCollider& pole = AddBar(2);
    auto& flag = AddSheet({}, 0, {{"m_AttachedColliders", {{&pole, false, false}}}});
    // A collider under a parent with a Rigidbody becomes part of that body, so picking up and
    // dropping the pole changes its body twice. The attachment has to last through both.
    Rigidbody& hero = Add<Rigidbody>(Place({1, 1, 9}), {{"m_IsKinematic", true}});
    Step();
    for (bool isCarried : {true, false}) {
        TransformOf(pole).SetParent(isCarried ? &TransformOf(hero) : nullptr, SetParentMode::KeepWorldPose);
        TransformOf(pole).SetPosition({1, 2, isCarried ? 9.f : 20.f}); // on the hero's back, then on the goal
        Run(2);
        EXPECT_THAT(BoundsOf(flag).max, IsNear({2, 2, isCarried ? 9.f : 20.f}, 0.05f));
    }
    DestroyObjectChecked(&pole);
    // Frees the memory at once, so that the new bar can get the old address. An attachment that
    // went by the address alone would then hold on to the wrong collider, and the flag would not
    // fall.
    FreeDestroyedObjects();
    AddBar(20); // may get the memory of the one that is gone
    Run(1);
    EXPECT_LT(BoundsOf(flag).max.y, -2);
}

TEST_F(Sheet, HangsStillHoweverManyCellsItHas) {
    BoxCollider& rail = AddBar(10);
    TransformOf(rail).SetLocalScale({10, 1, 1});
    // 41 vertices make 40 cells a side, and at a quarter of a unit each the curtain measures 10 x
    // 10. It may sag by no more than 0.2.
    auto& curtain =
        AddSheet({}, 0, {{"m_Mesh", &MakeGridMesh(41, 41)}, {"m_AttachedColliders", {{&rail, false, false}}}});
    Run(4);
    EXPECT_THAT(BoundsOf(curtain).min, IsNear({0, 0, 0}, 0.2f));
    EXPECT_THAT(BoundsOf(curtain).max, IsNear({10, 10, 0}, 0.2f));
}

TEST_F(Sheet, HangsStillFromItsPoleInStillAir) {
    // The pole is thin and upright, so it holds a side edge of the flag and the rest can swing
    // round it.
    BoxCollider& pole = Add<BoxCollider>(Place(), {{"m_Size", {0.05f, 9, 0.05f}}});
    auto& flag = AddSheet({}, 0,
                          {{"m_BendingStiffness", 0.3f},
                           {"m_Damping", 0.05f},
                           {"m_Thickness", 0.05f},
                           {"m_AttachedColliders", {{&pole, false, false}}}});
    Run(30);
    EXPECT_TRUE(flag.GetKitCloth()->IsSleeping()) << "it whirls round the pole";
}

TEST_F(Sheet, HangsStillAsASkirt) {
    std::vector<Vector3f> positions;
    for (int vertex = 0; vertex < 9 * 21; ++vertex) {
        // 20 columns of 18 degrees make the full turn. Column 20 becomes 0 again by the second
        // remainder, so its vertices have the same positions as those of column 0.
        const float degrees = float(vertex % 21 % 20) * 18; // the last column meets the first
        const float row = float(vertex / 21);
        // Row 0 is the hem, with a radius of 0.3 at height 0. Row 8 is the top, with a radius of
        // 0.3 - 0.16 = 0.14 at height 0.56, where the waist is.
        positions.push_back(RotateVector(TurnAbout({0, 1, 0}, degrees), {0.3f - 0.02f * row, 0.07f * row, 0}));
    }
    Mesh& mesh = MakeGridMesh(21, 9);
    mesh.SetVertices(positions);
    // The box is just 0.01 high, so it takes hold of the top row and not of the next one at 0.49.
    BoxCollider& waist = Add<BoxCollider>(Place({0, 0.56f, 0}), {{"m_Size", {1, 0.01f, 1}}});
    auto& skirt = Add<InteractiveCloth>(Place(), {{"m_Mesh", &mesh},
                                                  {"m_Damping", 0.3f},
                                                  {"m_Thickness", 0.02f},
                                                  {"m_AttachedColliders", {{&waist, false, false}}}});
    Run(10);
    EXPECT_TRUE(skirt.GetKitCloth()->IsSleeping()) << "it trembles";
}

TEST_F(Sheet, OfManyCellsHangsStillFromItsCorners) {
    auto addNail = [](float x) { return &Add<BoxCollider>(Place({x, 2, 0}), {{"m_Size", {0.1f, 0.1f, 0.1f}}}); };
    auto& banner = AddSheet({}, 0,
                            {{"m_Mesh", &MakeGridMesh(33, 33)},
                             {"m_Damping", 0.3f},
                             {"m_Thickness", 0.05f},
                             {"m_AttachedColliders", {{addNail(0), false, false}, {addNail(2), false, false}}}});
    // 32 cells of 1/16 make the banner 2 wide and 2 high, so that the two nails sit at its upper
    // corners.
    TransformOf(banner).SetLocalScale({1 / 16.f, 1 / 16.f, 1});
    Run(10);
    EXPECT_TRUE(banner.GetKitCloth()->IsSleeping()) << "it shakes";
}

TEST_F(Sheet, IsAsElasticHoweverManyCellsItHas) {
    for (int cells : {8, 16, 32}) {
        BoxCollider& rail = AddBar(2);
        auto& curtain = AddSheet({}, 0,
                                 {{"m_Mesh", &MakeGridMesh(cells + 1, cells + 1)},
                                  {"m_Damping", 0.5f},
                                  {"m_StretchingStiffness", 0.2f},
                                  {"m_AttachedColliders", {{&rail, false, false}}}});
        // The scale keeps the curtain at 2 x 2 whatever the number of cells, so the stretch can be
        // compared.
        TransformOf(curtain).SetLocalScale({2.f / float(cells), 2.f / float(cells), 1});
        Run(4);
        // Unstretched, the lower edge would hang at 0. It should give by about 0.35, whether 8
        // cells share the load or 32.
        EXPECT_NEAR(BoundsOf(curtain).min.y, -0.35f, 0.05f) << cells;
        DestroyObjectChecked(curtain.GetGameObject());
        DestroyObjectChecked(rail.GetGameObject());
    }
}

TEST_F(Sheet, BlowsInABreezeFarFromTheOriginToo) {
    BoxCollider& bar = AddBar(2);
    // Near 2000 neighbouring floats are about 0.0001 apart, so small motions within a step could
    // get lost in world coordinates.
    TransformOf(bar).SetPosition({2001, 2, 2000});
    auto& flag = AddSheet({2000, 0, 2000}, 0,
                          {{"m_ExternalAcceleration", {0, 0, 3}}, {"m_AttachedColliders", {{&bar, false, false}}}});
    Run(1);
    EXPECT_GT(BoundsOf(flag).max.z, 2000.5f);
}

TEST_F(Sheet, GoesWhereItsColliderGoesWhileUnseen) {
    BoxCollider& bar = AddBar(2);
    auto& flag = AddSheet({}, 0, {{"m_AttachedColliders", {{&bar, false, false}}}});
    auto& renderer = Add<ClothRenderer>(*flag.GetGameObject());
    // Tells the cloth that no camera sees it, which must not leave it behind when the bar moves.
    renderer.RendererBecameInvisible();
    for (float i = 1; i <= 50; ++i) {
        TransformOf(bar).SetPosition({1, 2, 0.1f * i});
        Step();
    }
    // Brings the renderer's bounds up to date before they are read.
    renderer.UpdateRenderer();
    EXPECT_THAT(renderer.GetWorldAABB().center, IsNear({1, 1, 5}, 0.05f));
}

TEST_F(Sheet, StartsWhereAScriptPutsItOnceItIsMade) {
    auto& cloth = AddSheet({}, 0, {{"m_UseGravity", false}});
    auto& renderer = Add<ClothRenderer>(*cloth.GetGameObject());
    // 8 cells of 0.5 make the sheet 4 wide from x = 7 on, so its center is at 7 + 2 = 9, with y at
    // 2.
    TransformOf(cloth).SetLocalPoseAndScale({7, 0, 0}, {}, {0.5f, 0.5f, 0.5f});
    renderer.UpdateRenderer();
    EXPECT_THAT(renderer.GetWorldAABB().center, IsNear({9, 2, 0}, 1e-3f));
    // Until the first step the transform still places the cloth. After that the simulation does,
    // so the move to 9 has no effect and the sheet stays at 8.
    TransformOf(cloth).SetPosition({8, 0, 0});
    Step();
    TransformOf(cloth).SetPosition({9, 0, 0});
    Step();
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({8, 0, 0}, 1e-3f));
}

TEST_F(Sheet, HangsOnACharacterThatWakesAfterIt) {
    GameObject& scene = Place();
    auto& wearer = Add<CharacterController>(Place({1, 0, 0}));
    auto& cape = AddSheet({}, 90, {{"m_AttachedColliders", {{&wearer, false, false}}}});
    // The cape becomes the first child and so wakes before the wearer when the scene is switched
    // on again. It must still find the collider that comes after it.
    TransformOf(cape).SetParent(scene.GetTransform(), SetParentMode::KeepWorldPose);
    TransformOf(wearer).SetParent(scene.GetTransform(), SetParentMode::KeepWorldPose);
    scene.SetActive(false);
    scene.SetActive(true);
    Run(2);
    EXPECT_GT(BoundsOf(cape).max.y, -0.1f);
}

TEST_F(Sheet, BendingStiffnessHoldsAnOverhangUp) {
    // The clamp reaches from z = -0.05 to 1.25, so the last 0.75 of the flat sheet is without
    // support.
    BoxCollider& clamp = Add<BoxCollider>(Place({1, 0, 0.6f}), {{"m_Size", {3, 0.05f, 1.3f}}});
    auto& limp = AddSheet({}, 90, {{"m_Damping", 1}, {"m_AttachedColliders", {{&clamp, false, false}}}});
    auto& stiff = AddSheet(
        {}, 90, {{"m_Damping", 1}, {"m_BendingStiffness", 1}, {"m_AttachedColliders", {{&clamp, false, false}}}});
    Run(3);
    EXPECT_GT(BoundsOf(stiff).min.y, BoundsOf(limp).min.y + 0.1f);
}

TEST_F(Sheet, FillsInTheWindHoweverFastItsBoat) {
    for (float speed : {0.f, 20.f}) {
        Rigidbody& boat = Add<Rigidbody>(Place(), {{"m_UseGravity", false}, {"m_Constraints", 112}});
        auto addSpar = [&](float height) -> BoxCollider& {
            return Add<BoxCollider>(Place({1, height, 0}, boat.GetGameObject()), {{"m_Size", {3, 0.05f, 0.05f}}});
        };
        auto& sail = AddSheet({}, 0,
                              {{"m_Mesh", &MakeGridMesh(17, 17)},
                               {"m_Damping", 0.01f},
                               {"m_Thickness", 0.05f},
                               {"m_ExternalAcceleration", {0, 0, 10}},
                               {"m_AttachedColliders", {{&addSpar(0), false, false}, {&addSpar(2), false, false}}}});
        TransformOf(sail).SetLocalScale({0.125f, 0.125f, 0.125f});
        for (int i = 0; i < 300; ++i) {
            // Set anew in each step, so that the speed of the boat stays exact.
            boat.SetVelocity({0, 0, speed});
            Step();
        }
        // Measured from the boat, the belly of the sail must be the same at rest and at 20 units a
        // second: the attachment carries the sail along, and the motion itself adds no wind.
        EXPECT_NEAR(AABB(BoundsOf(sail)).center.z - TransformOf(boat).GetPosition().z, 0.08f, 0.03f) << speed;
        DestroyObjectChecked(sail.GetGameObject());
        DestroyObjectChecked(boat.GetGameObject());
    }
}

TEST_F(Sheet, ATearableAttachmentLetsGoWhenItIsPulledAway) {
    for (const bool pullsUp : {false, true}) {
        BoxCollider& top = AddBar(2);
        BoxCollider& foot = AddBar(0);
        // The tearable attachment is the one that gets pulled, the top or the foot, while the
        // other holds fast.
        auto& cloth = AddSheet(
            {}, 0, {{"m_Damping", 1}, {"m_AttachedColliders", {{&top, false, pullsUp}, {&foot, false, !pullsUp}}}});
        for (float i = 0; i < 100; ++i) {
            // 100 moves of 0.02 take the bars almost 4 apart, twice the height of the sheet.
            TransformOf(pullsUp ? top : foot).SetPosition({1, pullsUp ? 2 + 0.02f * i : -0.02f * i, 0});
            Step();
        }
        Run(2);
        // The extent is half the height, so a sheet of 2 gives about 1, and one still held at both
        // ends would give about 2.
        EXPECT_LT(AABB(BoundsOf(cloth)).extent.y, 1.1f) << "still strung out";
        EXPECT_FALSE(cloth.IsTorn());
        for (GameObject* used : {cloth.GetGameObject(), top.GetGameObject(), foot.GetGameObject()})
            DestroyObjectChecked(used);
    }
}
