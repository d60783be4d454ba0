// Each kind of joint by itself: what it holds and drives, and when it breaks.
#include "Tests/Physics/JointTest.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"

TEST_F(Joints, WhoSitsOnASwingDoesNotPushItByItsRopes) {
    Rigidbody &seat = AddFloating(), &rope = AddFloating({1.5f, 0, 0});
    Join<HingeJoint>(rope, {{"m_ConnectedBody", &seat}, {"m_Axis", {0, 1, 0}}});
    Join<HingeJoint>(rope, {{"m_Anchor", {0, 0, 5}}, {"m_Axis", {0, 1, 0}}}); // to the world
    GameObject& child = Place({2.2f, 0, 0}, seat.GetGameObject());
    Add<SphereCollider>(child);
    Add<Rigidbody>(child, {{"m_IsKinematic", true}});
    Run(1);
    EXPECT_THAT(seat.GetVelocity(), IsNear({}));
}

TEST_F(Joints, APendulumHasItsPeriodAndKeepsSwinging) {
    Rigidbody& bob = AddBody<SphereCollider>({0, -2, 0}, {{"m_AngularDrag", 0}});
    Join<HingeJoint>(bob, {{"m_Anchor", {0, 2, 0}}, {"m_Axis", {0, 0, 1}}});
    bob.SetVelocity({0.4f, 0, 0});
    bob.SetAngularVelocity({0, 0, 0.2f});
    const float inertia = 2 * 2 + 0.4f * 0.5f * 0.5f;
    EXPECT_NEAR(MeasurePeriod([&] { return bob.GetPosition().x; }), 2 * kPi * std::sqrt(inertia / (kGravity * 2)),
                0.01f);
    EXPECT_NEAR(bob.GetVelocity().x, 0.4f, 0.03f);
    EXPECT_NEAR(Magnitude(bob.GetPosition()), 2, 0.002f);
}

TEST_F(Joints, ALongPendulumDoesNotFallAsleepWhereItTurnsBack) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& load = AddBody<BoxCollider>({0.5f, -9, 0});
    Join<HingeJoint>(load, {{"m_Anchor", {-0.5, 9, 0}}, {"m_Axis", {0, 0, 1}}});
    for (int swing = 0; swing < 5; ++swing) {
        Run(6);
        EXPECT_FALSE(load.IsSleeping());
    }
}

TEST_F(Joints, ASeesawDoesNotFallAsleepBeforeASmallLoadHasTippedIt) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& plank = AddBody<BoxCollider>({}, {{"m_Mass", 5}});
    TransformOf(plank).SetLocalScale({0.5f, 0.1f, 4});
    Join<HingeJoint>(plank);
    TransformOf(AddBody<BoxCollider>({0, 0.15f, 0.2f})).SetLocalScale({0.2f, 0.2f, 0.2f});
    Run(1.5f);
    EXPECT_GT(DegreesAbout(0, plank), 10);
}

TEST_F(Joints, ASpringHasItsPeriodAndItsRestLength) {
    Rigidbody& weight = AddBody<SphereCollider>({}, {{"m_Mass", 2}});
    Join<SpringJoint>(weight, {{"m_Spring", 20}, {"m_Damper", 0}, {"m_MinDistance", 0.5}, {"m_MaxDistance", 0}});
    const float rest = -0.5f - 2 * kGravity / 20;
    weight.SetPosition({0, rest - 0.5f, 0});
    EXPECT_NEAR(MeasurePeriod([&] { return weight.GetPosition().y - rest; }), 2 * kPi * std::sqrt(2.0f / 20), 0.02f);
}

TEST_F(Joints, ABungeeJumperComesUpAgain) {
    Rigidbody& jumper = HangBall(nullptr, 1, 1);
    Set(*jumper.GetGameObject()->FindComponent<ConfigurableJoint>(), {{"m_LinearLimit.spring", 10}});
    jumper.SetPosition({});
    Run(10);
    float highest = -1;
    for (int step = 0; step < 250; ++step) {
        Step();
        highest = std::max(highest, jumper.GetPosition().y);
    }
    EXPECT_NEAR(highest, 0, 0.15f);
}

TEST_F(Joints, ADriveWithASpeedRestsWhereItsSpringAndItsDamperAreEven) {
    Rigidbody& arm = AddFloating();
    Join<ConfigurableJoint>(arm, {{"m_TargetVelocity", {5, 0, 0}},
                                  {"m_XDrive.mode", 3},
                                  {"m_XDrive.positionSpring", 100},
                                  {"m_XDrive.positionDamper", 20}});
    Run(5);
    EXPECT_NEAR(std::abs(arm.GetPosition().x), 5 * 20 / 100.0f, 0.01f);
}

