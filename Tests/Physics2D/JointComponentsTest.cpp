#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Solver2D/Joints/RevoluteJoint.h"
#include "Tests/Physics2D/Scene2D.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

struct JointComponents2D : testing::Test, Scene2D {
    /// Hangs links of half a unit each below something at the origin. Returns the last one, the load.
    Thing HangChain(const Thing& top, int count, float linkMass, float loadMass) {
        Thing last = top;
        for (int i = 1; i <= count; ++i)
            last =
                Make({0, -0.5f * float(i), 0},
                     {{"Rigidbody2D", {{"m_Mass", i == count ? loadMass : linkMass}}},
                      {"HingeJoint2D", {{"m_Anchor", {0, 0.5f}}, {"m_ConnectedRigidBody", &last.Get<Rigidbody2D>()}}}});
        return last;
    }
};

TEST_F(JointComponents2D, EachKindHoldsItsBodyAsItsFieldsSay) {
    const Thing rod = Make({0, -1, 0}, {{"DistanceJoint2D", {{"m_Distance", 3}}}});
    const Thing rope = Make({0, 1, 0}, {{"DistanceJoint2D", {{"m_Distance", 2}, {"m_MaxDistanceOnly", true}}}});
    const Thing spring = Make({0, -1, 0}, {{"SpringJoint2D", {{"m_DampingRatio", 1.5f}}}});
    const Thing hinge = Make(
        {}, {{"HingeJoint2D",
              {{"m_UseMotor", true}, {"m_Motor", {90, 100}}, {"m_UseLimits", true}, {"m_AngleLimits", {45, -30}}}}});
    const Thing slider =
        Make({}, {{"SliderJoint2D", {{"m_Angle", 90}, {"m_UseMotor", true}, {"m_Motor", {57.29578f, 100}}}}});
    Step(150);
    EXPECT_NEAR(rod->GetPosition().y, -3, 0.01);
    EXPECT_NEAR(rope->GetPosition().y, -2, 0.01);
    EXPECT_NEAR(spring->GetPosition().y, -1 - 9.81f / (4 * Solver2D::pi * Solver2D::pi), 0.01);
    // Limits refer to the ground's angle relative to the body.
    EXPECT_NEAR(hinge.GetBody().GetAngle(), -Solver2D::pi / 4, 0.04);
    EXPECT_NEAR(slider->GetPosition().y, -3, 0.01);
}

TEST_F(JointComponents2D, ACartDrivesOnItsWheels) {
    MakeFloor();
    // This first joint has no wheel, and does nothing.
    std::vector<Part> chassis{{"Rigidbody2D"}, {"BoxCollider2D"}, {"WheelJoint2D"}};
    for (float x : {-1, 1}) {
        const Thing wheel = Make({x, 0.5f, 0}, {{"Rigidbody2D"}, {"CircleCollider2D"}});
        chassis.push_back({"WheelJoint2D",
                           {{"m_ConnectedRigidBody", &wheel.Get<Rigidbody2D>()},
                            {"m_Anchor", {x, -0.5f}},
                            {"m_UseMotor", true},
                            {"m_Motor", {-360, 5}}}});
    }
    const Thing cart = Make({0, 1, 0}, chassis);
    Step(150);
    EXPECT_NEAR(cart.Get<Rigidbody2D>().GetVelocity().x, Solver2D::pi, 0.05);
    EXPECT_EQ(GetPhysics2DWorld().GetJoints().size(), 2u);
}

TEST_F(JointComponents2D, AHeroWithContinuousCollisionAndSuchLimbsLandsOnTheFloorAndNotInIt) {
    MakeFloor();
    const Thing hero = MakeCrate({}, {{"m_CollisionDetection", 1}, {"m_FixedAngle", true}});
    Make({},
         {{"Rigidbody2D", {{"m_IsKinematic", true}}},
          {"HingeJoint2D", {{"m_ConnectedRigidBody", &hero.Get<Rigidbody2D>()}}}},
         &hero);
    for (float height = 3; height < 4; height += 0.1f) {
        hero->SetPosition({0, height, 0});
        for (int step = 0; step < 60; ++step) {
            Step();
            ASSERT_GT(hero->GetPosition().y, 0.49f) << height;
        }
    }
}

