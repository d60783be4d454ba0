#include "Platform/Physics/Scene.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics/PhysicsTest.h"

using Colliders = PhysicsTest;
using Bodies = PhysicsTest;
using BrokenInput = PhysicsTest;

TEST_F(Colliders, MoveBetweenBodiesAndKeepTheirLayerAndTriggerFlag) {
    GameObject& top = Place();
    GameObject& middle = Place({1, 0, 0}, &top);
    GameObject& leaf = Place({2, 0, 0}, &middle);
    leaf.SetLayer(9);
    Collider& collider = Add<BoxCollider>(leaf, {{"m_IsTrigger", true}});
    auto expectOn = [&](Rigidbody* body) {
        EXPECT_EQ(collider.GetRigidbody(), body);
        EXPECT_EQ(Cast({2, 5, 0}, {0, -1, 0}, 1 << 9).collider, &collider);
        EXPECT_TRUE(collider.GetShape()->GetDesc().isTrigger);
    };
    expectOn(nullptr);
    Rigidbody& outer = Add<Rigidbody>(top);
    expectOn(&outer);
    Rigidbody& inner = Add<Rigidbody>(middle);
    expectOn(&inner);
    DestroyObjectChecked(&inner);
    expectOn(&outer);
    leaf.GetTransform()->SetParent(nullptr, SetParentMode::KeepWorldPose);
    expectOn(nullptr);
    middle.GetTransform()->SetParent(nullptr, SetParentMode::KeepWorldPose);
    leaf.GetTransform()->SetParent(middle.GetTransform(), SetParentMode::KeepWorldPose);
    middle.GetTransform()->SetParent(top.GetTransform(), SetParentMode::KeepWorldPose);
    expectOn(&outer);

    top.SetActive(false);
    EXPECT_TRUE(GetPhysicsScene()->IsEmpty());
    top.SetActive(true);
    expectOn(&outer);
    DestroyObjectChecked(&top);
    EXPECT_TRUE(GetPhysicsScene()->IsEmpty());
}

TEST_F(Colliders, FollowScaleAndSettersInPlace) {
    GameObject& object = Place({0, 10, 0});
    auto& box = Add<BoxCollider>(object, {{"m_Size", {2, 4, 6}}});
    auto& ball = Add<SphereCollider>(object);
    auto& capsule = Add<CapsuleCollider>(object, {{"m_Height", 8}});
    const PhysicsKit::Shape* shape = box.GetShape();
    object.GetTransform()->SetLocalScale({-1, 0.5f, 2});
    box.SetCenter({1, 2, 1});
    EXPECT_THAT(box.GetBounds().center, IsNear({-1, 11, 2}));
    EXPECT_THAT(box.GetBounds().extent, IsNear({1, 1, 6}));
    EXPECT_EQ(box.GetShape(), shape);
    EXPECT_THAT(ball.GetBounds().extent, IsNear({1, 1, 1}));
    EXPECT_THAT(capsule.GetBounds().extent, IsNear({1, 2, 1}));
    capsule.SetRadius(0.25f); // its cylinder stays
    capsule.SetDirection(CapsuleCollider::kAlongX);
    EXPECT_THAT(capsule.GetBounds().extent, IsNear({1.5f, 0.5f, 0.5f}));
    capsule.SetHeight(8);
    EXPECT_THAT(capsule.GetBounds().extent, IsNear({2, 0.5f, 0.5f}));
    box.SetEnabled(false);
    EXPECT_EQ(box.GetBounds(), (AABB{{0, 10, 0}, {}}));
}

TEST_F(Colliders, StopNobodyWhileTheyAreScaledToNothing) {
    Transform& gate = *Place().GetTransform();
    Add<BoxCollider>(*gate.GetGameObject());
    Rigidbody& ball = AddBody<SphereCollider>({}, {{"m_UseGravity", false}});
    GameObject& hero = Place();
    auto& controller = Add<CharacterController>(hero);
    for (const float size : {1, 0, 1}) {
        gate.SetLocalScale({size, size, size});
        TransformOf(ball).SetPosition({-3, 0, 0});
        ball.SetVelocity({6, 0, 0});
        Run(1);
        EXPECT_EQ(TransformOf(ball).GetPosition().x > 2, size == 0);
        TransformOf(ball).SetPosition({0, 9, 0});

        hero.GetTransform()->SetPosition({-3, 0, 0});
        controller.Move({6, 0, 0});
        EXPECT_EQ(hero.GetTransform()->GetPosition().x > 2, size == 0);
        hero.GetTransform()->SetPosition({0, -9, 0});
    }
}

