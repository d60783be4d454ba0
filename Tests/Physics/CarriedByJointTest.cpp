// What a script carries along by a joint: lanterns, loads of cranes, drawers.
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics/JointTest.h"

TEST_F(Joints, WhatHangsOnABodyThatAScriptMovesStaysThereAndGainsItsSpeed) {
    Rigidbody& hook = AddBody<BoxCollider>({}, {{"m_IsKinematic", true}});
    Rigidbody& load = AddBody<BoxCollider>({0, -2, 0});
    Rigidbody& other = AddBody<BoxCollider>({0, 5, 0});
    Join<FixedJoint>(load, {{"m_ConnectedBody", &hook}});
    auto& handle = Join<ConfigurableJoint>(other, {{"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}});
    handle.SetAutoConfigureConnectedAnchor(false);
    for (int step = 1; step <= 50; ++step) {
        const float x = 3 * kStep * float(step);
        TransformOf(hook).SetPosition({x, 0, 0});
        handle.SetConnectedAnchor({x, 5, 0});
        Step();
    }
    EXPECT_THAT(load.GetPosition(), IsNear({3, -2, 0}, 0.01f));
    EXPECT_THAT(other.GetPosition(), IsNear({3, 5, 0}, 0.01f));
    EXPECT_THAT(load.GetVelocity(), IsNear({3, 0, 0}, 0.1f));
    EXPECT_THAT(other.GetVelocity(), IsNear({3, 0, 0}, 0.1f));

    hook.SetIsKinematic(false);
    hook.SetVelocity({3, 0, 0});
    Step();
    for (Rigidbody* body : {&hook, &load}) EXPECT_NEAR(body->GetVelocity().x, 3, 0.1f);
}

TEST_F(Joints, ALanternBelowItsHeroHangsStillAsHeWalksAndRespawns) {
    GameObject& hero = Place();
    Rigidbody& hand = Add<Rigidbody>(Place({}, &hero), {{"m_IsKinematic", true}});
    Rigidbody& lantern = Add<Rigidbody>(Place({0, -1, 0}, &hero));
    Join<HingeJoint>(lantern, {{"m_ConnectedBody", &hand}, {"m_Anchor", {0, 1, 0}}, {"m_Axis", {0, 0, 1}}});
    for (const float x : {0.0f, 0.1f, 0.2f, 0.3f, 30.0f}) {
        hero.GetTransform()->SetPosition({x, 0, 0});
        Step();
        EXPECT_THAT(lantern.GetPosition(), IsNear({x, -1, 0}, 0.001f));
        EXPECT_THAT(lantern.GetVelocity(), IsNear({}, 0.01f));
    }
    hand.SetPosition({});
    Step();
    lantern.SetPosition({0, -1, 0}); // as its script finds that it was left behind
    lantern.SetRotation({0, 0, 0, 1});
    lantern.SetVelocity({});
    lantern.SetAngularVelocity({});
    Step(3);
    EXPECT_THAT(lantern.GetVelocity(), IsNear({}, 0.01f));
}

TEST_F(Joints, ALanternOnItsOwnComesAfterItsHeroAsHeRespawnsAndFlies) {
    Rigidbody& hand = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& lantern = AddBody<BoxCollider>({0, -1, 0});
    Join<HingeJoint>(lantern, {{"m_ConnectedBody", &hand}, {"m_Anchor", {0, 1, 0}}, {"m_Axis", {0, 0, 1}}});
    const auto getGap = [&] { return Magnitude(TransformOf(lantern).TransformPoint({0, 1, 0}) - hand.GetPosition()); };
    Step();
    TransformOf(hand).SetPosition({30, 0, 0});
    for (int step = 0; step < 25; ++step) {
        Step();
        EXPECT_LT(Magnitude(lantern.GetVelocity()), 5); // or else it knocks over what is in its way
    }
    EXPECT_LT(getGap(), 0.05f);
    for (int step = 0; step < 250; ++step) {
        const float speed = std::min(0.1f * float(step), 20.0f);
        TransformOf(hand).SetPosition(hand.GetPosition() + Vector3f{speed * kStep, 0, 0});
        Step();
        EXPECT_LT(getGap(), 0.05f);
    }
}

TEST_F(Joints, ACranesRopeHoldsAHeavyLoadWhileAScriptMovesItOncePerFrame) {
    for (float load : {10, 100}) {
        Rigidbody& crane = AddBody<BoxCollider>({}, {{"m_IsKinematic", true}});
        Rigidbody* link = &crane;
        for (int i = 0; i < 5; ++i) {
            Rigidbody& next = AddBody<SphereCollider>({0, -0.2f - 0.4f * float(i), 0}, {{"m_Mass", i < 4 ? 1 : load}});
            TransformOf(next).SetLocalScale({0.2f, 0.2f, 0.2f});
            Join<HingeJoint>(next, {{"m_ConnectedBody", link}, {"m_Anchor", {0, 1, 0}}, {"m_Axis", {0, 0, 1}}});
            link = &next;
        }
        for (int step = 0; step < 400; ++step) {
            const int frame = std::min(step, 200) * 6 / 5; // at 60 frames a second, until it stops
            crane.SetPosition({3 * float(frame) / 60, 0, 0});
            Step();
            EXPECT_LT(Magnitude(link->GetPosition() - crane.GetPosition()), 2.5f);
        }
        DestroySceneObjects();
    }
}

TEST_F(Joints, ACraneThatSwingsAtALowFrameRateKeepsItsLoad) {
    constexpr float kLongStep = 1 / 30.0f;
    Set(GetTimeManager(), {{"Fixed Timestep", kLongStep}});
    Rigidbody& crane = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& hook = AddBody<SphereCollider>({0, -0.5f, 0});
    TransformOf(hook).SetLocalScale({0.2f, 0.2f, 0.2f});
    Join<HingeJoint>(hook, {{"m_ConnectedBody", &crane}, {"m_Anchor", {0, 2.5f, 0}}, {"m_Axis", {0, 0, 1}}});
    Rigidbody& load = AddBody<BoxCollider>({0, -1.5f, 0}, {{"m_Mass", 200}});
    Join<HingeJoint>(load, {{"m_ConnectedBody", &hook}, {"m_Anchor", {0, 0.5f, 0}}, {"m_Axis", {0, 0, 1}}});
    for (int step = 0; step < 300; ++step) {
        TransformOf(crane).SetPosition({2 * std::sin(3 * kLongStep * float(step)), 0, 0});
        Step();
        ASSERT_LT(Magnitude(load.GetPosition() - crane.GetPosition()), 1.7f);
    }
}

TEST_F(Joints, AWinchLiftsItsLoadOffTheGroundAtALowFrameRate) {
    constexpr float kLongStep = 1 / 30.0f, kHeight = 6;
    Set(GetTimeManager(), {{"Fixed Timestep", kLongStep}});
    AddGround();
    Rigidbody& crane = Add<Rigidbody>(Place({0, kHeight, 0}), {{"m_IsKinematic", true}});
    Rigidbody& load = AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Mass", 100}});
    float length = kHeight - 0.5f;
    auto& rope = Join<ConfigurableJoint>(load, {{"m_ConnectedBody", &crane},
                                                {"m_AutoConfigureConnectedAnchor", false},
                                                {"m_Anchor", {0, length, 0}},
                                                {"m_ConnectedAnchor", {0, 0, 0}},
                                                {"m_XMotion", 0},
                                                {"m_YMotion", 0},
                                                {"m_ZMotion", 0}});
    for (; length > 2; length -= kLongStep) {
        rope.SetAnchor({0, length, 0});
        Step();
        ASSERT_NEAR(load.GetPosition().y, kHeight - length, 0.15f);
    }
}

TEST_F(Joints, AHookThatBearsTwiceItsLoadHoldsWhileAScriptLiftsItOncePerFrame) {
    constexpr float kMass = 50;
    Rigidbody& hook = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& load = AddBody<BoxCollider>({0, -1, 0}, {{"m_Mass", kMass}});
    Join<HingeJoint>(load, {{"m_ConnectedBody", &hook}, {"m_BreakForce", 2 * kMass * kGravity}});
    for (int step = 0; step < 200; ++step) {
        const int frame = std::min(step, 150) * 6 / 5; // at 60 frames a second, until it stops
        TransformOf(hook).SetPosition({0, float(frame) / 60, 0});
        Step();
    }
    EXPECT_THAT(load.GetPosition(), IsNear({0, 2, 0}, 0.01f));
}

TEST_F(Joints, ABucketOnALimitComesAlongAsAScriptLowersAndLiftsItsCrane) {
    constexpr float kTopSpeed = 3;
    Rigidbody& crane = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& bucket = HangBall(&crane, 1, 5);
    for (int step = 0; step < 300; ++step) {
        const float speed = -kTopSpeed * std::sin(2 * kStep * float(step));
        TransformOf(crane).SetPosition(crane.GetPosition() + Vector3f{0, speed * kStep, 0});
        Step();
        EXPECT_NEAR(crane.GetPosition().y - bucket.GetPosition().y, 1, 0.03f);
        EXPECT_LT(std::abs(bucket.GetVelocity().y), kTopSpeed + 0.2f);
    }
}

TEST_F(Joints, ALimitHoldsAsAScriptMovesTheHandAndAsSomethingStrikesTheSword) {
    for (const float limit : {0.02f, 0.3f}) {
        Rigidbody& hand = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
        Rigidbody& sword = AddFloating();
        Join<ConfigurableJoint>(sword, {{"m_ConnectedBody", &hand},
                                        {"m_Anchor", {0, 0, 0}},
                                        {"m_XMotion", 1},
                                        {"m_YMotion", 1},
                                        {"m_ZMotion", 1},
                                        {"m_LinearLimit.limit", limit}});
        for (int step = 0; step < 200; ++step) {
            TransformOf(hand).SetPosition({5 * kStep * float(std::min(step, 100)), 0, 0});
            if (step == 150) sword.SetVelocity({0, 0, 5});
            Step();
            EXPECT_LT(Magnitude(sword.GetPosition() - hand.GetPosition()), limit + 0.01f) << step;
        }
        DestroySceneObjects();
    }
}

TEST_F(Joints, ABouncyLimitThrowsNothingAboutWhileAScriptMovesIt) {
    constexpr float kSpeed = 4;
    Rigidbody& hand = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& ball = HangBall(&hand, 1, 3);
    Set(*ball.GetGameObject()->FindComponent<ConfigurableJoint>(), {{"m_LinearLimit.bounciness", 0.5}});
    ball.SetPosition({0, 0, -0.5f});
    for (int step = 0; step < 500; ++step) {
        TransformOf(hand).SetPosition({kSpeed * kStep * float(step), 0, 0});
        Step();
        EXPECT_LT(Magnitude(ball.GetVelocity() - Vector3f{kSpeed, 0, 0}), 5);
    }
}

TEST_F(Joints, ADrawerStaysWithinItsLimitInACabinetThatAScriptMoves) {
    Rigidbody& cabinet = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& drawer = AddFloating();
    Join<ConfigurableJoint>(drawer, {{"m_ConnectedBody", &cabinet},
                                     {"m_XMotion", 1},
                                     {"m_YMotion", 0},
                                     {"m_ZMotion", 0},
                                     {"m_LinearLimit.limit", 0.3}});
    MoveAlongX(cabinet, 100);
    EXPECT_NEAR(cabinet.GetPosition().x - drawer.GetPosition().x, 0.3f, 0.01f);
}

TEST_F(Joints, ADampedSpringDoesNotLagBehindWhatAScriptMoves) {
    Rigidbody& robot = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& arm = AddFloating();
    Join<ConfigurableJoint>(arm, {{"m_ConnectedBody", &robot},
                                  {"m_XDrive.mode", 1},
                                  {"m_XDrive.positionSpring", 200},
                                  {"m_XDrive.positionDamper", 20}});
    MoveAlongX(robot, 200);
    EXPECT_NEAR(arm.GetPosition().x, robot.GetPosition().x, 0.03f);
}

TEST_F(Joints, APaddleWheelInTwoBearingsTurnsOnAShipThatAScriptRocks) {
    Rigidbody& ship = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& wheel = AddBody<BoxCollider>({}, {{"m_Mass", 50}});
    for (const float x : {-1.0f, 1.0f})
        Join<HingeJoint>(wheel, {{"m_ConnectedBody", &ship},
                                 {"m_Anchor", {x, 0, 0}},
                                 {"m_UseMotor", x > 0},
                                 {"m_Motor.targetVelocity", 180},
                                 {"m_Motor.force", 100}});
    for (int step = 0; step < 1000; ++step) {
        TransformOf(ship).SetRotation(TurnAbout({0, 0, 1}, 10 * std::sin(kStep * float(step))));
        Step();
        if (step > 100) { ASSERT_NEAR(Magnitude(wheel.GetAngularVelocity()), kPi, 0.1f) << step; }
    }
}

TEST_F(Joints, AWheelBetweenTheForksOfACarTurnsForAMinute) {
    Rigidbody& car = AddFloating();
    Set(car, {{"m_Mass", 3000}, {"m_Constraints", 116}}); // on rails
    Rigidbody& wheel = AddBody<BoxCollider>({0, 1.5f, 0}, {{"m_Mass", 40}});
    for (const float x : {-1.0f, 1.0f}) {
        Rigidbody& fork = AddBody<BoxCollider>({1.1f * x, 1, 0}, {{"m_Mass", 20}});
        Join<FixedJoint>(fork, {{"m_ConnectedBody", &car}});
        Join<HingeJoint>(wheel, {{"m_ConnectedBody", &fork},
                                 {"m_Anchor", {x, 0, 0}},
                                 {"m_UseMotor", x > 0},
                                 {"m_Motor.targetVelocity", 180},
                                 {"m_Motor.force", 100}});
    }
    for (Rigidbody* body : {&car, &wheel}) body->SetVelocity({2, 0, 0});
    Run(1);
    for (int step = 0; step < 3000; ++step) {
        Step();
        ASSERT_NEAR(wheel.GetAngularVelocity().x, kPi, 0.1f) << step;
    }
}

TEST_F(Joints, ABasketOnFourHooksOfACraneHangsStillAsAScriptTurnsIt) {
    Rigidbody& crane = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& basket = AddBody<BoxCollider>({0, -2, 3}, {{"m_Mass", 80}});
    for (const float x : {-1.0f, 1.0f})
        for (const float z : {-1.0f, 1.0f})
            Join<ConfigurableJoint>(basket, {{"m_ConnectedBody", &crane},
                                             {"m_Anchor", {x, 2, z}},
                                             {"m_XMotion", 0},
                                             {"m_YMotion", 0},
                                             {"m_ZMotion", 0}});
    for (int step = 0; step < 300; ++step) {
        TransformOf(crane).SetRotation(TurnAbout({0, 1, 0}, 60 * kStep * float(step)));
        Step();
        EXPECT_THAT(TransformOf(crane).InverseTransformPoint(basket.GetPosition()), IsNear({0, -2, 3}, 0.005f)) << step;
    }
}

TEST_F(Joints, ATableWhoseLegsAreFixedToAShipDoesNotBreakOffAsItRocks) {
    Rigidbody& ship = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& top = AddBody<BoxCollider>({0, 1, 0});
    std::vector<PPtr<FixedJoint>> joints;
    for (const float x : {-1.0f, 1.0f}) {
        Rigidbody& leg = AddBody<BoxCollider>({x, 0.5f, 0});
        for (Rigidbody* other : {&ship, &top})
            joints.push_back(&Join<FixedJoint>(leg, {{"m_ConnectedBody", other}, {"m_BreakForce", 1000}}));
    }
    for (int step = 0; step < 3000; ++step) {
        TransformOf(ship).SetRotation(TurnAbout({0, 0, 1}, 10 * std::sin(kStep * float(step))));
        Step();
    }
    for (const PPtr<FixedJoint>& joint : joints) EXPECT_TRUE(joint);
}

TEST_F(Joints, ALampsArmStaysLevelBesideTheSpringThatDrawsItUp) {
    Rigidbody& arm = AddBody<BoxCollider>({});
    TransformOf(arm).SetLocalScale({1, 0.05f, 0.05f});
    Rigidbody& lamp = AddBody<BoxCollider>({0.5f, 0, 0.3f}, {{"m_Mass", 5}});
    TransformOf(lamp).SetLocalScale({0.2f, 0.2f, 0.2f});
    Join<FixedJoint>(arm);
    Join<SpringJoint>(arm, {{"m_Anchor", {0.5f, 0, 0}}, {"m_Spring", 20}});
    Join<FixedJoint>(lamp, {{"m_ConnectedBody", &arm}});
    Run(5);
    EXPECT_THAT(lamp.GetPosition(), IsNear({0.5f, 0, 0.3f}, 0.001f));
}

TEST_F(Joints, TwoBracketsBearAShelfThatIsTooHeavyForOne) {
    Rigidbody& shelf = AddBody<BoxCollider>({}, {{"m_Mass", 100}});
    for (int i = 0; i < 2; ++i) Join<FixedJoint>(shelf, {{"m_BreakForce", 600}});
    Run(2);
    EXPECT_THAT(shelf.GetPosition(), IsNear({}, 0.001f));
}
