#include "Runtime/Math/Rotations.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Tests/Physics/PhysicsTest.h"
#include <limits>
#include <numbers>
#include <span>

using namespace Ulmar;

namespace {
constexpr float kPi = std::numbers::pi_v<float>;

struct Joints : PhysicsTest {
    Joints() { Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}}); }
    static Rigidbody& AddFloating(const Vector3f& position = {}) {
        return AddBody<SphereCollider>(position, {{"m_UseGravity", false}, {"m_AngularDrag", 0}});
    }
    template <class T> static T& Join(Rigidbody& body, const StoredFields& fields = {}) {
        return Add<T>(*body.GetGameObject(), fields);
    }
    /// Hangs a ball below another one, or below the origin, by a joint that only pulls.
    static Rigidbody& HangBall(const Rigidbody* above, float length, float mass,
                               float breakForce = std::numeric_limits<float>::infinity()) {
        const Vector3f top = above ? TransformOf(*above).GetPosition() : Vector3f();
        Rigidbody& ball = AddBody<SphereCollider>(top - Vector3f{0, length, 0}, {{"m_Mass", mass}});
        TransformOf(ball).SetLocalScale(Vector3f{1, 1, 1} * (length / 2));
        Join<ConfigurableJoint>(ball, {{"m_ConnectedBody", above},
                                       {"m_AutoConfigureConnectedAnchor", false},
                                       {"m_Anchor", {0, 0, 0}},
                                       {"m_ConnectedAnchor", {0, 0, 0}},
                                       {"m_XMotion", 1},
                                       {"m_YMotion", 1},
                                       {"m_ZMotion", 1},
                                       {"m_LinearLimit.limit", length},
                                       {"m_BreakForce", breakForce}});
        return ball;
    }
    static float DegreesAbout(int axis, const Rigidbody& body) {
        const Quaternionf q = body.GetRotation();
        return std::remainder(2 * std::atan2(Vector3f{q.x, q.y, q.z}[axis], q.w) * 180 / kPi, 360.0f);
    }
    /// Applies a steady torque until the body rests against its limit, and returns its angle in degrees.
    float PushAbout(int axis, float torque, Rigidbody& body) {
        Vector3f vector;
        vector[axis] = torque;
        for (int i = 0; i < 150; ++i) {
            body.AddTorque(vector, Rigidbody::ForceMode::Force);
            Step();
        }
        return DegreesAbout(axis, body);
    }
    /// Returns the average period of the first four oscillations about 0 in seconds, or 0 if there are fewer.
    float MeasurePeriod(auto value) {
        std::vector<float> crossings;
        for (int step = 0; step < 2000 && crossings.size() < 5; ++step) {
            const float before = value();
            Step();
            if (before < 0 && value() >= 0) crossings.push_back((float(step) + before / (before - value())) * kStep);
        }
        return crossings.size() == 5 ? (crossings[4] - crossings[0]) / 4 : 0;
    }
};
} // namespace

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

TEST_F(Joints, AHangingBridgeFallsAsleepWithItsLoad) {
    constexpr int kPlanks = 16;
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < kPlanks; ++i) {
        const float sag = 0.25f * std::sin(kPi * (float(i) + 0.5f) / kPlanks);
        Rigidbody& plank = AddBody<BoxCollider>({float(i), -sag, 0}, {{"m_Mass", 5}});
        TransformOf(plank).SetLocalScale({1, 0.2f, 3});
        for (float side : {-0.4f, 0.4f})
            Join<HingeJoint>(plank, {{"m_ConnectedBody", i > 0 ? bodies.back() : nullptr},
                                     {"m_Anchor", {-0.5f, 0, side}},
                                     {"m_Axis", {0, 0, 1}}});
        bodies.push_back(&plank);
    }
    Join<HingeJoint>(*bodies.back(), {{"m_Anchor", {0.5f, 0, 0}}, {"m_Axis", {0, 0, 1}}});
    for (float x : {6.5f, 7.5f, 8.5f}) bodies.push_back(&AddBody<BoxCollider>({x, 0.5f, 0}, {{"m_Mass", 3}}));
    Run(20);
    for (Rigidbody* body : bodies) EXPECT_TRUE(body->IsSleeping());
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

TEST_F(Joints, AChainHangsAtItsLength) {
    Rigidbody* last = nullptr;
    for (int i = 0; i < 10; ++i) {
        Rigidbody& link = AddBody<SphereCollider>({0.5f + float(i), 0, 0}, {{"m_Drag", 1}});
        Join<HingeJoint>(link, {{"m_Anchor", {-0.5, 0, 0}}, {"m_Axis", {0, 0, 1}}, {"m_ConnectedBody", last}});
        last = &link;
    }
    Run(15);
    EXPECT_THAT(last->GetPosition(), IsNear({0, -9.5f, 0}, 0.05f));
}

TEST_F(Joints, AHeavyRopeAndALongBeamStayStill) {
    Rigidbody* link = nullptr;
    Rigidbody* box = nullptr;
    for (int i = 0; i < 40; ++i) {
        Rigidbody& next = AddBody<SphereCollider>({0, -0.6f * float(i), 0}, {{"m_Mass", i < 39 ? 1 : 100}});
        Join<CharacterJoint>(next, {{"m_ConnectedBody", link}, {"m_Anchor", {0, 0.3, 0}}, {"m_Axis", {0, -1, 0}}});
        link = &next;
    }
    for (int i = 0; i < 20; ++i) {
        Rigidbody& next = AddBody<BoxCollider>({5 + float(i), 0, 0});
        Join<FixedJoint>(next, {{"m_ConnectedBody", box}});
        box = &next;
    }
    link->SetVelocity({0.1f, 0, 0}); // a slight disturbance
    for (int second = 0; second < 10; ++second) {
        Run(1);
        EXPECT_THAT(link->GetPosition(), IsNear({0, -0.6f * 39, 0}, 0.2f));
        EXPECT_THAT(box->GetPosition(), IsNear({24, 0, 0}, 0.01f));
    }
}

