// The motion of bodies, compared with textbook formulas.
#include "Tests/Physics/MechanicsTest.h"
#include "Runtime/Physics/Colliders/RaycastCollider.h"
#include "Runtime/Physics/ConstantForce.h"

TEST_F(Mechanics, FreeFallIgnoresMassAndDragLimitsIt) {
    Rigidbody& light = AddBody<SphereCollider>({0, 0, 0}, {{"m_Mass", 0.01}});
    Rigidbody& heavy = AddBody<BoxCollider>({5, 0, 0}, {{"m_Mass", 1000}});
    Rigidbody& feather = AddBody<BoxCollider>({10, 0, 0}, {{"m_Drag", 4}});
    Run(2);
    for (Rigidbody* body : {&light, &heavy}) {
        EXPECT_NEAR(body->GetVelocity().y, -2 * kGravity, 0.001f);
        EXPECT_NEAR(TransformOf(*body).GetPosition().y, -kGravity * 2 * (2 + kStep) / 2, 0.001f); // semi-implicit Euler
    }
    EXPECT_NEAR(feather.GetVelocity().y, -kGravity / 4, 0.25f);
}

TEST_F(Mechanics, ForcesAndTorquesFollowMassAndInertia) {
    GameObject& object = Place();
    object.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, 90));
    Add<BoxCollider>(object, {{"m_Size", {1, 2, 3}}, {"m_Center", {0, 0, 5}}});
    Rigidbody& body = Add<Rigidbody>(
        object, {{"m_Mass", 12}, {"m_UseGravity", false}, {"m_AngularDrag", 0}, {"m_IsKinematic", true}});
    body.SetIsKinematic(false); // computes its inertia
    Add<ConstantForce>(object, {{"m_Force", {0, 6, 0}}, {"m_RelativeTorque", {0, 0, 5}}});
    Run(1);
    EXPECT_THAT(body.GetVelocity(), IsNear({0, 0.5f, 0}));
    EXPECT_THAT(body.GetAngularVelocity(), IsNear({1, 0, 0}, 0.001f)); // I = 12 (1 + 4) / 12

    // It turns about its centre of mass, not about its transform.
    body.SetVelocity({});
    body.SetAngularVelocity({0, 2, 0});
    DestroyObjectChecked(object.FindComponent<ConstantForce>());
    const Vector3f center = object.GetTransform()->TransformPoint({0, 0, 5});
    Run(1);
    EXPECT_THAT(object.GetTransform()->TransformPoint({0, 0, 5}), IsNear(center, 0.001f));
}

TEST_F(Mechanics, ABodyThatWasKinematicForgetsEarlierForces) {
    Rigidbody& body = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    body.AddForce({50, 0, 0}, Rigidbody::ForceMode::Force);
    body.AddTorque({0, 50, 0}, Rigidbody::ForceMode::Force);
    for (bool isKinematic : {true, false}) body.SetIsKinematic(isKinematic);
    Run(0.1f);
    EXPECT_EQ(body.GetVelocity(), Vector3f());
    EXPECT_EQ(body.GetAngularVelocity(), Vector3f());
}

