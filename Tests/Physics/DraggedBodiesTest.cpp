// What a hand that a script moves holds by a joint, and what it meets.
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Tests/Physics/JointTest.h"

TEST_F(Joints, APlankWhoseEndStandsOnTheGroundComesDownWithTheHand) {
    constexpr float kReach = 0.25f; // from the plank's middle to the hand
    AddGround();
    GameObject& plank = Place({0, 0.3f, 0});
    plank.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 45));
    Add<BoxCollider>(plank, {{"m_Size", {0.2f, 0.1f, 0.6f}}});
    const auto getGrip = [&] { return plank.GetTransform()->TransformPoint({0, 0, -kReach}); };
    Rigidbody& hand = Add<Rigidbody>(Place(getGrip()), {{"m_IsKinematic", true}});
    Join<ConfigurableJoint>(Add<Rigidbody>(plank), {{"m_ConnectedBody", &hand},
                                                    {"m_Anchor", {0, 0, -kReach}},
                                                    {"m_XMotion", 0},
                                                    {"m_YMotion", 0},
                                                    {"m_ZMotion", 0}});
    Run(1);
    for (int step = 0; step < 10; ++step) {
        TransformOf(hand).SetPosition(hand.GetPosition() - Vector3f{0, 0.03f, 0});
        Step();
    }
    Run(1);
    EXPECT_THAT(getGrip(), IsNear(hand.GetPosition(), 0.01f));
}

TEST_F(Joints, AShipsDoorThatShutsOnACrateStaysOnItsHinge) {
    AddGround();
    Rigidbody& ship = Add<Rigidbody>(Place({0, 1, 0}), {{"m_IsKinematic", true}});
    Rigidbody& door = Add<Rigidbody>(Place({0.46f, 1.02f, 0}), {{"m_Mass", 20}});
    Add<BoxCollider>(*door.GetGameObject(), {{"m_Size", {0.9f, 2, 0.05f}}});
    Join<HingeJoint>(door, {{"m_ConnectedBody", &ship},
                            {"m_Anchor", {-0.45f, 0, 0}},
                            {"m_Axis", {0, 1, 0}},
                            {"m_UseMotor", true},
                            {"m_Motor.targetVelocity", -60},
                            {"m_Motor.force", 1000}});
    Rigidbody& crate = Add<Rigidbody>(Place({0.6f, 0.25f, 0.35f}), {{"m_Mass", 2}});
    Add<BoxCollider>(*crate.GetGameObject(), {{"m_Size", {0.5f, 0.5f, 0.5f}}});
    Add<BoxCollider>(Place({0, 1, 0.74f}), {{"m_Size", {6, 2, 0.2f}}});
    for (int step = 0; step < 150; ++step) {
        Step();
        ASSERT_THAT(TransformOf(door).TransformPoint({-0.45f, 0, 0}), IsNear({0.01f, 1.02f, 0}, 0.05f)) << step;
    }
}