TEST_F(Joints, HoldWhatIsScaledLaterAsIfItHadThatSizeFromTheStart) {
    // A level that grows by a script, with a door, and an enemy whose elbow and hand aren't below each other.
    for (const float sizeAtStart : {0, 1, 2}) {
        GameObject& level = Place();
        Transform& root = *level.GetTransform();
        root.SetLocalScale({sizeAtStart, sizeAtStart, sizeAtStart});
        auto add = [&](const Vector3f& position, bool isKinematic = false) -> Rigidbody& {
            GameObject& object = Place({}, &level);
            object.GetTransform()->SetLocalPosition(position);
            Add<BoxCollider>(object, {{"m_Size", {0.5, 0.5, 0.5}}});
            return Add<Rigidbody>(object, {{"m_IsKinematic", isKinematic}});
        };
        Rigidbody &door = add({3, 0, 0}), &elbow = add({0, 5, 0}, true), &hand = add({1, 5, 0});
        Join<HingeJoint>(door, {{"m_Anchor", {-0.5, 0, 0}}, {"m_Axis", {0, 1, 0}}});
        Join<FixedJoint>(hand, {{"m_ConnectedBody", &elbow}});
        for (float size = sizeAtStart; size <= 2; size += 0.125f) {
            root.SetLocalScale({size, size, size});
            Step();
        }
        door.AddForce({0, 0, 3}, Rigidbody::ForceMode::Impulse);
        Run(1);
        EXPECT_NEAR(Magnitude(door.GetPosition() - Vector3f{5, 0, 0}), 1, 0.01f);
        EXPECT_THAT(hand.GetPosition(), IsNear({2, 10, 0}, 0.01f));
        DestroySceneObjects();
    }
}

TEST_F(Joints, ABridgeCarriesAHeavyCrateAndACart) {
    constexpr int kPlanks = 20, kTries = 10;
    float speeds = 0; // their mean counts: one cart in ten happens to hop at that moment
    for (int attempt = 0; attempt < kTries; ++attempt) {
        const bool hasWheels = attempt % 2;
        const Quaternionf slopes[] = {TurnAbout({0, 0, 1}, -12), TurnAbout({0, 0, 1}, 12)};
        Rigidbody* last = nullptr;
        Vector3f end;
        for (int i = 0; i < kPlanks; ++i) {
            const Quaternionf& slope = slopes[i >= kPlanks / 2];
            const Vector3f half = RotateVector(slope, {0.5f, 0, 0});
            Rigidbody& plank = AddBody<BoxCollider>(end + half);
            plank.GetGameObject()->FindComponent<BoxCollider>()->SetSize({0.9f, 0.2f, 2});
            TransformOf(plank).SetRotation(slope);
            Join<HingeJoint>(plank, {{"m_ConnectedBody", last}, {"m_Anchor", {-0.5, 0, 0}}, {"m_Axis", {0, 0, 1}}});
            last = &plank;
            end += half * 2;
        }
        Join<HingeJoint>(*last, {{"m_Anchor", {0.5, 0, 0}}, {"m_Axis", {0, 0, 1}}});
        const Vector3f start{end.x / 2 + 0.001f * float(attempt), -1.3f, 0};
        Rigidbody& crate = AddBody<BoxCollider>(start, {{"m_Mass", hasWheels ? 40 : 100}});
        if (hasWheels) { // at their stops
            for (float x : {-0.4f, 0.4f})
                for (float z : {-0.4f, 0.4f})
                    Add<WheelCollider>(Place(crate.GetPosition() + Vector3f{x, -0.3f, z}, crate.GetGameObject()),
                                       {{"m_Radius", 0.3}});
            crate.SetConstraints(PhysicsKit::kFreezePositionX | PhysicsKit::kFreezePositionZ);
        }
        Run(10);
        EXPECT_THAT(crate.GetPosition(), IsNear(start, 0.5f));
        speeds += Magnitude(crate.GetVelocity());
        DestroySceneObjects();
    }
    EXPECT_LT(speeds / kTries, 0.6f);
}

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

TEST_F(Joints, AShortRopeWithAHeavyLoadCalmsDown) {
    struct Rope {
        int links;
        float linkMass, load;
    };
    for (const Rope& rope : {Rope{4, 1, 10}, {2, 1, 10}, {3, 0.1f, 10}, {3, 1, 30}}) {
        std::vector<Rigidbody*> links;
        for (int i = 0; i <= rope.links; ++i) {
            Rigidbody& next = AddBody<SphereCollider>({0, -0.15f - 0.3f * float(i), 0},
                                                      {{"m_Mass", i < rope.links ? rope.linkMass : rope.load}});
            TransformOf(next).SetLocalScale({0.2f, 0.2f, 0.2f});
            Join<HingeJoint>(next, {{"m_ConnectedBody", i > 0 ? links.back() : nullptr},
                                    {"m_Anchor", {0, 0.75, 0}},
                                    {"m_Axis", {0, 0, 1}}});
            links.push_back(&next);
        }
        links.back()->SetVelocity({1, 0, 0});
        Run(20);
        for (int step = 0; step < 50; ++step) {
            Step();
            for (Rigidbody* link : links) EXPECT_LT(Magnitude(link->GetAngularVelocity()), 2);
        }
        DestroySceneObjects();
    }
}

