// What a script carries along by a joint: lanterns, loads of cranes, drawers.
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics/JointTest.h"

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
