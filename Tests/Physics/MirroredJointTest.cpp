// Joints of what is scaled or mirrored.
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Tests/Physics/JointTest.h"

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

TEST_F(Joints, AnElbowBendsTheRightWayOnAHeroWhoTurnsRound) {
    for (const bool wasTurned : {true, false}) {
        GameObject &hero = Place(), &arm = Place({}, &hero), &forearm = Place({1, 0, 0}, &hero);
        const auto turnRound = [&] { hero.GetTransform()->SetLocalScale({-1, 1, 1}); };
        if (wasTurned) turnRound();
        Add<Rigidbody>(arm, {{"m_IsKinematic", true}});
        Rigidbody& body = Add<Rigidbody>(forearm, {{"m_UseGravity", false}});
        Join<HingeJoint>(body, {{"m_ConnectedBody", arm.FindComponent<Rigidbody>()},
                                {"m_Axis", {0, 1, 0}},
                                {"m_UseLimits", true},
                                {"m_Limits.min", -5},
                                {"m_Limits.max", 60}});
        if (!wasTurned) turnRound();
        EXPECT_NEAR(PushAbout(1, 1, body), -5, 1); // as his own arm turns, not as it is seen
        EXPECT_NEAR(PushAbout(1, -1, body), 60, 1);
        DestroySceneObjects();
    }
}

TEST_F(Joints, AnArmThrustsForwardsOnAHeroWhoTurnsRound) {
    GameObject &hero = Place(), &shoulder = Place({}, &hero);
    Add<Rigidbody>(shoulder, {{"m_IsKinematic", true}});
    Rigidbody& fist = Add<Rigidbody>(Place({}, &hero), {{"m_UseGravity", false}});
    Join<ConfigurableJoint>(fist, {{"m_ConnectedBody", shoulder.FindComponent<Rigidbody>()},
                                   {"m_TargetPosition", {-0.5f, 0, 0}},
                                   {"m_XDrive", {1, 100, 20, kInfinite}}});
    Run(2);
    EXPECT_NEAR(fist.GetPosition().x, 0.5f, 0.01f);
    hero.GetTransform()->SetLocalScale({-1, 1, 1});
    Run(2);
    EXPECT_NEAR(fist.GetPosition().x, -0.5f, 0.01f);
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
