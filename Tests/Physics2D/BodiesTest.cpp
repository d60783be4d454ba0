#include "Tests/Physics2D/BodiesTest.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Tests/Support/Reports.h"

TEST_F(Bodies2D, PosesKeepDepthAndTilt) {
    for (const Quaternionf& tilt : {Quaternionf(), EulerToQuaternion({0.4f, 0, 0}), Quaternionf{0, 1, 0, 0}}) {
        const Thing thing = Make({1, 2, 7}, {{"Rigidbody2D", {{"m_AngularDrag", 0}}}});
        thing->SetRotation(tilt);
        thing.GetBody().SetAngularVelocity(1);
        Step(50);
        EXPECT_NEAR(thing->GetPosition().y, 2 - 9.81f / 2 * 1.02f, 1e-3);
        EXPECT_EQ(thing->GetPosition().z, 7);
        EXPECT_NEAR(std::abs(Dot(thing->GetRotation(), MakeRotationAboutZ(1) * tilt)), 1, 1e-5);
    }
}

TEST_F(Bodies2D, ParentsAreWrittenFirstAndCarryOnlyKinematicChildren) {
    const Thing free = Make({5, 0, 0}, {{"Rigidbody2D", kWeightless}});
    const Thing parent = Make({}, {{"Rigidbody2D"}});
    const Thing carried = Make({-5, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &parent);
    free->SetParent(parent.operator->(), SetParentMode::KeepWorldPose);
    Step(20);
    EXPECT_NEAR(free->GetPosition().y, 0, 1e-5);
    EXPECT_NEAR(carried.GetBody().GetPosition().y, parent->GetPosition().y, 1e-5);
    EXPECT_LT(parent->GetPosition().y, -0.5f);
}

TEST_F(Bodies2D, PiecesKeepTheirPlacesOnABoardThatPopsUpFromNothing) {
    const Thing board = Make({}, {});
    for (const Vector3f& scale : {Vector3f(), Vector3f(0, 0, 1), Vector3f(0, 1, 1), Vector3f(1, 0, 1)})
        for (const bool isKinematic : {false, true}) {
            board->SetLocalScale(scale);
            const Thing piece =
                Make({3, 2, 0}, {{"Rigidbody2D", {{"m_IsKinematic", isKinematic}, {"m_Interpolate", 1}}}}, &board);
            Step(2);
            board->SetLocalScale({1, 1, 1});
            EXPECT_EQ(piece->GetPosition(), Vector3f(3, 2, 0)) << isKinematic;
            EXPECT_EQ(piece.GetBody().GetPosition(), Vector2f(3, 2)) << isKinematic;
        }
}

TEST_F(Bodies2D, AFallingHeroWhoIsPutOnTheFloorDoesNotSinkIn) {
    MakeFloor();
    const Thing hero = MakeCrate({200, 0, 0});
    Step(100);
    hero->SetPosition({0, 0.51f, 0});
    Step();
    EXPECT_GT(hero->GetPosition().y, 0.49f);
}

TEST_F(Bodies2D, AHeroOnASlopeStandsStillAsHeTurnsRound) {
    const Quaternionf slope = MakeRotationAboutZ(0.2f);
    MakeFloor()->SetLocalRotation(slope);
    const Thing hero = MakeCrate({0, 0.55f, 0}, {{"m_FixedAngle", true}});
    hero->SetLocalRotation(slope);
    Step(50);
    for (float side : {-1.f, 1.f, -1.f}) {
        hero->SetLocalScale({side, 1, 1});
        Step();
        EXPECT_LT(Magnitude(hero.GetBody().GetLinearVelocity()), 0.01f);
    }
}

TEST_F(Bodies2D, CratesDontLeapWhereAFingerDragsAnotherOneIntoThemAtAWall) {
    for (bool isKinematic : {false, true}) {
        const Thing floor = MakeFloor(), wall = Make({8, 5, 0}, {{"BoxCollider2D", {{"m_Size.y", 10}}}});
        std::vector<Thing> pile;
        for (int i = 0; i < 6; ++i) pile.push_back(MakeCrate({4.9f + float(i % 3), 0.5f + float(i / 3), 0}));
        const Thing held = MakeCrate({0, 0.52f, 0}, {{"m_IsKinematic", isKinematic}, {"m_GravityScale", 0}});
        float longestLeap = 0;
        for (int step = 0; step < 240; ++step) {
            std::vector<Vector3f> places;
            for (const Thing& crate : pile) places.push_back(crate->GetPosition());
            held->SetPosition({0.06f * float(std::min(step, 240 - step)), 0.52f, 0});
            Step();
            for (size_t i = 0; i < pile.size(); ++i)
                longestLeap = std::max(longestLeap, Magnitude(pile[i]->GetPosition() - places[i]));
        }
        EXPECT_LT(longestLeap, 0.6f);
        for (const Thing& crate : pile) EXPECT_LT(crate->GetPosition().x, 7.5f);
        pile.insert(pile.end(), {floor, wall, held});
        for (const Thing& thing : pile) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, CollidersMoveBetweenTheirOwnAnAncestorsAndTheGroundBody) {
    const Thing root = Make({10, 0, 0}, {});
    root->SetRotation(MakeRotationAboutZ(Solver2D::pi / 2));
    root->SetLocalScale({2, 1, 1});
    const Thing child = Make({3, 0, 0}, {{"BoxCollider2D"}}, &root);
    auto expectOn = [&, &collider = child.Get<Collider2D>()](Rigidbody2D* rigidbody) {
        EXPECT_EQ(collider.GetAttachedRigidbody(), rigidbody);
        EXPECT_TRUE(collider.OverlapPoint({10.45f, 6.95f}));
        EXPECT_FALSE(collider.OverlapPoint({10.55f, 6}));
    };
    expectOn(nullptr);
    auto* above = root.gameObject->AddComponent<Rigidbody2D>();
    expectOn(above);
    auto* own = child.gameObject->AddComponent<Rigidbody2D>();
    expectOn(own);
    DestroyObjectChecked(own);
    expectOn(above);
    root.gameObject->SetActive(false);
    EXPECT_EQ(GetPhysics2DWorld().GetBodies().size(), 1u);
    root.gameObject->SetActive(true);
    expectOn(above);
    child->SetParent(nullptr, SetParentMode::KeepWorldPose);
    expectOn(nullptr);
}

TEST_F(Bodies2D, EveryKindOfColliderRestsOnAnEdge) {
    Make({}, {{"EdgeCollider2D", {{"m_Points", {{-20, 0}, {-20, 0}, {0, 0}, {20, 0}}}}}});
    const FieldValue cup{{-1, 1}, {-1, -0.5f}, {1, -0.5f}, {1, 1}, {0.7f, 1}, {0.7f, 0}, {-0.7f, 0}, {-0.7f, 1}};
    const Thing things[] = {
        MakeCrate({0, 2, 0}), Make({4, 2, 0}, {{"Rigidbody2D"}, {"CircleCollider2D"}}),
        Make({8, 2, 0}, {{"Rigidbody2D"}, {"PolygonCollider2D", {{"m_Poly.m_Paths", std::vector{cup}}}}})};
    const Thing inCup = MakeCrate({8, 4, 0});
    Step(200);
    for (const Thing& thing : things) EXPECT_NEAR(thing->GetPosition().y, 0.51f, 0.015);
    EXPECT_NEAR(inCup->GetPosition().y, 1.03f, 0.02);
    EXPECT_TRUE(inCup.Get<Rigidbody2D>().IsSleeping());
}

TEST_F(Bodies2D, MaterialsAndLayersDecideAboutContacts) {
    auto* rubber = CreateObject<PhysicsMaterial2D>();
    rubber->bounciness = 1;
    GetPhysics2DSettings().m_DefaultMaterial = rubber;
    MakeFloor();
    // Layers 0 and 1 pass through each other. The missing rows are filled up.
    SetFields(&GetPhysics2DSettings(), {{"m_LayerCollisionMatrix", {~2u, ~1u}}});
    const Thing ghost = MakeCrate({0, 0.51f, 0}), bouncing = MakeCrate({5, 5, 0});
    bouncing.gameObject->SetLayer(31);
    Step(5);
    ghost.gameObject->SetLayer(1);
    Step(55);
    EXPECT_LT(ghost->GetPosition().y, -2);
    EXPECT_GT(bouncing.GetBody().GetLinearVelocity().y, 5);
    EXPECT_FALSE(GetPhysics2DSettings().GetIgnoreLayerCollision(0, 32));
    EXPECT_EQ(TakeReports().size(), 1u);
}

TEST_F(Bodies2D, InvalidNumbersAffectNoOtherBody) {
    const Thing floor = MakeFloor(), witness = MakeCrate({30, 0.51f, 0});
    std::vector<Thing> victims;
    for (float bad : {kNaN, kInfinity, -kInfinity, 0.f, -1.f, 1e30f}) {
        victims.push_back(MakeCrate({10, 0.5f, 0}));
        MakeCrate({10, 1.4f, 0},
                  {{"m_Mass", bad}, {"m_LinearDrag", bad}, {"m_AngularDrag", bad}, {"m_GravityScale", bad}});
        MakeCrate({bad, bad, bad});
        for (const char* collider : {"BoxCollider2D", "CircleCollider2D", "EdgeCollider2D", "PolygonCollider2D"}) {
            Make({10, 1, 0}, {{"Rigidbody2D"}, {collider}})->SetLocalScale({bad, bad, 1});
            Make({10, 1, 0}, {{"Rigidbody2D"}, {collider}})->SetRotationUnnormalized({0, 0, bad, bad});
            Make({10, 1, 0}, {{collider}})->SetPosition({bad, 1, 0});
        }
        MakeCrate({10, 1, 0}).Get<BoxCollider2D>().SetSize({bad, 1});
        MakeCrate({10, 1, 0}).Get<BoxCollider2D>().SetCenter({bad, 1});
        Make({10, 1, 0}, {{"EdgeCollider2D", {{"m_Points", {{0, 0}, {bad, 1}, {1, 0}}}}}});
        const StoredField connected{"m_ConnectedRigidBody", &victims.back().Get<Rigidbody2D>()};
        Make({10, 3, 0}, {{"SpringJoint2D", {connected, {"m_Distance", bad}, {"m_Frequency", bad}}}});
        Make({10, 3, 0}, {{"SliderJoint2D", {connected, {"m_Angle", bad}}}});
        Make({10, 3, 0}, {{"HingeJoint2D", {connected}}}).Get<AnchoredJoint2D>().SetAnchor({bad, 0});
        Make({10, 3, 0}, {{"HingeJoint2D", {connected}}})->SetPosition({bad, 0, 0});
        Step(20);
        for (const Solver2D::Body& body : GetPhysics2DWorld().GetBodies())
            ASSERT_TRUE(Solver2D::IsFiniteVector(body.GetPosition()) &&
                        Solver2D::IsFiniteVector(body.GetLinearVelocity()))
                << bad;
        if (bad != 1e30f) { // the huge circle rightly covers the witness
            ASSERT_NEAR(witness->GetPosition().y, 0.51f, 0.01) << bad;
        }
    }
    EXPECT_TRUE(floor.Get<Collider2D>().OverlapPoint({0, -0.5f}));
}

TEST_F(Bodies2D, TheNextLevelGetsAFreshWorldWithTheSameSettings) {
    SetFields(&GetPhysics2DSettings(), {{"m_Gravity", {1, 0}}, {"m_TimeToSleep", 7}});
    GetPhysics2DSettings().AwakeAfterLoad(kAwakeFromFile);
    MakeFloor();
    MakeCrate({0, 0.5f, 0});
    Step(2);
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysics2DWorld().GetBodies().size(), 2u);
    DestroySceneObjects();
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysics2DWorld().GetLargestScratchSize(), 0u);
    EXPECT_EQ(GetPhysics2DWorld().gravity, (Vector2f{1, 0}));
    EXPECT_EQ(GetPhysics2DWorld().tuning.timeToSleep, 7);
    Step();
}