TEST_F(Joints, ATautRopeSoonStopsQuivering) {
    constexpr int kLinks = 8;
    for (float load : {50, 500}) {
        std::vector<Rigidbody*> links;
        for (int i = 0; i <= kLinks; ++i) {
            Rigidbody& next = AddBody<SphereCollider>({0, -0.5f * float(i), 0}, {{"m_Mass", i < kLinks ? 1 : load}});
            TransformOf(next).SetLocalScale({0.2f, 0.2f, 0.2f});
            Join<HingeJoint>(next, {{"m_ConnectedBody", i > 0 ? links.back() : nullptr},
                                    {"m_Anchor", {0, 1.25, 0}},
                                    {"m_Axis", {0, 0, 1}}});
            links.push_back(&next);
        }
        links[kLinks / 2]->SetVelocity({4, 0, 0});
        Run(20);
        float fastest = 0;
        for (int step = 0; step < 50; ++step) {
            Step();
            for (const Rigidbody* link : links) fastest = std::max(fastest, Magnitude(link->GetVelocity()));
        }
        EXPECT_LT(fastest, 0.15f) << load;
        DestroySceneObjects();
    }
}

TEST_F(Joints, AFastSlideStopsAtItsLimitEvenIfItStartsFromTheMiddle) {
    for (float start : {0.0f, -0.04f}) {
        Rigidbody& slide = AddFloating();
        Join<ConfigurableJoint>(slide,
                                {{"m_XMotion", 1}, {"m_YMotion", 0}, {"m_ZMotion", 0}, {"m_LinearLimit.limit", 0.05}});
        slide.SetPosition({start, 0, 0});
        slide.SetVelocity({8, 0, 0});
        for (int step = 0; step < 5; ++step) {
            Step();
            EXPECT_NEAR(slide.GetPosition().x, 0.05f, 0.001f) << start;
        }
        DestroySceneObjects();
    }
}