TEST_F(Joints, ACartThatTwoHandsPushUpARampKeepsItsRearWheelsOnTheGround) {
    constexpr float kBarHeight = 1, kHandDistance = 0.25f; // from the bar's middle
    AddGround();
    GameObject& ramp = Place({3, -0.1f, 0});
    ramp.GetTransform()->SetLocalRotation(EulerToQuaternion({0, 0, 0.2f}));
    Add<BoxCollider>(ramp, {{"m_Size", {4, 0.6f, 2}}});

    PhysicMaterial* castor = MakeMaterial({{"dynamicFriction", 0}, {"staticFriction", 0}, {"frictionCombine", 2}});
    Rigidbody& cart = Add<Rigidbody>(Place(), {{"m_Mass", 60}});
    for (const float x : {-0.7f, 0.7f})
        for (const float z : {-0.3f, 0.3f})
            Add<SphereCollider>(Place({x, 0.08f, z}, cart.GetGameObject()),
                                {{"m_Radius", 0.08f}, {"m_Material", castor}});
    std::vector<Rigidbody*> hands;
    for (const float z : {-kHandDistance, kHandDistance}) {
        hands.push_back(&Add<Rigidbody>(Place({-0.8f, kBarHeight, z}), {{"m_IsKinematic", true}}));
        Join<ConfigurableJoint>(*hands.back(),
                                {{"m_ConnectedBody", &cart}, {"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}});
    }

    for (int step = 0; step < 100; ++step) {
        const float sway = 0.1f * std::sin(0.15f * float(step)); // of the shoulders, in rad
        const Vector3f reach = Vector3f{std::sin(sway), 0, std::cos(sway)} * kHandDistance;
        const Vector3f bar{0.025f * float(step) - 0.8f, kBarHeight, 0};
        TransformOf(*hands[0]).SetPosition(bar - reach);
        TransformOf(*hands[1]).SetPosition(bar + reach);
        Step();
        EXPECT_NEAR(TransformOf(cart).TransformPoint({-0.7f, 0, 0}).y, 0, 0.05f) << step;
    }
    EXPECT_GT(TransformOf(cart).TransformPoint({0.7f, 0, 0}).y, 0.2f);
}

TEST_F(Joints, WhatTwoHandsHoldStaysThereWithALoadOnIt) {
    constexpr float kPatient = 80, kCar = 2000;
    for (const float mass : {kPatient, kCar}) {
        Rigidbody& stretcher = Add<Rigidbody>(Place(), {{"m_Mass", 8}});
        Add<BoxCollider>(*stretcher.GetGameObject(), {{"m_Size", {0.6f, 0.1f, 2}}});
        for (const float end : {-1.0f, 1.0f}) {
            Rigidbody& hand = Add<Rigidbody>(Place({0, 0, end}), {{"m_IsKinematic", true}});
            Join<ConfigurableJoint>(
                hand, {{"m_ConnectedBody", &stretcher}, {"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}});
        }
        Rigidbody& load = Add<Rigidbody>(Place({0, -0.5f, 0}), {{"m_Mass", mass}});
        Join<FixedJoint>(load, {{"m_ConnectedBody", &stretcher}});
        Run(2);
        EXPECT_NEAR(stretcher.GetPosition().y, 0, 0.01f) << mass;
        EXPECT_NEAR(Magnitude(stretcher.GetVelocity()), 0, 0.1f) << mass;
        DestroySceneObjects();
    }
}

TEST_F(Joints, HandsThatSwayDontBreakTheJointsToTheirLoad) {
    constexpr float kMass = 50;
    Rigidbody& plank = Add<Rigidbody>(Place(), {{"m_Mass", kMass}});
    Add<BoxCollider>(*plank.GetGameObject(), {{"m_Size", {2, 0.1f, 0.5f}}});
    std::vector<Rigidbody*> hands;
    for (const float x : {-1.0f, 1.0f}) {
        hands.push_back(&Add<Rigidbody>(Place({x, 0, 0}), {{"m_IsKinematic", true}}));
        Join<FixedJoint>(*hands.back(), {{"m_ConnectedBody", &plank}, {"m_BreakForce", 2 * kMass * kGravity}});
    }
    for (int step = 0; step < 150; ++step) {
        TransformOf(*hands[0]).SetPosition({-1 + 0.01f * std::sin(0.12f * float(step)), 0, 0});
        Step();
    }
    EXPECT_NEAR(plank.GetPosition().y, 0, 0.01f);
}

TEST_F(Joints, ASwingKeepsToItsArcBelowTwoHooks) {
    constexpr float kLength = 2;
    Rigidbody& seat = Add<Rigidbody>(Place({0, -kLength, 0}));
    Add<BoxCollider>(*seat.GetGameObject(), {{"m_Size", {0.6f, 0.05f, 0.3f}}});
    for (const float x : {-0.3f, 0.3f}) {
        Rigidbody& hook = Add<Rigidbody>(Place({x, 0, 0}), {{"m_IsKinematic", true}});
        Join<HingeJoint>(hook, {{"m_ConnectedBody", &seat}});
    }
    seat.SetVelocity({0, 0, 3});
    for (int step = 0; step < 150; ++step) {
        Step();
        ASSERT_NEAR(Magnitude(seat.GetPosition()), kLength, 0.005f) << step;
    }
}

TEST_F(Joints, ASwordIsBackInTheHandOfAHeroWhoWasPutFarAway) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15f}});
    Rigidbody& sword = AddBody<BoxCollider>({});
    Rigidbody& hand = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Join<FixedJoint>(sword, {{"m_ConnectedBody", &hand}});
    Run(1);
    TransformOf(hand).SetPosition({200, 0, 0});
    Run(2);
    EXPECT_NEAR(sword.GetPosition().x, 200, 0.01f);
}

TEST_F(Joints, APlatformThatOneCraneHoldsByTwoJointsBearsAHeavyLoad) {
    Rigidbody& crane = Add<Rigidbody>(Place({0, 2, 0}), {{"m_IsKinematic", true}});
    Rigidbody& platform = Add<Rigidbody>(Place());
    Add<BoxCollider>(*platform.GetGameObject(), {{"m_Size", {2, 0.1f, 1}}});
    for (const float x : {-1.0f, 1.0f})
        Join<HingeJoint>(platform, {{"m_ConnectedBody", &crane}, {"m_Anchor", {x, 0, 0}}, {"m_Axis", {0, 0, 1}}});
    AddBody<BoxCollider>({0, 0.56f, 0}, {{"m_Mass", 200}});
    Run(1);
    EXPECT_NEAR(platform.GetPosition().y, 0, 0.02f);
}

TEST_F(Joints, ATallTowerStandsWhileAHandPullsAPlankOut) {
    constexpr int kLayers = 16;
    AddGround();
    std::vector<Rigidbody*> planks;
    for (int i = 0; i < 3 * kLayers; ++i) {
        const int layer = i / 3;
        const float height = 0.075f + 0.15f * float(layer), offset = 0.25f * float(i % 3 - 1);
        const bool isAcross = layer % 2;
        planks.push_back(&AddBody<BoxCollider>(isAcross ? Vector3f{offset, height, 0} : Vector3f{0, height, offset}));
        TransformOf(*planks.back())
            .SetLocalScale(isAcross ? Vector3f{0.249f, 0.15f, 0.75f} : Vector3f{0.75f, 0.15f, 0.249f});
    }
    Run(1);
    Rigidbody& plank = *planks[3 * 2 + 1];
    Rigidbody& hand = Add<Rigidbody>(Place(plank.GetPosition()), {{"m_IsKinematic", true}});
    Join<FixedJoint>(plank, {{"m_ConnectedBody", &hand}});
    const float top = planks.back()->GetPosition().y;
    for (int step = 0; step < 100; ++step) {
        TransformOf(hand).SetPosition(TransformOf(hand).GetPosition() + Vector3f{0.01f, 0, 0});
        Step();
    }
    EXPECT_NEAR(planks.back()->GetPosition().y, top, 0.075f);
}

TEST_F(Joints, AShutDoorStaysShutWhileAHandPressesACrateAgainstIt) {
    for (bool hasHinge : {true, false}) {
        AddGround();
        Rigidbody& door = Add<Rigidbody>(Place({0, 1.05f, 0}), {{"m_Mass", 20}});
        Add<BoxCollider>(*door.GetGameObject(), {{"m_Size", {1, 2, 0.1f}}});
        if (hasHinge)
            Join<HingeJoint>(
                door,
                {{"m_Anchor", {-0.5f, 0, 0}}, {"m_Axis", {0, 1, 0}}, {"m_UseLimits", true}, {"m_Limits.max", 90}});
        else
            Join<CharacterJoint>(door, {{"m_Anchor", {-0.5f, 0, 0}},
                                        {"m_Axis", {0, 1, 0}},
                                        {"m_SwingAxis", {0, 0, 1}},
                                        {"m_LowTwistLimit.limit", -90},
                                        {"m_HighTwistLimit.limit", 0},
                                        {"m_Swing1Limit.limit", 0}});
        Rigidbody& hand = Add<Rigidbody>(Place({0, 0.5f, -2}), {{"m_IsKinematic", true}});
        Rigidbody& crate = AddBody<BoxCollider>({0, 0.5f, -2}, {{"m_Mass", 10}});
        Join<FixedJoint>(crate, {{"m_ConnectedBody", &hand}});
        float widest = 0;
        for (int step = 0; step < 200; ++step) {
            hand.SetPosition({0, 0.5f, std::min(0.04f * float(step) - 2, -0.4f)});
            Step();
            widest = std::max(widest, std::abs(DegreesAbout(1, door)));
        }
        EXPECT_LT(widest, 10) << hasHinge;
        DestroySceneObjects();
    }
}