TEST_F(Joints, HingeMotorSpringAndLimits) {
    Rigidbody& wheel = AddFloating();
    auto& hinge = Join<HingeJoint>(wheel, {{"m_UseMotor", true}, {"m_Motor", {180, 0.1, 1}}});
    Run(1);
    EXPECT_THAT(wheel.GetAngularVelocity(), IsNear({1, 0, 0}, 0.01f)); // its torque over I = 0.1
    Run(3);
    EXPECT_NEAR(wheel.GetAngularVelocity().x, kPi, 0.001f);
    wheel.SetAngularVelocity({5, 0, 0});
    Run(1);
    EXPECT_NEAR(wheel.GetAngularVelocity().x, 5, 0.001f); // it spins freely

    Set(hinge, {{"m_UseMotor", false}, {"m_UseSpring", true}, {"m_Spring", {5, 1, 20}}});
    Run(4);
    EXPECT_NEAR(DegreesAbout(0, wheel), 20, 0.1f);

    Set(hinge, {{"m_UseSpring", false}, {"m_UseLimits", true}, {"m_Limits.min", 270}, {"m_Limits.max", -30}});
    EXPECT_NEAR(PushAbout(0, 1, wheel), 270 - 360, 0.5f);
    EXPECT_NEAR(PushAbout(0, -1, wheel), -30, 0.5f);

    Set(hinge, {{"m_Limits", {-400, 400, 0, 0}}});
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("between -360 and 360"), HasSubstr("between -360 and 360")));
}

TEST_F(Joints, ASteeringWheelDoesNotFallAsleepBeforeItsSpringHasTurnedItBack) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& wheel = AddFloating();
    Join<HingeJoint>(wheel, {{"m_UseSpring", true}, {"m_Spring", {0.25, 0.03, 40}}}); // swings for 4 s
    Run(40);
    EXPECT_NEAR(DegreesAbout(0, wheel), 40, 2);
    EXPECT_TRUE(wheel.IsSleeping());
}

TEST_F(Joints, ASlowMotorDoesNotFallAsleep) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& drawbridge = AddBody<BoxCollider>({});
    Join<HingeJoint>(drawbridge, {{"m_UseMotor", true}, {"m_Motor.targetVelocity", 5}, {"m_Motor.force", 1000}});
    Run(4);
    EXPECT_NEAR(DegreesAbout(0, drawbridge), 20, 0.5f);
}

TEST_F(Joints, BreakUnderMoreThanTheirForceOrTorque) {
    struct Case {
        const char* field;
        float strength;
        bool breaks;
    };
    // 2 kg, held 1.5 m from its centre: 19.6 N and 29.4 Nm.
    for (Case each : {Case{"m_BreakForce", 23, false},
                      {"m_BreakForce", 18, true},
                      {"m_BreakTorque", 35, false},
                      {"m_BreakTorque", 27, true}}) {
        Rigidbody& load = AddBody<BoxCollider>({}, {{"m_Mass", 2}});
        load.GetGameObject()->FindComponent<BoxCollider>()->SetCenter({1.5f, 0, 0});
        PPtr<FixedJoint> joint = &Join<FixedJoint>(load, {{each.field, each.strength}});
        Run(1);
        EXPECT_EQ(!joint, each.breaks) << each.field << each.strength;
        EXPECT_EQ(load.GetPosition().y < -1, each.breaks);
        if (!each.breaks) { EXPECT_NEAR(DegreesAbout(2, load), 0, 1); }
        DestroySceneObjects();
    }
}

TEST_F(Joints, TwoHingesOfADoorDoNotBreakEachOther) {
    Rigidbody& door = AddBody<BoxCollider>({1000, 0, 0}, {{"m_Mass", 10}}); // far out, where rounding is coarse
    TransformOf(door).SetRotation(TurnAbout({0, 1, 0}, 33));
    for (float y : {0.4f, -0.4f})
        Join<HingeJoint>(
            door, {{"m_Anchor", {-0.5, y, 0}}, {"m_Axis", {0, 1, 0}}, {"m_BreakForce", 500}, {"m_BreakTorque", 500}});
    door.SetAngularVelocity({0, 1, 0});
    Run(10);
    EXPECT_NEAR(door.GetPosition().y, 0, 0.01f);
}