TEST_F(Bodies2D, AWheelKeepsItsTurnsWhereAScriptMovesItOnATiltedCar) {
    const Thing car = Make({}, {});
    car->SetRotation(MakeRotationAboutZ(0.3f));
    const Thing wheel = Make({}, {{"Rigidbody2D", kWeightless}}, &car);
    wheel.GetBody().SetAngularVelocity(10);
    for (int step = 1; step <= 100; ++step) {
        Step();
        car->SetPosition({0.1f * float(step), 0, 0});
    }
    EXPECT_NEAR(wheel.GetBody().GetAngle(), 20.3f, 0.01f);
}

TEST_F(Bodies2D, AColliderStaysOnACrateThatFacesLeftAndHasFallenOver) {
    const Thing crate = Make({}, {{"Rigidbody2D", kWeightless}, {"BoxCollider2D", {{"m_Size", {4, 1}}}}});
    crate->SetRotation({0, 1, 0, 0});
    crate.GetBody().SetAngularVelocity(Solver2D::pi / 2);
    Step(50);
    crate.Get<BoxCollider2D>().SetSize({4, 0.9f});
    EXPECT_TRUE(crate.Get<Collider2D>().OverlapPoint({0, 1.9f}));
    EXPECT_FALSE(crate.Get<Collider2D>().OverlapPoint({1.9f, 0}));
}