TEST_F(Joints, AHookOnALimitSwingsAndWhirlsOn) {
    constexpr float kLength = 2;
    Rigidbody& hook = HangBall(nullptr, kLength, 1);
    hook.SetPosition({kLength, 0, 0});
    hook.SetVelocity({0, 0, 10});
    Set(hook, {{"m_UseGravity", false}});
    Run(3);
    EXPECT_NEAR(Magnitude(hook.GetVelocity()), 10, 0.5f);
    EXPECT_NEAR(Magnitude(hook.GetPosition()), kLength, 0.01f);

    hook.SetPosition({kLength, 0, 0});
    hook.SetVelocity({});
    Set(hook, {{"m_UseGravity", true}});
    Run(20);
    float highest = -kLength;
    for (int step = 0; step < 200; ++step) {
        Step();
        highest = std::max(highest, hook.GetPosition().y);
    }
    EXPECT_NEAR(highest, 0, 0.1f);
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
    for (int step = 0; step < 100; ++step) {
        TransformOf(cabinet).SetPosition({4 * kStep * float(step), 0, 0});
        Step();
    }
    EXPECT_NEAR(cabinet.GetPosition().x - drawer.GetPosition().x, 0.3f, 0.01f);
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

TEST_F(Joints, ADampedSpringDoesNotLagBehindWhatAScriptMoves) {
    Rigidbody& robot = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& arm = AddFloating();
    Join<ConfigurableJoint>(arm, {{"m_ConnectedBody", &robot},
                                  {"m_XDrive.mode", 1},
                                  {"m_XDrive.positionSpring", 200},
                                  {"m_XDrive.positionDamper", 20}});
    for (int step = 0; step < 200; ++step) {
        TransformOf(robot).SetPosition({4 * kStep * float(step), 0, 0});
        Step();
    }
    EXPECT_NEAR(arm.GetPosition().x, robot.GetPosition().x, 0.03f);
}

TEST_F(Joints, ARopeOfLimitedJointsHoldsItsLoad) {
    constexpr int kLinks = 8;
    for (float slack : {0.02f, 0.2f}) {
        Rigidbody* last = nullptr;
        for (int i = 0; i <= kLinks; ++i) {
            Rigidbody& next = AddBody<SphereCollider>({0, -0.4f * float(i), 0}, {{"m_Mass", i < kLinks ? 1 : 10}});
            TransformOf(next).SetLocalScale({0.2f, 0.2f, 0.2f});
            Join<ConfigurableJoint>(next, {{"m_ConnectedBody", last},
                                           {"m_Anchor", {0, 1, 0}},
                                           {"m_XMotion", 1},
                                           {"m_YMotion", 1},
                                           {"m_ZMotion", 1},
                                           {"m_LinearLimit.limit", slack}});
            last = &next;
        }
        last->SetVelocity({1, 0, 0});
        Run(5);
        EXPECT_GT(last->GetPosition().y, -0.4f * kLinks - slack * (kLinks + 1) - 0.05f) << slack;
        DestroySceneObjects();
    }
}

TEST_F(Joints, ARopeOfShortLinksThatOnlyPullHoldsAHeavyLoad) {
    Rigidbody* last = nullptr;
    for (float mass : {1, 1, 1, 1, 30}) last = &HangBall(last, 0.1f, mass);
    last->SetVelocity({1, 0, 0});
    Run(3);
    EXPECT_NEAR(Magnitude(last->GetPosition()), 0.5f, 0.02f);
}

TEST_F(Joints, ABreakableRopeThatOnlyPullsFoldsAboveTheLoadThatItsCraneSetsDown) {
    AddGround();
    Rigidbody& crane = Add<Rigidbody>(Place({0, 3, 0}), {{"m_IsKinematic", true}});
    std::vector<Rigidbody*> rope = {&crane};
    for (float mass : {1, 1, 1, 1, 10}) rope.push_back(&HangBall(rope.back(), 0.4f, mass, 1000));
    for (int step = 0; step < 200; ++step) {
        crane.GetActor()->MoveGlobalPosition({0, 3 - 0.5f * kStep * float(step), 0});
        Step();
    }
    EXPECT_NEAR(rope.back()->GetPosition().y, 0.1f, 0.02f);
    for (const Rigidbody* ball : std::span(rope).subspan(1))
        EXPECT_TRUE(ball->GetGameObject()->FindComponent<ConfigurableJoint>());
}

TEST_F(Joints, ARopeThatTwoHandsPullBeyondItsLengthHangsDownAgain) {
    constexpr int kLinks = 6;
    Rigidbody& left = Add<Rigidbody>(Place(), {{"m_IsKinematic", true}});
    Rigidbody& right = Add<Rigidbody>(Place({kLinks, 0, 0}), {{"m_IsKinematic", true}});
    std::vector<Rigidbody*> links = {&left};
    for (int i = 0; i < kLinks; ++i) {
        links.push_back(&AddBody<SphereCollider>({0.5f + float(i), 0, 0}));
        Join<HingeJoint>(*links.back(),
                         {{"m_ConnectedBody", links[i]}, {"m_Anchor", {-0.5, 0, 0}}, {"m_Axis", {0, 0, 1}}});
    }
    Join<HingeJoint>(*links.back(), {{"m_ConnectedBody", &right}, {"m_Anchor", {0.5, 0, 0}}, {"m_Axis", {0, 0, 1}}});
    const auto moveRight = [&](float speed) {
        for (int step = 0; step < 50; ++step) {
            TransformOf(right).SetPosition(TransformOf(right).GetPosition() + Vector3f{speed * kStep, 0, 0});
            Step();
        }
    };
    moveRight(0.6f);
    Run(1);
    for (int i = 1; i <= kLinks; ++i) EXPECT_LT(Magnitude(links[i]->GetVelocity()), 0.1f);
    moveRight(-2.6f);
    Run(1);
    EXPECT_LT(links[kLinks / 2]->GetPosition().y, -1);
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

TEST_F(Joints, ACharacterJointStopsAtItsLimits) {
    // The limits are those of the world relative to the limb, hence the opposite signs.
    struct Case {
        int axis;
        float torque, degrees;
    };
    for (Case each : {Case{0, 1, 20}, {0, -1, -70}, {1, 1, 40}, {1, -1, -40}, {2, 1, 0}}) {
        Rigidbody& limb = AddFloating();
        Join<CharacterJoint>(limb);
        EXPECT_NEAR(PushAbout(each.axis, each.torque, limb), each.degrees, 0.5f) << each.axis;
        DestroySceneObjects();
    }
    Rigidbody& limb = AddFloating();
    Join<CharacterJoint>(limb, {{"m_Swing2Limit", {25, 0, 10, 1}}}); // a cone, and soft: 1 Nm bends it by 0.1 rad
    EXPECT_NEAR(PushAbout(2, 1, limb), 25 + 5.73f, 0.3f);
}

TEST_F(Joints, AConeGivesALimbNoEnergy) {
    for (float swingAxisZ : {0.0f, 0.5f, 1.0f, 3.0f}) {
        Rigidbody& limb = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
        Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}},
                                    {"m_SwingAxis", {0, 1, swingAxisZ}},
                                    {"m_Swing1Limit.limit", 70},
                                    {"m_Swing2Limit.limit", 20}});
        auto getEnergy = [&] {
            const Vector3f v = limb.GetVelocity(), w = limb.GetAngularVelocity();
            return kGravity * limb.GetPosition().y + (Dot(v, v) + Dot(w, w) / 6) / 2;
        };
        Run(3);
        const float energy = getEnergy();
        Run(20);
        EXPECT_LT(getEnergy(), energy + 0.01f) << swingAxisZ;
        DestroySceneObjects();
    }
}

TEST_F(Joints, ALimbWithSoftLimitsDoesNotRiseAboveItsStart) {
    Rigidbody& limb = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
    Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}},
                                {"m_SwingAxis", {0, 1, 1}},
                                {"m_Swing1Limit", {40, 0, 300, 0}},
                                {"m_Swing2Limit", {0, 0, 300, 0}}});
    float highest = 0;
    for (int step = 0; step < 1000; ++step) {
        Step();
        highest = std::max(highest, limb.GetPosition().y);
    }
    EXPECT_LT(highest, 0.001f);
}