TEST_F(Mechanics, FrictionHoldsABoxBelowItsAngleAndBrakesItAbove) {
    PhysicMaterial* wood = MakeMaterial({{"staticFriction", 0.5}, {"dynamicFriction", 0.3}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", wood}});
    for (float degrees : {24.0f, 30.0f}) { // tan 26.6 = 0.5
        AddGround(degrees);
        Rigidbody& box = AddOnSlope<BoxCollider>(degrees);
        const Vector3f start = box.GetPosition();
        const float acceleration = MeasureAcceleration(box);
        if (degrees < 26)
            EXPECT_THAT(box.GetPosition(), IsNear(start, 0.01f));
        else
            EXPECT_NEAR(acceleration, kGravity * (Sine(degrees) - 0.3f * Cosine(degrees)), 0.03f);
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, WhatCannotTiltSlidesStraight) {
    constexpr int kNoTilt = 80;
    AddGround();
    for (float height : {0.5f, 3.0f}) {
        Rigidbody& crate = AddBody<BoxCollider>({0, height, height}, {{"m_Constraints", kNoTilt}});
        crate.SetVelocity({8, 0, 0});
        Run(3);
        EXPECT_GT(crate.GetPosition().x, 3);
        EXPECT_NEAR(crate.GetRotation().y, 0, 0.05f);
        EXPECT_NEAR(crate.GetPosition().z, height, 0.05f);
    }
}

TEST_F(Mechanics, ALoadDoesNotPressATiltedCrateThatCannotTurnIntoTheGround) {
    AddGround();
    Rigidbody& crate = AddBody<BoxCollider>({0, 0.6f, 0}, {{"m_Constraints", 112}});
    TransformOf(crate).SetRotation(TurnAbout({1, 0, 0}, 1));
    AddBody<BoxCollider>({0, 1.8f, 0}, {{"m_Constraints", 112}, {"m_Mass", 20}});
    Run(3);
    EXPECT_NEAR(crate.GetPosition().y, (Cosine(1) + Sine(1)) / 2, 0.005f);
}

TEST_F(Mechanics, ACrateSlidesLevelOnAFloorThatWasMadeAfterIt) {
    Rigidbody& crate = AddBody<BoxCollider>({0, 0.5f, 0});
    AddGround();
    for (int step = 0; step < 150; ++step) {
        crate.SetVelocity({3, crate.GetVelocity().y, 0});
        Step();
        ASSERT_NEAR(crate.GetPosition().y, 0.4975f, 0.001f) << step;
    }
}

TEST_F(Mechanics, MaterialsCombineByTheStrongerMode) {
    AddGround(25).SetMaterial(MakeMaterial({{"staticFriction", 0.4}, {"dynamicFriction", 0.4}}));
    const float expected[] = {0.3f, 0.2f, 0.08f, 0.4f}; // average, minimum, multiply, maximum
    for (int mode = 0; mode < 4; ++mode) {
        Rigidbody& box = AddOnSlope<BoxCollider>(25, 3.0f * float(mode));
        ColliderOf(box).SetMaterial(
            MakeMaterial({{"staticFriction", 0.2}, {"dynamicFriction", 0.2}, {"frictionCombine", mode}}));
        EXPECT_NEAR(MeasureAcceleration(box), kGravity * (Sine(25) - expected[mode] * Cosine(25)), 0.03f) << mode;
    }
}

TEST_F(Mechanics, SkatesGlideOneWayOnly) {
    AddGround();
    Rigidbody& skate = AddOnSlope<BoxCollider>(0);
    ColliderOf(skate).SetMaterial(MakeMaterial({{"frictionDirection2", {0, 0, 2}}, {"frictionCombine", 1}}));
    skate.SetVelocity({2, 0, 2});
    Run(1);
    EXPECT_THAT(skate.GetVelocity(), IsNear({0, 0, 2}, 0.05f));
    skate.SetVelocity({5, 0, 0});
    Run(0.2f);
    EXPECT_NEAR(skate.GetVelocity().x, 5 - 0.4f * kGravity * 0.2f,
                0.1f); // across its direction, it has ordinary friction
}

TEST_F(Mechanics, ABallRollsDownAtFiveSevenths) {
    AddGround(15);
    EXPECT_NEAR(MeasureAcceleration(AddOnSlope<SphereCollider>(15)), kGravity * Sine(15) * 5 / 7, 0.03f);
}

TEST_F(Mechanics, CollisionsKeepMomentumAndBounceAsTheMaterialSays) {
    for (float bounciness : {0.0f, 0.5f, 1.0f}) {
        Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", bounciness}})}});
        Rigidbody& a = AddBody<SphereCollider>({0, 0, 0}, {{"m_Mass", 3}, {"m_UseGravity", false}});
        Rigidbody& b = AddBody<SphereCollider>({2.05f, 0, 0}, {{"m_UseGravity", false}});
        a.SetVelocity({4, 0, 0});
        Run(1);
        EXPECT_THAT(a.GetVelocity() * 3 + b.GetVelocity(), IsNear({12, 0, 0}, 0.001f));
        EXPECT_NEAR(b.GetVelocity().x - a.GetVelocity().x, 4 * bounciness, 0.06f);
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, ARubberBallKeepsItsHeight) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", 1}})}});
    AddGround();
    Rigidbody& ball = AddBody<SphereCollider>({0, 1.8f, 0});
    Run(60);
    float top = 0;
    for (int step = 0; step < 100; ++step, Step()) top = std::max(top, ball.GetPosition().y);
    EXPECT_NEAR(top, 1.8f, 0.1f);
}

TEST_F(Mechanics, ABallThatIsPushedDownAsItLandsBouncesNoHigherThanItsMaterialSays) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", 0.2}})}});
    AddGround();
    Rigidbody& ball = AddBody<SphereCollider>({0, 0.55f, 0});
    ball.SetVelocity({0, -3, 0});
    ball.AddForce({0, -750, 0}, Rigidbody::ForceMode::Force); // 15 m/s in one step
    Step(2);
    EXPECT_LT(ball.GetVelocity().y, 0.2f * 18);
}

TEST_F(Mechanics, ASleepingBodyFollowsNewGravity) {
    AddGround();
    Rigidbody& box = AddBody<BoxCollider>({0, 0.5f, 0});
    Run(2);
    ASSERT_TRUE(box.IsSleeping());
    Set(GetPhysicsManager(), {{"m_Gravity", {0, 5, 0}}});
    Run(1);
    EXPECT_NEAR(box.GetVelocity().y, 5, 0.01f);
}

TEST_F(Mechanics, FrozenAxesStayFrozen) {
    AddGround(20);
    Rigidbody& box = AddBody<BoxCollider>({0, 2, 0}, {{"m_Constraints", 0x7F & ~PhysicsKit::kFreezePositionY}});
    box.SetAngularVelocity({1, 2, 3});
    Run(2);
    EXPECT_EQ(box.GetRotation(), Quaternionf());
    EXPECT_THAT(box.GetPosition(), IsNear({0, 0.5f + 0.5f * Sine(20) / Cosine(20), 0}, 0.02f));
}

TEST_F(Mechanics, APoleThatFallsAslantOnAPostSlidesOff) {
    Add<BoxCollider>(Place({0, 0.5f, 0}), {{"m_Size", {0.1, 1, 0.1}}});
    Rigidbody& pole = AddBody<BoxCollider>({0, 2, 0});
    TransformOf(pole).SetLocalScale({2, 0.04f, 0.04f});
    pole.SetRotation(TurnAbout(Normalize(Vector3f{0, -1, 1}), 55)); // as far up as to both sides
    Run(1.5f);
    EXPECT_LT(pole.GetPosition().y, 0.5f);
}

TEST_F(Mechanics, ALongPoleDoesNotRollOverItsEdges) {
    AddGround();
    GameObject& pole = Place({0, 0.025f, 0});
    pole.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, 45));
    Add<BoxCollider>(pole, {{"m_Size", {6, 0.05, 0.05}}});
    Rigidbody& body = Add<Rigidbody>(pole);
    body.SetVelocity({3, 0, 0});
    Run(2);
    EXPECT_THAT(RotateVector(body.GetRotation(), {0, 1, 0}), IsNear({0, 1, 0}, 0.01f));
    EXPECT_NEAR(body.GetPosition().y, 0.025f, 0.005f);
}