TEST_F(Colliders, BearNobodyWhereTheyHaveShrunkAway) {
    for (const bool isKinematic : {false, true}) {
        Rigidbody& bridge =
            AddBody<BoxCollider>({0, -0.5f, 0}, {{"m_IsKinematic", isKinematic}, {"m_Constraints", 126}});
        TransformOf(bridge).SetRotation(TurnAbout({0, 1, 0}, 15));
        Rigidbody& hero = AddBody<BoxCollider>({2, 0.5f, 0}, {{"m_Constraints", 112}});
        for (float length = 8; length > 2; length -= 0.02f) {
            TransformOf(bridge).SetLocalScale({length, 1, 4});
            Step();
        }
        EXPECT_LT(hero.GetPosition().y, -1);
        DestroySceneObjects();
    }
}

TEST_F(Colliders, StandWhereTheirMeshIsDrawnBelowAMirroredParent) {
    for (const bool isOnBody : {false, true}) {
        GameObject& root = Place();
        if (isOnBody) Add<Rigidbody>(root, {{"m_IsKinematic", true}});
        GameObject& half = Place({}, &root);
        GameObject& ramp = Place({}, &half);
        Add<BoxCollider>(ramp, {{"m_Size", {8, 0.2f, 2}}});
        ramp.GetTransform()->SetLocalRotation(TurnAbout({0, 0, 1}, 45)); // it rises towards its own +x
        EXPECT_NEAR(Cast({2, 9, 0}, {0, -1, 0}).point.y, 2, 0.2f);
        half.GetTransform()->SetLocalScale({-1, 1, 1});
        EXPECT_NEAR(Cast({2, 9, 0}, {0, -1, 0}).point.y, -2, 0.2f);
        EXPECT_NEAR(Cast({-2, 9, 0}, {0, -1, 0}).point.y, 2, 0.2f);
        DestroyObjectChecked(&root);
    }
}

TEST_F(Colliders, PartsOfABodyBelowAMirroredParentStandWhereTheyAreDrawn) {
    GameObject& mirror = Place();
    mirror.GetTransform()->SetLocalScale({-1, 1, 1});
    GameObject& body = Place({}, &mirror);
    body.GetTransform()->SetLocalRotation(TurnAbout({0, 0, 1}, 30));
    Add<Rigidbody>(body, {{"m_IsKinematic", true}});
    Add<BoxCollider>(Place({4, 0, 0}, &body));
    EXPECT_NEAR(Cast({4, 9, 0}, {0, -1, 0}).point.y, 0.5f, 0.1f);
}

TEST_F(Colliders, EachShapeOfABodyHasItsOwnLayerAndOnlyTheUpperTriangleCounts) {
    std::vector<uint32_t> matrix = {~(1u << 3), ~0u, ~0u, ~0u,
                                    ~1u}; // too few rows; for layers 0 and 4, only row 0 counts
    Set(GetPhysicsManager(), {{"m_LayerCollisionMatrix", matrix}, {"m_SolverIterationCount", 500}});
    EXPECT_EQ(GetPhysicsManager().GetSolverIterationCount(), 100);
    AddGround();
    Rigidbody& body = AddBody<BoxCollider>({0, 3, 0});
    body.GetGameObject()->SetLayer(31);
    GameObject& foot = Place({0, 2, 0}, body.GetGameObject());
    Add<BoxCollider>(foot);
    foot.SetLayer(4);
    Run(2);
    EXPECT_NEAR(body.GetPosition().y, 1.5f, 0.01f);
    foot.SetLayer(3);
    Run(2);
    EXPECT_NEAR(body.GetPosition().y, 0.5f, 0.01f);
}