TEST_F(JointComponents2D, ABlockStaysOnTheOneThatItBreaksOffFrom) {
    MakeFloor();
    const Thing lower = MakeCrate({0, 0.51f, 0});
    const Thing upper = Make({0, 1.52f, 0}, {{"Rigidbody2D"},
                                             {"BoxCollider2D"},
                                             {"HingeJoint2D",
                                              {{"m_ConnectedRigidBody", &lower.Get<Rigidbody2D>()},
                                               {"m_Anchor", {0, -0.5f}},
                                               {"m_ConnectedAnchor", {0, 0.51f}}}}});
    Step(10);
    static_cast<Joint2D*>(upper.gameObject->FindComponentDerivedFrom(Joint2D::kClassID))->SetEnabled(false);
    for (int step = 0; step < 20; ++step) {
        Step();
        EXPECT_NEAR(upper->GetPosition().y - lower->GetPosition().y, 1, 0.02f) << step;
    }
}

TEST_F(JointComponents2D, APendulumSwingsAgainAfterAnInfinitePush) {
    const Thing bob = Make({0, -1, 0}, {{"Rigidbody2D"}, {"HingeJoint2D", {{"m_Anchor", {0, 1}}}}});
    Step(10);
    for (int push = 0; push < 2; ++push) bob.Get<Rigidbody2D>().AddForce({3e38f, 0}); // their sum is infinite
    Step(300);
    EXPECT_NEAR(Magnitude(bob->GetPosition()), 1, 0.05f);
}

