#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Runtime/Solver2D/Joints/FrictionJoint.h"
#include "Runtime/Solver2D/Joints/GearJoint.h"
#include "Runtime/Solver2D/Joints/MotorJoint.h"
#include "Runtime/Solver2D/Joints/MouseJoint.h"
#include "Runtime/Solver2D/Joints/PrismaticJoint.h"
#include "Runtime/Solver2D/Joints/PulleyJoint.h"
#include "Runtime/Solver2D/Joints/RevoluteJoint.h"
#include "Runtime/Solver2D/Joints/RopeJoint.h"
#include "Runtime/Solver2D/Joints/WeldJoint.h"
#include "Runtime/Solver2D/Joints/WheelJoint.h"
#include "Tests/Solver2D/SolverScene.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

namespace Solver2D {

struct Joints2D : testing::Test, SolverScene {
    Joint& Join(JointDef& definition, Body& b, Body* a = nullptr) {
        definition.bodyA = a ? a : &ground;
        definition.bodyB = &b;
        return *world.CreateJoint(definition);
    }
    /// The mean period of three swings of a value around 0, in seconds.
    float MeasurePeriod(auto getValue) {
        const float dt = 0.002f;
        std::vector<int> crossings;
        for (int step = 0; step < 20000 && crossings.size() < 4; ++step) {
            const float before = getValue();
            Step(1, dt);
            if (before > 0 && getValue() <= 0) crossings.push_back(step);
        }
        return crossings.size() == 4 ? (crossings[3] - crossings[0]) * dt / 3 : 0;
    }
};

TEST_F(Joints2D, AHingedDiscSwingsAsAPhysicalPendulum) {
    Body& disc = Add(CircleShape(1, {0, -2}), {.type = BodyType::Dynamic, .angle = 0.1f});
    RevoluteJointDef hinge;
    Join(hinge, disc);
    EXPECT_NEAR(MeasurePeriod([&] { return disc.GetAngle(); }), 2 * pi * std::sqrt((0.5f + 4) / (kGravity * 2)), 0.01);
}

TEST_F(Joints2D, CratesDontPressAJeepIntoTheGroundWhoseBodyAloneHasContinuousCollision) {
    AddFloor();
    Body& jeep = Add(MakeBox(3, 0.6f), {.type = BodyType::Dynamic, .position = {0, 1.2f}, .mass = 10, .bullet = true});
    std::vector<Body*> wheels;
    for (float x : {-1.1f, 1.1f}) {
        wheels.push_back(&AddBall({x, 0.5f}));
        WheelJointDef axle;
        axle.localAnchorA = {x, -0.7f};
        axle.localAxisA = {0, 1};
        axle.frequencyHz = 4;
        Join(axle, *wheels.back(), &jeep);
    }
    for (int i = 0; i < 6; ++i) AddBox({0.4f * float(i) - 1, 4.f + float(i)}, i % 2 ? 1.f : 20.f);
    for (int i = 0; i < 120; ++i) {
        Step(1, 1.f / 30);
        for (Body* wheel : wheels) ASSERT_GT(wheel->GetPosition().y, 0.3f) << i;
    }
}

TEST_F(Joints2D, ADollOfBulletsDoesNotHopAsItsLimbsMeetTheGround) {
    AddFloor();
    std::vector<Body*> limbs;
    for (int i = 0; i < 8; ++i) {
        limbs.push_back(
            &Add(MakeBox(0.2f, 0.45f),
                 {.type = BodyType::Dynamic, .position = {0.1f * float(i), 6 - 0.5f * float(i)}, .bullet = true}));
        RevoluteJointDef hinge;
        hinge.localAnchorA = {0, -0.25f};
        hinge.localAnchorB = {0, 0.25f};
        if (i > 0) Join(hinge, *limbs[i], limbs[i - 1]);
    }
    float hops = 0; // in metres, beyond what the limbs' speeds say
    for (int i = 0; i < 200; ++i) {
        for (Body* limb : limbs) hops -= limb->GetPosition().y;
        Step();
        for (Body* limb : limbs) hops += limb->GetPosition().y - kStep * limb->GetLinearVelocity().y;
    }
    EXPECT_LT(hops, 1);
}

TEST_F(Joints2D, KinematicBulletsPassEachOtherAlsoWithSomethingHangingOnThem) {
    const auto addCrane = [&](float direction) -> Body& {
        Body& crane = Add(MakeBox(1, 1), {.type = BodyType::Kinematic,
                                          .position = {-4 * direction, 0},
                                          .linearVelocity = {40 * direction, 0},
                                          .bullet = true});
        RevoluteJointDef hinge;
        hinge.localAnchorB = {0, 3};
        Join(hinge, AddBall(crane.GetPosition() - Vec2{0, 3}), &crane);
        return crane;
    };
    Body &right = addCrane(1), &left = addCrane(-1);
    Step(10);
    EXPECT_NEAR(right.GetPosition().x, 4, 1e-3);
    EXPECT_NEAR(left.GetPosition().x, -4, 1e-3);
}

TEST_F(Joints2D, ABulletThatLandsDoesNotTugAtItsSlackRope) {
    AddFloor();
    Body& dog = AddBox({3, 0.51f});
    Body& hero = Add(MakeBox(1, 1), {.type = BodyType::Dynamic, .position = {0, 9}, .mass = 5, .bullet = true});
    RopeJointDef leash;
    leash.maxLength = 20;
    Join(leash, hero, &dog);
    for (int i = 0; i < 100; ++i) {
        Step();
        ASSERT_LT(dog.GetPosition().y, 0.53f);
    }
}

TEST_F(Joints2D, HingedBulletsThrownIntoACornerPushNoneThroughItsThinWalls) {
    Add(MakeBox(21, 0.05f), {.position = {9.5f, -0.025f}});
    Add(MakeBox(0.05f, 20), {.position = {-0.025f, 10}});
    for (float speed = 10; speed < 70; speed += 3) {
        std::vector<Body*> bars;
        for (int i = 0; i < 8; ++i) {
            const Vec2 place{1 + 0.6f * float(i / 2), 4 + 0.3f * float(i / 2) - 0.5f * float(i % 2)};
            bars.push_back(&Add(MakeBox(0.15f, 0.45f), {.type = BodyType::Dynamic,
                                                        .position = place,
                                                        .linearVelocity = {-speed, -speed},
                                                        .mass = i % 2 ? 2.f : 8.f,
                                                        .bullet = true}));
            RevoluteJointDef hinge;
            hinge.localAnchorA = {0, -0.25f};
            hinge.localAnchorB = {0, 0.25f};
            if (i % 2) Join(hinge, *bars[i], bars[i - 1]);
        }
        RunFor(1);
        for (Body* bar : bars) {
            EXPECT_GT(std::min(bar->GetPosition().x, bar->GetPosition().y), 0) << speed;
            world.DestroyBody(*bar);
        }
    }
}

TEST_F(Joints2D, ARodMakesAMathematicalPendulum) {
    Body& bob = AddBall(Rot(0.1f).Apply({0, -2}), 3);
    DistanceJointDef rod;
    rod.length = 2;
    const Joint& joint = Join(rod, bob);
    EXPECT_NEAR(MeasurePeriod([&] { return bob.GetPosition().x; }), 2 * pi * std::sqrt(2 / kGravity), 0.01);
    EXPECT_NEAR(joint.GetReactionForce(1 / 0.002f).y, 3 * kGravity, 0.5);
}

TEST_F(Joints2D, ASpringSwingsAtItsFrequency) {
    world.gravity = {};
    Body& bob = AddBall({2.5f, 0}, 7);
    DistanceJointDef spring;
    spring.length = 2;
    spring.frequencyHz = 2;
    Join(spring, bob);
    EXPECT_NEAR(MeasurePeriod([&] { return bob.GetPosition().x - 2; }), 0.5f, 0.005);
}

TEST_F(Joints2D, MotorsRunAtTheirSpeedUpToEitherLimit) {
    for (float sign : {1.f, -1.f}) {
        Body &wheel = AddBall({10 * sign, 0}), &sledge = AddBox({0, 10 * sign});
        RevoluteJointDef hinge;
        hinge.localAnchorA = wheel.GetPosition();
        hinge.enableLimit = hinge.enableMotor = true;
        hinge.lowerAngle = -1, hinge.upperAngle = 1;
        hinge.motorSpeed = sign, hinge.maxMotorTorque = 20;
        const Joint& joint = Join(hinge, wheel);
        PrismaticJointDef slider;
        slider.localAnchorA = sledge.GetPosition();
        slider.localAxisA = {3, 4};
        slider.enableLimit = slider.enableMotor = true;
        slider.lowerTranslation = -1, slider.upperTranslation = 1;
        slider.motorSpeed = sign, slider.maxMotorForce = 50;
        Join(slider, sledge);

        RunFor(0.5f);
        EXPECT_NEAR(wheel.GetAngle(), 0.5f * sign, 0.01);
        EXPECT_NEAR(sledge.GetPosition().x, 0.3f * sign, 0.01);
        RunFor(1);
        EXPECT_NEAR(wheel.GetAngle(), sign, angularSlop);
        EXPECT_NEAR(joint.GetReactionTorque(1 / kStep), -20 * sign, 0.1);
        EXPECT_NEAR(sledge.GetPosition().x, 0.6f * sign, 0.015);
        EXPECT_NEAR(sledge.GetAngle(), 0, 1e-3);
    }
}

TEST_F(Joints2D, EqualLimitsHoldAndAWeakMotorGivesWay) {
    Body &held = AddBox({}), &turned = AddBall({5, 0}), &sinking = AddBox({10, 0}, 2);
    sinking.SetFixedRotation(true);
    PrismaticJointDef slider;
    slider.localAxisA = {0, 1};
    slider.enableLimit = true;
    slider.lowerTranslation = slider.upperTranslation = 2;
    Join(slider, held);
    slider.localAnchorA = {10, 0};
    slider.enableLimit = false;
    slider.enableMotor = true;
    slider.maxMotorForce = kGravity; // half its weight
    Join(slider, sinking);
    RevoluteJointDef hinge;
    hinge.localAnchorA = {5, 0};
    hinge.enableLimit = true;
    hinge.lowerAngle = 1, hinge.upperAngle = 1.05f;
    Join(hinge, turned);
    RunFor(1);
    EXPECT_NEAR(held.GetPosition().y, 2, 0.01);
    EXPECT_NEAR(turned.GetAngle(), 1, angularSlop);
    EXPECT_NEAR(sinking.GetLinearVelocity().y, -kGravity / 2, 0.01);
}

TEST_F(Joints2D, ARopeIsSlackUntilItIsTaut) {
    Body& load = AddBall({0, -1});
    RopeJointDef rope;
    rope.maxLength = 6;
    Join(rope, load);
    RunFor(0.5f);
    EXPECT_NEAR(load.GetLinearVelocity().y, -kGravity / 2, 1e-3);
    RunFor(1);
    EXPECT_NEAR(load.GetPosition().y, -6, linearSlop);
}

TEST_F(Joints2D, APulleyIsAnAtwoodMachine) {
    Body &heavy = AddBox({-2, -20}, 3), &light = AddBox({2, -20}, 1);
    PulleyJointDef pulley;
    pulley.groundAnchorA = {-2, 0}, pulley.groundAnchorB = {2, 0};
    pulley.lengthA = pulley.lengthB = 20;
    pulley.ratio = 2;
    Join(pulley, light, &heavy);
    RunFor(1);
    const float acceleration = kGravity * (3 - 1 / 2.f) / (3 + 1 / 4.f);
    EXPECT_NEAR(heavy.GetLinearVelocity().y, -acceleration, 0.01);
    EXPECT_NEAR(light.GetLinearVelocity().y, acceleration / 2, 0.01);
}

TEST_F(Joints2D, AGearDrivesARack) {
    Body &pinion = AddBall({}), &rack = AddBox({0, 5});
    RevoluteJointDef hinge;
    hinge.enableMotor = true;
    hinge.motorSpeed = 2, hinge.maxMotorTorque = 1000;
    PrismaticJointDef slider;
    slider.localAnchorA = {0, 5};
    GearJointDef gear;
    gear.joint1 = &Join(hinge, pinion);
    EXPECT_FALSE(world.CreateJoint(gear));
    gear.joint2 = &Join(slider, rack);
    gear.ratio = 4;
    EXPECT_EQ(&world.CreateJoint(gear)->GetBodyB(), &rack);
    RunFor(1);
    EXPECT_NEAR(pinion.GetAngle(), 2, 0.02);
    EXPECT_NEAR(rack.GetPosition().x, -pinion.GetAngle() / 4, 1e-3);
}

TEST_F(Joints2D, SpringsSagByWhatTheirFrequencySays) {
    const float sag = kGravity / (2 * pi * 2 * pi); // g over omega squared, at 1 Hz
    Body &wheel = AddBall({}, 4), &dragged = AddBall({5, 0}, 9);
    WheelJointDef suspension;
    suspension.localAxisA = {0, 1};
    suspension.frequencyHz = suspension.dampingRatio = 1;
    suspension.enableMotor = true;
    suspension.motorSpeed = 3, suspension.maxMotorTorque = 10;
    Join(suspension, wheel);
    wheel.SetLinearVelocity({5, 0});
    MouseJointDef mouse;
    mouse.target = {5, 0};
    mouse.maxForce = 1000;
    mouse.frequencyHz = mouse.dampingRatio = 1;
    Join(mouse, dragged).ShiftOrigin({-2, 0});
    RunFor(4);
    EXPECT_NEAR(wheel.GetPosition().x, 0, linearSlop);
    EXPECT_NEAR(wheel.GetPosition().y, -sag, 0.005);
    EXPECT_NEAR(wheel.GetAngularVelocity(), 3, 1e-3);
    EXPECT_NEAR(dragged.GetPosition().x, 7, 0.005);
    EXPECT_NEAR(dragged.GetPosition().y, -sag, 0.005);
}

TEST_F(Joints2D, AWeldCarriesACantilever) {
    for (float frequency : {0, 20})
        for (bool isFixed : {false, true}) {
            Body& beam = AddBox({2, 0}, 3);
            beam.SetFixedRotation(isFixed);
            WeldJointDef weld;
            weld.localAnchorB = {-2, 0};
            weld.frequencyHz = frequency, weld.dampingRatio = 1;
            const Joint& joint = Join(weld, beam);
            RunFor(8);
            EXPECT_NEAR(Magnitude(joint.GetAnchorB()), 0, linearSlop);
            EXPECT_NEAR(joint.GetReactionForce(1 / kStep).y, 3 * kGravity, 0.3);
            EXPECT_NEAR(joint.GetReactionTorque(1 / kStep), isFixed ? 0 : 2 * 3 * kGravity, 1);
            EXPECT_EQ(beam.GetAngle() < -0.002f, frequency > 0 && !isFixed);
            world.DestroyBody(beam);
        }
    EXPECT_TRUE(world.GetJoints().empty());
}

TEST_F(Joints2D, FrictionBrakesEvenlyAndAMotorJointReachesItsPose) {
    world.gravity = {};
    Body &puck = AddBall({0, 9}, 2, 1), &driven = AddBox({});
    puck.SetLinearVelocity({6, 8});
    puck.SetAngularVelocity(5);
    FrictionJointDef friction;
    friction.maxForce = 10, friction.maxTorque = 2;
    Join(friction, puck);
    MotorJointDef motor;
    motor.linearOffset = {1, -2};
    motor.angularOffset = 0.5f;
    motor.maxForce = motor.maxTorque = 1000;
    Join(motor, driven);
    RunFor(1);
    EXPECT_NEAR(puck.GetLinearVelocity().y, 4, 1e-3);
    EXPECT_NEAR(puck.GetAngularVelocity(), 3, 1e-3);
    EXPECT_NEAR(Magnitude(driven.GetPosition() - motor.linearOffset), 0, 0.01);
    EXPECT_NEAR(driven.GetAngle(), 0.5f, 0.01);
}

TEST_F(Joints2D, JoinedBodiesStopCollidingAndDumpAsCode) {
    Body &a = AddBox({}), &b = AddBox({0.5f, 0});
    Step();
    ASSERT_EQ(a.GetContacts().size(), 1u);
    RopeJointDef rope;
    rope.localAnchorB = {0.5f, -2};
    rope.maxLength = 4;
    const Joint& joint = Join(rope, b, &a);
    Step();
    EXPECT_TRUE(a.GetContacts().empty());

    joint.Dump();
    EXPECT_EQ(TakePrintedText(), "  Solver2D::RopeJointDef jd;\n"
                                 "  jd.bodyA = bodies[1];\n"
                                 "  jd.bodyB = bodies[0];\n"
                                 "  jd.collideConnected = bool(0);\n"
                                 "  jd.localAnchorA.Set(0.000000000000000e+00f, 0.000000000000000e+00f);\n"
                                 "  jd.localAnchorB.Set(5.000000000000000e-01f, -2.000000000000000e+00f);\n"
                                 "  jd.maxLength = 4.000000000000000e+00f;\n"
                                 "  joints[0] = m_world->CreateJoint(&jd);\n");
    EXPECT_FALSE(world.CreateJoint({JointType(12), nullptr, &a, &b}));
}

} // namespace Solver2D