TEST_F(Joints, AnArmThatHitsItsLimitsGainsNoEnergy) {
    for (auto [limit, bounce] : {std::pair(60.0f, 0.5f), {65, 0.5f}, {70, 0.5f}, {75, 0.5f}, {15, 1}}) {
        std::vector<Rigidbody*> arm;
        for (int i = 0; i < 4; ++i) {
            Rigidbody& part = AddBody<BoxCollider>({0.5f + float(i), 0, 0}, {{"m_AngularDrag", 0}});
            Join<HingeJoint>(part, {{"m_ConnectedBody", i > 0 ? arm.back() : nullptr},
                                    {"m_Anchor", {-0.5f, 0, 0}},
                                    {"m_Axis", {i % 2, 0, 1}},
                                    {"m_UseLimits", true},
                                    {"m_Limits", {-limit, bounce < 1 ? limit : 10 * float(i + 1), bounce, bounce}}});
            arm.push_back(&part);
        }
        float most = 0;
        for (int step = 0; step < 500; ++step) {
            Step();
            float energy = 0;
            for (const Rigidbody* part : arm) {
                const Vector3f v = part->GetVelocity(), w = part->GetAngularVelocity();
                energy += kGravity * part->GetPosition().y + (Dot(v, v) + Dot(w, w) / 6) / 2;
            }
            most = std::max(most, energy);
        }
        EXPECT_LT(most, 0.1f) << limit; // it starts from rest, at 0
        DestroySceneObjects();
    }
}

TEST_F(Joints, AWreckingBallBouncesOffItsStopAsFastAsTheJointSays) {
    Rigidbody& ball = AddFloating({0, -5, 0});
    Join<HingeJoint>(ball, {{"m_Anchor", {0, 5, 0}}, {"m_UseLimits", true}, {"m_Limits", {-30, 30, 0.5f, 0.5f}}});
    ball.SetAngularVelocity({2, 0, 0});
    ball.SetVelocity({0, 0, -10});
    Run(0.5f);
    EXPECT_NEAR(ball.GetAngularVelocity().x, -1, 0.02f);
}

TEST_F(Joints, AFlapBouncesFromWhereverItFalls) {
    for (float limit = 20; limit < 40; ++limit) {
        Rigidbody& flap = AddBody<BoxCollider>({});
        Join<HingeJoint>(flap, {{"m_Anchor", {-0.5f, 0, 0}},
                                {"m_Axis", {0, 0, 1}},
                                {"m_UseLimits", true},
                                {"m_Limits", {-limit, 90, 0.5f, 0.5f}}});
        float fastest = 0;
        for (int step = 0; step < 50; ++step) {
            Step();
            fastest = std::max(fastest, flap.GetAngularVelocity().z);
        }
        EXPECT_GT(fastest, 0.8f) << limit;
        DestroySceneObjects();
    }
}

TEST_F(Joints, AFlapBeyondItsLimitBouncesNoFasterThanItCame) {
    Rigidbody& flap = AddFloating();
    Join<HingeJoint>(flap, {{"m_UseLimits", true}, {"m_Limits", {-30, 30, 0.5f, 0.5f}}});
    flap.SetRotation(TurnAbout({1, 0, 0}, 60));
    flap.SetAngularVelocity({1, 0, 0});
    Step();
    EXPECT_NEAR(flap.GetAngularVelocity().x, -0.5f, 0.01f);
    EXPECT_NEAR(DegreesAbout(0, flap), 60 - 0.3f * 30, 0.5f); // a part of the error goes with each step
}

/// Returns the ragdoll's bodies: the pelvis first, then the chest.
static std::vector<Rigidbody*> AddRagdoll(const Vector3f& feet) {
    // Left limbs mirror the right ones. Parents come before their children.
    struct Part {
        Vector3f position;
        float radius, height;
        int direction; // CapsuleCollider::Direction
        float mass;
        int parent = -1; // index in the ragdoll
        Vector3f anchor = {}, axis = {};
        float lowTwist = 0, highTwist = 0, swing = 0; // degrees
    };
    const Part pelvis{.position = {0, 1, 0}, .radius = 0.13f, .height = 0.3f, .direction = 0, .mass = 15};
    const Part chest{{0, 1.35f, 0}, 0.15f, 0.4f, 1, 20, 0, {0, -0.2f, 0}, {1, 0, 0}, -20, 20, 10};
    const Part head{{0, 1.7f, 0}, 0.1f, 0.25f, 1, 5, 1, {0, -0.13f, 0}, {1, 0, 0}, -40, 25, 25};
    std::vector<Part> ragdoll{pelvis, chest, head};
    for (float side : {-1.0f, 1.0f}) {
        const int first = int(ragdoll.size());
        ragdoll.push_back({{side * 0.1f, 0.7f, 0}, 0.07f, 0.42f, 1, 8, 0, {0, 0.21f, 0}, {1, 0, 0}, -20, 70, 30});
        ragdoll.push_back({{side * 0.1f, 0.27f, 0}, 0.06f, 0.42f, 1, 5, first, {0, 0.21f, 0}, {1, 0, 0}, -80, 0, 0});
        const Vector3f bend{0, -side, 0}; // takes an arm that is stretched out sideways forwards
        ragdoll.push_back({{side * 0.35f, 1.45f, 0}, 0.05f, 0.3f, 0, 3, 1, {side * -0.15f, 0, 0}, bend, -90, 30, 90});
        ragdoll.push_back(
            {{side * 0.63f, 1.45f, 0}, 0.04f, 0.28f, 0, 2, first + 2, {side * -0.14f, 0, 0}, bend, -130, 0, 0});
    }
    std::vector<Rigidbody*> bodies;
    for (const Part& part : ragdoll) {
        GameObject& object = PhysicsWorld::Place(feet + part.position);
        PhysicsWorld::Add<CapsuleCollider>(
            object, {{"m_Radius", part.radius}, {"m_Height", part.height}, {"m_Direction", part.direction}});
        bodies.push_back(&PhysicsWorld::Add<Rigidbody>(object, {{"m_Mass", part.mass}}));
        if (part.parent < 0) continue;
        PhysicsWorld::Add<CharacterJoint>(object, {{"m_ConnectedBody", bodies[size_t(part.parent)]},
                                                   {"m_Anchor", {part.anchor.x, part.anchor.y, part.anchor.z}},
                                                   {"m_Axis", {part.axis.x, part.axis.y, part.axis.z}},
                                                   {"m_SwingAxis", {0, 0, 1}},
                                                   {"m_LowTwistLimit.limit", part.lowTwist},
                                                   {"m_HighTwistLimit.limit", part.highTwist},
                                                   {"m_Swing1Limit.limit", part.swing}});
    }
    return bodies;
}