TEST_F(Colliders, MaterialsSurviveANewSceneAndARefusedOneGivesTheBuiltInValues) {
    PhysicMaterial* ice = MakeMaterial({{"dynamicFriction", 0.05}, {"bounciness", 1.5}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", ice}, {"m_Gravity", {0, -1, 0}}});
    AddGround();
    const int freeSlot = GetPhysicsScene()->CreateMaterial({});
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysicsScene()->CreateMaterial({}), freeSlot + 1); // still the same scene
    DestroySceneObjects();
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysicsScene()->CreateMaterial({}), freeSlot);
    EXPECT_EQ(GetPhysicsScene()->GetGravity().y, -1);
    for (int index : {0, ice->GetMaterialIndex()}) {
        EXPECT_EQ(GetPhysicsScene()->GetMaterial(index).dynamicFriction, 0.05f);
        EXPECT_EQ(GetPhysicsScene()->GetMaterial(index).restitution, 1);
    }

    auto* bad = CreateObjectAsleep<PhysicMaterial>();
    SetFields(bad, {{"m_Name", "Glue"}, {"staticFriction", -1}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", bad}});
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid physics material Glue"));
    EXPECT_EQ(GetPhysicsScene()->GetMaterial(0).dynamicFriction, 0.6f);
}

TEST_F(Colliders, WheelsAndForcesAskForABody) {
    GameObject& object = Place();
    auto& wheel = Add<WheelCollider>(object);
    Add<ConstantForce>(object);
    Step();
    EXPECT_THAT(TakeReports(), ElementsAre("WheelCollider requires an attached Rigidbody to function.",
                                           "ConstantForce requires a Rigidbody component, but non is present."));
    Add<Rigidbody>(object);
    EXPECT_TRUE(wheel.GetShape());
}

TEST_F(Bodies, WithSixtyThreeAncestorsAreReportedAndStillWrittenBack) {
    GameObject* object = &Place();
    for (int depth = 0; depth < 63; ++depth) object = &Place({}, object);
    Add<Rigidbody>(*object);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Too deep hierarchy")));
    Run(1);
    EXPECT_LT(object->GetTransform()->GetPosition().y, -4);
}

TEST_F(Bodies, KeepTheirVelocitiesWhileInactive) {
    Rigidbody& body = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    body.SetVelocity({1, 2, 3});
    body.SetAngularVelocity({0, 1, 0});
    body.GetGameObject()->SetActive(false);
    Run(1);
    TransformOf(body).SetPosition({10, 0, 0});
    body.GetGameObject()->SetActive(true);
    EXPECT_EQ(body.GetAngularVelocity(), (Vector3f{0, 1, 0}));
    Run(1);
    EXPECT_THAT(TransformOf(body).GetPosition(), IsNear({11, 2, 3}));
}

TEST_F(Bodies, AreWrittenBackParentsFirstAlsoAfterAChangeOfParent) {
    Rigidbody& child = AddBody<BoxCollider>({5, 0, 0}, {{"m_UseGravity", false}});
    Rigidbody& parent = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    TransformOf(child).SetParent(&TransformOf(parent), SetParentMode::KeepWorldPose);
    child.SetVelocity({0, 1, 0});
    parent.SetVelocity({0, 0, 1});
    Run(1);
    EXPECT_THAT(TransformOf(child).GetPosition(), IsNear({5, 1, 0}));
    EXPECT_THAT(TransformOf(parent).GetPosition(), IsNear({0, 0, 1}));
}

TEST_F(Bodies, KeepTheirPlacesOnABoardThatPopsUpFromNothing) {
    GameObject& board = Place();
    for (bool isKinematic : {false, true}) {
        board.GetTransform()->SetLocalScale({});
        GameObject& piece = Place({}, &board);
        piece.GetTransform()->SetLocalPosition({3, 2, 0});
        const Rigidbody& body = Add<Rigidbody>(piece, {{"m_IsKinematic", isKinematic}, {"m_Interpolate", 1}});
        Step(2);
        board.GetTransform()->SetLocalScale({1, 1, 1});
        EXPECT_EQ(piece.GetTransform()->GetPosition(), Vector3f(3, 2, 0)) << isKinematic;
        EXPECT_EQ(body.GetPosition(), Vector3f(3, 2, 0)) << isKinematic;
    }
}

TEST_F(Bodies, ChangeTheirDetectionModeWithAllColliders) {
    Rigidbody& body = AddBody<BoxCollider>({});
    for (int i = 0; i < 3; ++i) Add<SphereCollider>(*body.GetGameObject());
    body.SetCollisionDetectionMode(CollisionDetectionMode::Continuous);
    ASSERT_EQ(body.GetActor()->GetShapes().size(), 4u);
    for (auto* shape : body.GetActor()->GetShapes()) EXPECT_GT(shape->GetDesc().skeleton.vertexCount, 0);
}

TEST_F(Bodies, TakeRootMotionOnceAndTheirTransformsFollow) {
    Rigidbody& puppet = AddBody<BoxCollider>({}, {{"m_IsKinematic", true}});
    for (int frame = 0; frame < 2; ++frame) { // before the next step
        RootMotionData motion{{0, 0, 0.25f}, TurnAbout({0, 1, 0}, 45) * TransformOf(puppet).GetRotation()};
        for (int i = 0; i < 2; ++i) puppet.SendMessageToGameObject(kOnAnimatorMoveBuiltin(&motion));
    }
    EXPECT_THAT(puppet.GetPosition(), IsNear({0, 0, 0.5f}));
    EXPECT_EQ(TransformOf(puppet).GetPosition(), Vector3f());
    Step();
    EXPECT_THAT(TransformOf(puppet).TransformPoint({0, 0, 1}), IsNear({1, 0, 0.5f}));
}

TEST_F(Bodies, RootMotionOfSeveralFramesAddsUpItsTurnsAndCancelsGravityOnceAStep) {
    Rigidbody& walker = AddBody<BoxCollider>({});
    for (int step = 0; step < 20; ++step) {
        for (int frame = 0; frame < 3; ++frame) {
            RootMotionData motion{{}, TurnAbout({0, 1, 0}, 1.5f) * TransformOf(walker).GetRotation()};
            walker.SendMessageToGameObject(kOnAnimatorMoveBuiltin(&motion));
        }
        Step();
    }
    EXPECT_THAT(TransformOf(walker).TransformPoint({0, 0, 1}), IsNear({1, 0, 0})); // a quarter turn
}

TEST_F(Bodies, RootMotionHoldsThemUpWhateverTheyWeighAndThenLetsGo) {
    Rigidbody& climber = AddBody<BoxCollider>({}, {{"m_Mass", 70}});
    RootMotionData motion;
    climber.SendMessageToGameObject(kOnAnimatorMoveBuiltin(&motion));
    Step();
    EXPECT_NEAR(climber.GetVelocity().y, 0, 1e-4f);
    Run(1);
    EXPECT_LT(climber.GetVelocity().y, -9);
}

TEST_F(BrokenInput, IsReportedAndSpoilsNoOtherBody) {
    AddGround();
    Rigidbody& witness = AddBody<BoxCollider>({0, 0.5f, 0});
    auto boxOf = [](Rigidbody & body) -> auto& { return *body.GetGameObject()->FindComponent<BoxCollider>(); };
    const std::function<void(Rigidbody&, float)> abuses[] = {
        [](Rigidbody& body, float bad) {
            body.SetPosition({bad, 1.5f, 0});
        },
        [](Rigidbody& body, float bad) {
            body.MoveRotation({bad, 0, 0, bad});
        },
        [](Rigidbody& body, float bad) {
            body.SetVelocity({0, bad, 0});
        },
        [](Rigidbody& body, float bad) {
            body.AddTorque({0, bad, 0}, Rigidbody::ForceMode::Impulse);
        },
        [](Rigidbody& body, float bad) { body.SetMass(bad); },
        [](Rigidbody& body, float bad) {
            Set(body, {{"m_Drag", bad}});
        },
        [](Rigidbody& body, float bad) {
            TransformOf(body).SetPosition({bad, 1.5f, 0});
        },
        [](Rigidbody& body, float bad) {
            TransformOf(body).SetLocalScale({1, bad, 1});
        },
        [&](Rigidbody& body, float bad) {
            boxOf(body).SetSize({bad, bad, bad});
        },
        [&](Rigidbody& body, float bad) {
            boxOf(body).SetCenter({bad, 0, 0});
        },
        [](Rigidbody& body, float bad) {
            Add<SphereCollider>(*body.GetGameObject(), {{"m_Radius", bad}});
        },
        [](Rigidbody& body, float bad) {
            Add<CapsuleCollider>(*body.GetGameObject(), {{"m_Height", bad}});
        },
        [](Rigidbody& body, float bad) {
            Add<BoxCollider>(Place({bad, 9, 0}, body.GetGameObject()));
        },
        [](Rigidbody&, float bad) {
            Add<BoxCollider>(Place({9, bad, 0}));
        },
        [](Rigidbody&, float bad) {
            Set(GetPhysicsManager(), {{"m_Gravity.y", std::isnan(bad) ? bad : -kGravity}});
        },
    };
    for (float bad : {kNotANumber, kInfinite, -kInfinite, 3e38f, 0.0f, -0.25f})
        for (auto& abuse : abuses) {
            SCOPED_TRACE(testing::Message() << "abuse " << &abuse - abuses << " with " << bad);
            Rigidbody& victim = AddBody<BoxCollider>({0, 1.5f, 0});
            Step(2);
            abuse(victim, bad);
            Step(10);
            const bool wasReported = !TakeReports().empty();
            EXPECT_TRUE(wasReported || !std::isnan(bad));
            EXPECT_TRUE(std::isfinite(Magnitude(victim.GetPosition())));
            ASSERT_THAT(witness.GetPosition(), IsNear({0, 0.5f, 0}, 0.1f));
            DestroyObjectChecked(victim.GetGameObject());
            witness.SetPosition({0, 0.5f, 0});
        }
}

TEST_F(BrokenInput, AStaticColliderNowhereHasNoShape) {
    EXPECT_FALSE(Add<BoxCollider>(Place(), {{"m_Center", {kInfinite, 0, 0}}}).GetShape());
    EXPECT_FALSE(Add<BoxCollider>(Place(), {{"m_Size", {kNotANumber, 1, 1}}}).GetShape());
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid parameter because it was infinity or nan.",
                                           HasSubstr("This collider has some illegal parameters.")));
    EXPECT_TRUE(GetPhysicsScene()->IsEmpty());
}