TEST_F(Mechanics, ABilliardBallLeavesInTheDirectionInWhichItWasHit) {
    constexpr float kRadius = 0.03f, kSpeed = 3; // 6 cm in a step
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"dynamicFriction", 0}, {"staticFriction", 0}})}});
    for (float degrees : {0.0f, 30.0f, 60.0f})
        for (int phase = 0; phase < 5; ++phase) {
            Rigidbody* balls[2];
            for (Rigidbody*& ball : balls) {
                ball = &AddBody<SphereCollider>({}, {{"m_UseGravity", false}});
                TransformOf(*ball).SetLocalScale({2 * kRadius, 2 * kRadius, 2 * kRadius});
            }
            balls[0]->SetPosition({2 * kRadius * Sine(degrees), 0, -0.2f - 0.012f * float(phase)});
            balls[0]->SetVelocity({0, 0, kSpeed});
            Run(0.2f);
            const Vector3f hit = Normalize(balls[1]->GetVelocity());
            EXPECT_THAT(hit, IsNear({-Sine(degrees), 0, Cosine(degrees)}, 0.01f)) << degrees << ", " << phase;
            DestroySceneObjects();
        }
}

TEST_F(Mechanics, ABodyStandsOnARaycastCollider) {
    AddGround();
    GameObject& object = Place({0, 3, 0});
    Rigidbody& body = Add<Rigidbody>(object);
    Add<RaycastCollider>(object, {{"m_Length", 2}});
    Run(2);
    EXPECT_THAT(body.GetPosition(), IsNear({0, 2, 0}, 0.02f));
}

TEST(Determinism, TwoRunsGiveTheSamePosesBitForBit) {
    auto run = [](size_t shiftOfAddresses) {
        std::vector<char> padding(shiftOfAddresses);
        PhysicsWorld world;
        world.AddGround(5);
        std::vector<Rigidbody*> bodies;
        for (int i = 0; i < 60; ++i) {
            const Vector3f position{float(i % 3) * 0.7f, 1 + float(i) * 0.6f, float(i % 4) * 0.6f};
            bodies.push_back(i % 2 ? &world.AddBody<BoxCollider>(position) : &world.AddBody<SphereCollider>(position));
        }
        world.Run(5);
        std::vector<std::pair<Vector3f, Quaternionf>> poses;
        for (Rigidbody* body : bodies) poses.push_back({body->GetPosition(), body->GetRotation()});
        return poses;
    };
    EXPECT_TRUE(run(1) == run(12345));
}
