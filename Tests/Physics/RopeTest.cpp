// Ropes, chains and bridges of many joints.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Tests/Physics/JointTest.h"
#include <span>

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
        EXPECT_THAT(crate.GetPosition(), IsNear(start, 0.6f));
        speeds += Magnitude(crate.GetVelocity());
        DestroySceneObjects();
    }
    EXPECT_LT(speeds / kTries, 0.6f);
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

namespace {
/// A rope that lies behind a hand, along z, with a crate at its end.
struct DrawnRope {
    static constexpr float kLink = 0.3f, kHeight = 0.5f;
    std::vector<Rigidbody*> bodies; // from the hand to the crate

    DrawnRope(int links, float load, int motion = 0) : m_Motion(motion) {
        bodies.push_back(
            &PhysicsWorld::Add<Rigidbody>(PhysicsWorld::Place({0, kHeight, 0}), {{"m_IsKinematic", true}}));
        for (int i = 0; i < links; ++i) {
            GameObject& link = PhysicsWorld::Place({0, kHeight, -kLink * (float(i) + 0.5f)});
            PhysicsWorld::Add<CapsuleCollider>(link, {{"m_Radius", 0.05f}, {"m_Height", kLink}, {"m_Direction", 2}});
            Join(PhysicsWorld::Add<Rigidbody>(link), kLink / 2);
        }
        Join(PhysicsWorld::AddBody<BoxCollider>({0, kHeight, -kLink * float(links) - 0.5f}, {{"m_Mass", load}}), 0.5f);
    }
    void Join(Rigidbody& body, float anchor) {
        Joints::Join<ConfigurableJoint>(body, {{"m_ConnectedBody", bodies.back()},
                                               {"m_Anchor", {0, 0, anchor}},
                                               {"m_XMotion", m_Motion},
                                               {"m_YMotion", m_Motion},
                                               {"m_ZMotion", m_Motion},
                                               {"m_LinearLimit.limit", 0.02f}});
        bodies.push_back(&body);
    }
    /// Returns how far the links are apart where they gape most.
    float GetGap() const {
        float gap = 0;
        for (size_t i = 2; i + 1 < bodies.size(); ++i)
            gap = std::max(gap, Magnitude(TransformOf(*bodies[i - 1]).TransformPoint({0, 0, -kLink / 2}) -
                                          TransformOf(*bodies[i]).TransformPoint({0, 0, kLink / 2})));
        return gap;
    }

private:
    int m_Motion; // of the joints: 0 is locked, 1 limited
};
} // namespace

TEST_F(Joints, ACrateOnARopeFollowsAHeroWhoWindsHisWayBetweenPosts) {
    constexpr float kPostDistance = 3, kSwerve = 1.1f, kWay = 14, kSpeed = 2.5f;
    AddGround();
    for (float z : {2.0f, 5.0f, 8.0f}) Add<CapsuleCollider>(Place({0, 1, z}), {{"m_Radius", 0.25f}, {"m_Height", 3}});
    const DrawnRope rope(11, 20);
    Rigidbody &hero = *rope.bodies.front(), &crate = *rope.bodies.back();
    for (float z = 0; z < kWay; z += kSpeed * kStep) {
        hero.SetPosition({kSwerve * std::sin((z - 0.5f) * kPi / kPostDistance), 0.5f, z});
        Step();
    }
    Run(2);
    EXPECT_LT(Magnitude(hero.GetPosition() - crate.GetPosition()), 4.3f);
}