TEST_F(JointComponents2D, AMotorThatAClipSwitchesOffPushesNoMore) {
    const Thing wall = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    for (const char* kind : {"HingeJoint2D", "SliderJoint2D", "WheelJoint2D"}) {
        const StoredFields fields = {
            {"m_ConnectedRigidBody", &wall.Get<Rigidbody2D>()}, {"m_UseMotor", true}, {"m_Motor", {9000, 1}}};
        const Thing arm = Make(
            {}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_AngularDrag", 0}}}, {"CircleCollider2D"}, {kind, fields}});
        const auto getSpeed = [&] { return arm.GetBody().GetLinearVelocity().x + arm.GetBody().GetAngularVelocity(); };
        Step(10);
        const float speed = getSpeed();
        EXPECT_GT(std::abs(speed), 0.1f) << kind;
        Component& joint = *arm.gameObject->FindComponentDerivedFrom(Joint2D::kClassID);
        SetFields(&joint, {{"m_UseMotor", false}});
        joint.AwakeAfterLoad(kAwakeAnimated);
        Step(50);
        EXPECT_NEAR(getSpeed(), speed, 0.01f) << kind;
        arm.gameObject->SetActive(false);
    }
}

TEST_F(JointComponents2D, AWinchPullsItsLoadAgainstTheCeilingAndNotIntoIt) {
    for (float side : {-1, 1}) Make({side * 5.25f, 0.5f, 0}, {{"BoxCollider2D", {{"m_Size", {10, 1}}}}});
    const Thing hook = Make({0, 2, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    Thing last = hook;
    for (int i = 1; i <= 8; ++i)
        last = Make({0, 2 - 0.5f * float(i), 0},
                    {{"Rigidbody2D", {{"m_Mass", i == 8 ? 1 : 0.5f}}},
                     {"BoxCollider2D", {{"m_Size", {i == 8 ? 1 : 0.1f, i == 8 ? 1 : 0.4f}}}},
                     {"HingeJoint2D", {{"m_Anchor", {0, 0.5f}}, {"m_ConnectedRigidBody", &last.Get<Rigidbody2D>()}}}});
    for (int step = 0; step < 200; ++step) {
        hook->SetPosition(hook->GetPosition() + Vector3f{0, 0.01f, 0});
        Step();
    }
    EXPECT_LT(last->GetPosition().y, -0.4f);
}

TEST_F(JointComponents2D, AJointGoesWithItsBodiesAndKeepsItsFirstAngle) {
    const Thing other = MakeCrate({3, 0, 0});
    const Part hinge{"HingeJoint2D", {{"m_ConnectedRigidBody", &other.Get<Rigidbody2D>()}, {"m_Anchor", {1, 1}}}};
    const Thing thing = Make({}, {hinge, hinge, hinge});
    Joint2D& joint = thing.Get<Joint2D>();
    auto getDefinition = [&] { return static_cast<Solver2D::RevoluteJoint*>(joint.GetJoint())->GetDefinition(); };

    thing->SetLocalScale({2, 3, 1});
    EXPECT_EQ(getDefinition().localAnchorA, (Vector2f{2, 3}));
    SetFields(&joint, {{"m_UseMotor", true}});
    joint.AwakeAfterLoad(kAwakeAnimated);
    EXPECT_TRUE(getDefinition().enableMotor);
    other->SetRotation(MakeRotationAboutZ(1));
    EXPECT_EQ(GetPhysics2DWorld().GetJoints().size(), 3u);
    other.gameObject->SetActive(false);
    other.gameObject->SetActive(true);
    EXPECT_FALSE(joint.GetJoint());
    joint.SetEnabled(false);
    joint.SetEnabled(true);
    EXPECT_EQ(getDefinition().referenceAngle, 0);
    DestroyObjectChecked(other.gameObject);
    EXPECT_TRUE(GetPhysics2DWorld().GetJoints().empty());

    SetFields(&joint, {{"m_ConnectedRigidBody", &thing.Get<Rigidbody2D>()}});
    joint.AwakeAfterLoad(kAwakeFieldsWritten);
    EXPECT_EQ(TakeReports(), std::vector<std::string>{"Cannot create 2D joint on 'Thing' as it connects to itself.\n"});
}

TEST_F(JointComponents2D, AHookThatAScriptMovesCarriesItsChainAndLoad) {
    const Thing hook = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    Thing last = hook;
    for (int link = 0; link < 10; ++link)
        last = Make({0, -0.3f * float(link) - 0.15f, 0}, {{"Rigidbody2D", {{"m_Mass", link == 9 ? 4 : 1}}},
                                                          {"CircleCollider2D", {{"m_Radius", 0.1f}}},
                                                          {"HingeJoint2D",
                                                           {{"m_ConnectedRigidBody", &last.Get<Rigidbody2D>()},
                                                            {"m_Anchor", {0, 0.15f}},
                                                            {"m_ConnectedAnchor", {0, link == 0 ? 0 : -0.15f}}}}});
    Step(100); // they fall asleep
    for (int step = 0; step < 300; ++step) {
        hook->SetPosition(hook->GetPosition() + Vector3f{0.04f, 0, 0});
        Step();
    }
    EXPECT_NEAR(Magnitude(hook->GetPosition() - last->GetPosition()), 2.85f, 0.4);
}

TEST_F(JointComponents2D, AChainStaysAtTheBeltOfAHeroWhoTurnsRoundAboutTheVerticalAxis) {
    const Thing hero = Make({7, 2, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    const Thing chain = Make(
        {1, -1, 0},
        {{"HingeJoint2D",
          {{"m_ConnectedRigidBody", &hero.Get<Rigidbody2D>()}, {"m_Anchor", {0, 1}}, {"m_ConnectedAnchor", {1, 0}}}}},
        &hero);
    for (int tenth = 0; tenth <= 10; ++tenth) {
        const float half = float(tenth) / 20 * Solver2D::pi;
        hero->SetRotation({0, std::sin(half), 0, std::cos(half)});
        Step();
    }
    Step(50);
    EXPECT_NEAR(chain->GetPosition().x, 6, 0.05);
}