TEST_F(Joints, ALimbThatItsLimitsHoldUpComesToRest) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& limb = AddBody<BoxCollider>({});
    Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}}, {"m_Axis", {0, 0, 1}}, {"m_SwingAxis", {0, 1, 0}}});
    limb.SetVelocity({0, 0, 1});
    limb.SetAngularVelocity({0, -1, 0});
    Run(8);
    EXPECT_TRUE(limb.IsSleeping());
}

TEST_F(Joints, ADoorThatCannotSwingAsideTurnsFreelyInSpiteOfItsWeight) {
    for (bool hangsOnItsTwist : {true, false}) {
        Rigidbody& door = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
        const float twist = hangsOnItsTwist ? 90 : 0;
        Join<CharacterJoint>(door, {{"m_Anchor", {-0.5, 0, 0}},
                                    {"m_Axis", {0, twist, 90 - twist}},
                                    {"m_SwingAxis", {0, 90 - twist, twist}},
                                    {"m_LowTwistLimit.limit", -twist},
                                    {"m_HighTwistLimit.limit", twist},
                                    {"m_Swing1Limit.limit", 90 - twist}});
        door.SetVelocity({0, 0, -0.5f});
        door.SetAngularVelocity({0, 1, 0});
        Run(1);
        EXPECT_THAT(door.GetAngularVelocity(), IsNear({0, 1, 0}, 0.01f));
        DestroySceneObjects();
    }
}

TEST_F(Joints, ACharacterJointBouncesAtItsLimitAsItSays) {
    Rigidbody& limb = AddFloating();
    Join<CharacterJoint>(limb, {{"m_LowTwistLimit.bounciness", 0.5}, {"m_HighTwistLimit.bounciness", 0.5}});
    limb.SetAngularVelocity({2, 0, 0});
    Run(0.5f);
    EXPECT_THAT(limb.GetAngularVelocity(), IsNear({-1, 0, 0}, 0.01f));
}

TEST_F(Joints, TheDeadComeToRest) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    AddGround();
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 36; ++i) {
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({5 * float(i % 6), 0, 5 * float(i / 6)});
        ragdoll[1]->SetVelocity(RotateVector(TurnAbout({0, 1, 0}, 10 * float(i)), {0, 0, 1 + float(i % 5)}));
        for (size_t part = 1; part < ragdoll.size(); ++part)
            Set(*ragdoll[part]->GetGameObject()->FindComponent<CharacterJoint>(), {{"m_Swing2Limit.limit", 20}});
        bodies.insert(bodies.end(), ragdoll.begin(), ragdoll.end());
    }
    Run(8);
    EXPECT_LE(std::ranges::count_if(bodies, [](Rigidbody* body) { return !body->IsSleeping(); }), 44); // of 396
}

TEST_F(Joints, BouncySwingLimitsAddNoEnergy) {
    const auto getEnergy = [](const Rigidbody& cube) { // 1 kg, 1 m wide
        const Vector3f velocity = cube.GetVelocity(), spin = cube.GetAngularVelocity();
        return (Dot(velocity, velocity) + Dot(spin, spin) / 6) / 2;
    };
    float most = 0;
    for (int i = 0; i < 100; ++i) {
        Rigidbody& first = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
        Rigidbody& second = AddBody<BoxCollider>({1, 0, 0}, {{"m_UseGravity", false}});
        Join<CharacterJoint>(second, {{"m_ConnectedBody", &first},
                                      {"m_Anchor", {-0.5, 0, 0}},
                                      {"m_LowTwistLimit.limit", -170},
                                      {"m_HighTwistLimit.limit", 170},
                                      {"m_Swing1Limit.limit", i % 2 ? 40 : 2},
                                      {"m_Swing1Limit.bounciness", 1},
                                      {"m_Swing2Limit.limit", i % 2 ? 5 : 2},
                                      {"m_Swing2Limit.bounciness", 1}});
        first.SetAngularVelocity(RotateVector(TurnAbout({0, 0, 1}, 37 * float(i)), {0, 5, 0}));
        second.SetAngularVelocity(RotateVector(TurnAbout({1, 0, 0}, 23 * float(i)), {3, 0, 4}));
        Step();
        const float start = getEnergy(first) + getEnergy(second);
        for (int step = 0; step < 200; ++step) {
            Step();
            most = std::max(most, (getEnergy(first) + getEnergy(second)) / start);
        }
        DestroySceneObjects();
    }
    EXPECT_LT(most, 1.01f);
}