TEST_F(Joints, AShipsDrawbridgeBearsHeavyCratesThatFallOntoIt) {
    Rigidbody& ship = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& bridge = Add<Rigidbody>(Place({2, 0, 0}), {{"m_Mass", 60}});
    Add<BoxCollider>(*bridge.GetGameObject(), {{"m_Size", {4, 0.2f, 2}}});
    Join<HingeJoint>(bridge, {{"m_ConnectedBody", &ship},
                              {"m_Anchor", {-2, 0, 0}},
                              {"m_Axis", {0, 0, 1}},
                              {"m_UseLimits", true},
                              {"m_Limits.max", 80}});
    float height = 1;
    for (const auto& [x, mass] : {std::pair{3.0f, 400}, {1.8f, 1300}, {1.85f, 1200}}) {
        Rigidbody& crate = AddBody<BoxCollider>({x, height, 0}, {{"m_Mass", mass}});
        TransformOf(crate).SetLocalScale({0.8f, 0.8f, 0.8f});
        height += 2;
    }
    float lowest = 0;
    for (int step = 0; step < 400; ++step) {
        Step();
        lowest = std::min(lowest, DegreesAbout(2, bridge));
    }
    EXPECT_GT(lowest, -3);
}

TEST_F(Joints, ACarWithBallsForWheelsDoesNotShake) {
    AddGround();
    Rigidbody& car = AddBody<BoxCollider>({0, 0.8f, 0}, {{"m_Mass", 800}});
    TransformOf(car).SetLocalScale({1.4f, 0.5f, 3});
    for (float x : {-1.0f, 1.0f})
        for (float z : {-1.1f, 1.1f}) {
            Rigidbody& wheel = AddBody<SphereCollider>({x, 0.4f, z}, {{"m_Mass", 5}});
            TransformOf(wheel).SetLocalScale({0.8f, 0.8f, 0.8f});
            Join<HingeJoint>(wheel, {{"m_ConnectedBody", &car},
                                     {"m_UseMotor", true},
                                     {"m_Motor.targetVelocity", 300},
                                     {"m_Motor.force", 1000}});
        }
    Run(1);
    for (int step = 0; step < 200; ++step) {
        Step();
        ASSERT_NEAR(car.GetPosition().y, 0.8f, 0.01f);
    }
    EXPECT_NEAR(car.GetVelocity().z, 0.4f * ToKitAngle(300), 0.02f);
}

TEST_F(Joints, AConfigurableJointSlidesDrivesAndSwaps) {
    Rigidbody& slider = AddBody<SphereCollider>({});
    Join<ConfigurableJoint>(slider, {{"m_XMotion", 0}, {"m_YMotion", 1}, {"m_ZMotion", 0}, {"m_LinearLimit.limit", 2}});
    Rigidbody* driven[2];
    for (bool swap : {false, true}) {
        driven[swap] = &AddFloating({swap ? 20.0f : 10.0f, 0, 0});
        Join<ConfigurableJoint>(*driven[swap], {{"m_SwapBodies", swap},
                                                {"m_YMotion", 0},
                                                {"m_ZMotion", 0},
                                                {"m_TargetPosition", {1, 0, 0}},
                                                {"m_XDrive", {1, 50, 10, 1000}},
                                                {"m_RotationDriveMode", 1},
                                                {"m_TargetRotation", {0.5, 0, 0, 0.866}},
                                                {"m_SlerpDrive", {1, 10, 2, 1000}}});
    }
    Rigidbody& pushed = AddFloating({30, 0, 0});
    Join<ConfigurableJoint>(pushed, {{"m_TargetVelocity", {0, 0, -100}}, {"m_ZDrive", {2, 0, 0, 2}}});
    Run(3);
    EXPECT_THAT(slider.GetPosition(), IsNear({0, -2, 0}, 0.005f));
    EXPECT_THAT(driven[false]->GetPosition(), IsNear({9, 0, 0}, 0.005f));
    EXPECT_THAT(driven[true]->GetPosition(), IsNear({21, 0, 0}, 0.005f));
    EXPECT_NEAR(DegreesAbout(0, *driven[false]), -60, 0.2f);
    EXPECT_NEAR(DegreesAbout(0, *driven[true]), 60, 0.2f);
    EXPECT_NEAR(pushed.GetVelocity().z, 6, 0.01f); // its force limit over its mass
}

