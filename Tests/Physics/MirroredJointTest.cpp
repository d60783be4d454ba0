// Bodies, colliders and joints of what is mirrored.
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Tests/Physics/JointTest.h"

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
        Join<HingeJoint>(add({10, 5, 0}, TurnAbout({0, 1, 0}, 20)), // a flap that swings
                         {{"m_ConnectedBody", &body}, {"m_Anchor", {-0.5f, 0, 0}}, {"m_Axis", {0, 0, 1}}});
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