TEST_F(Joints, ElbowsAndKneesWithLittlePlayDoNotBendSideways) {
    constexpr float kPlay = 5; // degrees
    AddGround();
    std::vector<std::pair<Rigidbody*, Rigidbody*>> limbs;
    std::vector<Vector3f> axes;
    for (int i = 0; i < 12; ++i) {
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({5 * float(i), 0, 0});
        ragdoll[1]->SetVelocity(RotateVector(TurnAbout({0, 1, 0}, 30 * float(i)), {0, 0, 3}));
        for (size_t part : {4, 6, 8, 10}) {
            Set(*ragdoll[part]->GetGameObject()->FindComponent<CharacterJoint>(),
                {{"m_Swing1Limit.limit", kPlay}, {"m_Swing2Limit.limit", kPlay}});
            limbs.push_back({ragdoll[part - 1], ragdoll[part]});
            axes.push_back(part % 4 ? Vector3f{0, 1, 0} : Vector3f{1, 0, 0});
        }
    }
    float widest = 0;
    for (int step = 0; step < 150; ++step) {
        Step();
        for (size_t i = 0; i < limbs.size(); ++i) {
            const Vector3f upper = RotateVector(limbs[i].first->GetRotation(), axes[i]);
            const Vector3f lower = RotateVector(limbs[i].second->GetRotation(), axes[i]);
            widest = std::max(widest, std::acos(std::min(Dot(upper, lower), 1.0f)) * 180 / kPi);
        }
    }
    EXPECT_LT(widest, 40);
}

TEST_F(Joints, APileOfRagdollsKeepsTogether) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    AddGround();
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 12; ++i) {
        const Vector3f feet{0.3f * float(i % 3) + 0.07f * float(i % 5), 0.5f + 2 * float(i), 0.2f * float(i % 2)};
        for (Rigidbody* body : AddRagdoll(feet)) bodies.push_back(body);
    }
    float fastest = 0;
    for (int i = 0; i < 200; ++i) {
        Step();
        for (const Rigidbody* body : bodies) fastest = std::max(fastest, Magnitude(body->GetVelocity()));
    }
    EXPECT_LT(fastest, 35); // the last ragdoll hits the pile at 21 m/s
}

TEST_F(Joints, ARagdollDoesNotBounceOffTheGround) {
    for (float height : {1.0f, 2.0f, 4.0f, 6.0f, 40.0f}) {
        AddGround();
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({0, height, 0});
        for (Rigidbody* body : ragdoll) body->SetVelocity({0, 0, height / 20});
        const Rigidbody* chest = ragdoll[1];
        float fastestRise = 0;
        for (int i = 0; i < 250; ++i) {
            Step();
            fastestRise = std::max(fastestRise, chest->GetVelocity().y);
        }
        EXPECT_LT(fastestRise, 1) << height;
        DestroySceneObjects();
    }
}