TEST_F(Joints, TakeOtherAxesAndAnchorsWhileTheyHold) {
    /// Returns the axes along which a body can move, in small letters, and about which it can turn, in capitals.
    const auto findFreedom = [&](Rigidbody& body) {
        body.SetVelocity({1, 1, 1});
        body.SetAngularVelocity({1, 1, 1});
        Step();
        std::string free;
        for (int axis = 0; axis < 3; ++axis) {
            if (body.GetVelocity()[axis] > 0.5f) free += "xyz"[axis];
            if (body.GetAngularVelocity()[axis] > 0.5f) free += "XYZ"[axis];
        }
        return free;
    };
    for (bool swap : {false, true}) {
        Rigidbody& body = AddFloating({3, 4, 5});
        auto& joint = Join<ConfigurableJoint>(body, {{"m_SwapBodies", swap},
                                                     {"m_XMotion", 0},
                                                     {"m_ZMotion", 0},
                                                     {"m_AngularYMotion", 0},
                                                     {"m_AngularZMotion", 0}});
        EXPECT_EQ(findFreedom(body), "Xy");
        joint.SetSecondaryAxis({0, 0, 1});
        EXPECT_EQ(findFreedom(body), "Xz");
        joint.SetAxis({0, 1, 0});
        EXPECT_EQ(findFreedom(body), "Yz");

        body.SetVelocity({});
        body.SetAngularVelocity({}); // the joint's axes would turn with the body
        joint.SetAutoConfigureConnectedAnchor(false);
        joint.SetConnectedAnchor({3.5f, 4, 5});
        Run(2);
        EXPECT_NEAR(body.GetPosition().x, 3.5f, 0.05f);
        DestroySceneObjects();
    }
    Rigidbody& limb = AddFloating();
    Join<CharacterJoint>(limb).SetSwingAxis({0, 0, 1});
    EXPECT_NEAR(PushAbout(1, 1, limb), 0, 0.5f);
    EXPECT_NEAR(PushAbout(2, 1, limb), 40, 0.5f);
}

TEST_F(Joints, ProjectionClosesAGapInOneStep) {
    Rigidbody& body = AddFloating();
    Join<ConfigurableJoint>(body, {{"m_XMotion", 0}, {"m_AngularXMotion", 0}, {"m_ProjectionMode", 1}});
    body.SetPosition({3, 1, 0});
    body.SetRotation(TurnAbout({1, 0, 0}, 90));
    Step();
    EXPECT_NEAR(TransformOf(body).InverseTransformPoint({}).x, 0, 0.001f);
    EXPECT_NEAR(DegreesAbout(0, body), 0, 0.1f);
}

TEST_F(Joints, JoinedBodiesCollideOnlyWhenAsked) {
    Rigidbody& a = AddFloating();
    Rigidbody& b = AddFloating({0.5f, 0, 0});
    auto& joint = Join<SpringJoint>(b, {{"m_ConnectedBody", &a}, {"m_MaxDistance", 10}});
    Run(1);
    EXPECT_EQ(b.GetPosition().x - a.GetPosition().x, 0.5f);
    joint.SetEnableCollision(true);
    Run(1);
    EXPECT_GT(b.GetPosition().x - a.GetPosition().x, 0.99f);
}

TEST_F(Joints, LetGoOfABodyThatLeaves) {
    for (bool destroy : {false, true}) {
        Rigidbody& hook = AddBody<BoxCollider>({}, {{"m_IsKinematic", true}});
        Rigidbody& load = AddBody<BoxCollider>({0, -2, 0});
        auto& joint = Join<FixedJoint>(load, {{"m_ConnectedBody", &hook}});
        TransformOf(hook).SetPosition({1, 0, 0});
        Run(1);
        EXPECT_THAT(load.GetPosition(), IsNear({1, -2, 0}, 0.01f));
        if (destroy)
            DestroyObjectChecked(hook.GetGameObject());
        else
            hook.GetGameObject()->SetActive(false);
        joint.SetAnchor({0, 1, 0});
        Run(1);
        EXPECT_LT(load.GetPosition().y, -6);

        joint.AwakeAfterLoad(kAwakeFieldsWritten); // ties the body to the world, in its current pose
        const Vector3f position = load.GetPosition();
        Run(1);
        EXPECT_THAT(load.GetPosition(), IsNear(position, 0.01f));
        DestroySceneObjects();
    }
}

TEST_F(Joints, SayWhyTheyHoldNothing) {
    EXPECT_FALSE(Add<HingeJoint>(Place()).GetKitJoint());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("needs a working Rigidbody")));
    for (const StoredFields& fields : {StoredFields{{"m_BreakForce", 0}},
                                       {{"m_Anchor", {kNotANumber, 0, 0}}},
                                       {{"m_XMotion", 7}},
                                       {{"m_RotationDriveMode", 2}, {"m_AngularYMotion", 0}},
                                       {{"m_AngularYMotion", 1}, {"m_AngularYLimit.limit", 100}}}) {
        EXPECT_FALSE(Join<ConfigurableJoint>(AddFloating(), fields).GetKitJoint()) << fields[0].path;
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("A joint was not created")));
    }
}

TEST_F(Joints, ABodyThatHasLeftTheRangeOfNumbersCanStartAnew) {
    Rigidbody& bob = AddBody<SphereCollider>({}, {{"m_Mass", 1e12f}});
    Join<HingeJoint>(bob, {{"m_Anchor", {0, 1e6f, 0}}});
    Step();
    TransformOf(bob).SetPosition({1e4f, 0, 0});
    Step(5);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("left the range of numbers")));
    TransformOf(bob).SetPosition({});
    TransformOf(bob).SetRotation({});
    Step(5); // reports nothing
}