TEST_F(Joints, ARagdollDoesNotBurstWhenAHandPressesItsHeadIntoAWall) {
    AddGround();
    Add<BoxCollider>(Place({0, 2, 2}), {{"m_Size", {6, 4, 2}}});
    const std::vector<Rigidbody*> ragdoll = AddRagdoll({});
    Rigidbody& hand = Add<Rigidbody>(Place(ragdoll[2]->GetPosition()), {{"m_IsKinematic", true}});
    Join<ConfigurableJoint>(*ragdoll[2],
                            {{"m_ConnectedBody", &hand}, {"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}});
    float fastest = 0;
    for (int step = 0; step < 200; ++step) {
        hand.GetActor()->MoveGlobalPosition({0, 1.7f, std::min(0.01f * float(step), 1.2f)});
        Step();
        for (const Rigidbody* body : ragdoll) fastest = std::max(fastest, Magnitude(body->GetVelocity()));
    }
    EXPECT_LT(fastest, 50);
}

TEST_F(Joints, ALiftThatCrushesRagdollsDoesNotFlingTheirLimbs) {
    AddGround();
    std::vector<std::vector<Rigidbody*>> ragdolls;
    for (int i = 0; i < 6; ++i) {
        ragdolls.push_back(AddRagdoll({5 * float(i), 0, 0}));
        ragdolls.back()[1]->SetVelocity({0, 0, 1 + 0.2f * float(i)});
    }
    Run(4);
    Rigidbody& lift = Add<Rigidbody>(Place({10, 3, 2.5f}), {{"m_IsKinematic", true}});
    Add<BoxCollider>(*lift.GetGameObject(), {{"m_Size", {40, 0.2f, 4}}}); // above all but the feet
    float widest = 0;
    for (int step = 0; step < 400; ++step) {
        lift.GetActor()->MoveGlobalPosition({10, std::max(3 - 0.06f * float(step), 0.1f), 2.5f});
        Step();
        for (const std::vector<Rigidbody*>& ragdoll : ragdolls)
            for (const Rigidbody* part : ragdoll)
                widest = std::max(widest, Magnitude(part->GetPosition() - ragdoll[1]->GetPosition()));
    }
    EXPECT_LT(widest, 2.5f);
}

TEST_F(Joints, ACarThatRunsRagdollsOverDoesNotFlingTheirLimbs) {
    constexpr float kSpeed = 20;
    float fastest = 0;
    for (int i = 0; i < 40; ++i) {
        AddGround();
        Rigidbody& car = AddBody<BoxCollider>({-4 - 0.13f * float(i), 0.8f, 0.04f * float(i % 7) - 0.1f},
                                              {{"m_Mass", 1200}, {"m_UseGravity", false}});
        TransformOf(car).SetLocalScale({4, 1.2f, 1.8f});
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({});
        ragdoll[1]->SetVelocity({0, 0, 0.5f + 0.1f * float(i % 8)});
        if (i % 2) Run(1.5f); // this one lies there
        for (int step = 0; step < 50; ++step) {
            car.SetVelocity({kSpeed, 0, 0});
            Step();
            for (const Rigidbody* part : ragdoll) fastest = std::max(fastest, Magnitude(part->GetVelocity()));
        }
        DestroySceneObjects();
    }
    EXPECT_LT(fastest, 3 * kSpeed);
}

TEST_F(Joints, ABodyThatCannotTwistSwingsThroughHalfATurn) {
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 100}});
    for (float aside : {0.1f, 0.3f, 1.0f}) {
        Rigidbody& body = AddFloating();
        Join<ConfigurableJoint>(body, {{"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}, {"m_AngularXMotion", 0}});
        body.SetAngularVelocity({0, 3, 0});
        Run(0.5f);
        body.SetAngularVelocity({aside, 3, 0});
        float fastest = 0;
        for (int i = 0; i < 500; ++i) {
            Step();
            fastest = std::max(fastest, Magnitude(body.GetAngularVelocity()));
        }
        EXPECT_LT(fastest, 4) << aside;
        DestroySceneObjects();
    }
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

TEST_F(Joints, TheMirroredHalfOfALevelMovesLikeTheImageOfTheOther) {
    Add<BoxCollider>(Place({0, -1, 0}), {{"m_Size", {99, 1, 99}}});
    const std::pair<Quaternionf, Vector3f> halves[]{
        {{}, {1, 1, 1}}, {{}, {-1, 1, 1}}, {{1, 0, 0, 0}, {-1, -1, -1}}}; // modelling programs write the last form
    std::vector<Transform*> things[std::size(halves)];
    std::vector<Rigidbody*> spinners;
    for (size_t side = 0; side < std::size(halves); ++side) {
        GameObject& half = Place();
        const float z = 20 * float(side);
        half.GetTransform()->SetLocalPoseAndScale({0, 0, z}, halves[side].first, halves[side].second);
        const auto add = [&](const Vector3f& position, const Quaternionf& rotation) -> Rigidbody& {
            GameObject& thing = Place({}, &half);
            thing.GetTransform()->SetLocalPoseAndScale(position, rotation, {1, 1, 1});
            Add<BoxCollider>(thing, {{"m_Size", {1, 0.5f, 2}}});
            things[side].push_back(thing.GetTransform());
            return Add<Rigidbody>(thing);
        };
        add({5, 1, 0}, TurnAbout({0, 0, 1}, 35) * TurnAbout({0, 1, 0}, 20)); // a crate that tips over
        Rigidbody& body = add({9, 5, 0}, TurnAbout({0, 1, 0}, 20));
        Set(body, {{"m_IsKinematic", true}});
        spinners.push_back(&body);
        Join<HingeJoint>(add({10, 5, 0}, TurnAbout({0, 1, 0}, 20)), // a flap that falls as far as its limit
                         {{"m_ConnectedBody", &body},
                          {"m_Anchor", {-0.5f, 0, 0}},
                          {"m_Axis", {0, 0, 1}},
                          {"m_UseLimits", true},
                          {"m_Limits.min", -40},
                          {"m_Limits.max", 10}});
        Add<ConstantForce>(*add({15, 5, 0}, TurnAbout({0, 1, 0}, 20)).GetGameObject(), // a rocket
                           {{"m_RelativeForce", {2, 11, 1}}, {"m_RelativeTorque", {0.1f, 0.2f, 0}}});
        Join<ConfigurableJoint>(add({20, 5, 0}, TurnAbout({0, 1, 0}, 20)), // a lift
                                {{"m_TargetPosition", {1, 2, 0}},
                                 {"m_XDrive", {1, 100, 10, 1e6f}},
                                 {"m_YDrive", {1, 100, 10, 1e6f}},
                                 {"m_AngularXMotion", 0},
                                 {"m_AngularYMotion", 0},
                                 {"m_AngularZMotion", 0}});
        Rigidbody& cart = add({25, 0.5f, 0}, TurnAbout({0, 0, 1}, 10) * TurnAbout({0, 1, 0}, 45));
        for (const float x : {-1.0f, 1.0f})
            for (const float z : {-1.0f, 1.0f}) {
                GameObject& wheel = Place({}, cart.GetGameObject());
                wheel.GetTransform()->SetLocalPosition({x, -0.3f, z});
                Add<WheelCollider>(
                    wheel, {{"m_Radius", 0.3f}, {"m_SuspensionDistance", 0.3f}, {"m_SuspensionSpring", {50, 5, 0}}});
            }
    }
    for (int step = 0; step < 150; ++step) {
        for (Rigidbody* spinner : spinners)
            spinner->MoveRotation(TransformOf(*spinner).GetRotation() * TurnAbout({0, 1, 0}, 0.5f));
        Step();
    }
    for (size_t i = 0; i < things[0].size(); ++i)
        for (const Vector3f& corner : {Vector3f{0.5f, 0.25f, 1}, {-0.5f, 0.25f, 1}}) {
            const Vector3f point = things[0][i]->TransformPoint(corner);
            for (const size_t side : {1, 2})
                EXPECT_THAT(things[side][i]->TransformPoint(corner),
                            IsNear({-point.x, point.y, point.z + 20 * float(side)}, 0.02f))
                    << i << " of half " << side;
        }
}
