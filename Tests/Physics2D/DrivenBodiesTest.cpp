// What lies on kinematic bodies that scripts move, hangs from them or is hit by them.
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"

TEST_F(Bodies2D, ATowerRidesAPlatformThatAScriptMovesAndABallHangsFromIt) {
    for (const int frameRate : {30, 50, 60, 140}) {
        const Thing platform =
            Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 6}}}});
        const Thing crates[] = {MakeCrate({0, 1.01f, 0}), MakeCrate({0, 2.02f, 0}), MakeCrate({0, 3.03f, 0})};
        const Thing ball = Make({2, -3, 0}, {{"Rigidbody2D", {{"m_Mass", 10}}},
                                             {"HingeJoint2D",
                                              {{"m_Anchor", {0, 2}},
                                               {"m_ConnectedRigidBody", &platform.Get<Rigidbody2D>()},
                                               {"m_ConnectedAnchor", {2, -1}}}}});
        GetTimeManager().SetCaptureFrameRate(frameRate);
        for (int frame = 0; frame < 6 * frameRate; ++frame) {
            RunFrame();
            const float time = float(frame) / float(frameRate);
            platform->SetPosition({1 - std::cos(time), 1.5f - 1.5f * std::cos(1.3f * time), 0}); // up to 2.2 m/s
            const float step = 0.05f; // how far it gets while physics waits for its next step
            for (int i = 0; i < 3; ++i) {
                const Vector3f place = crates[i]->GetPosition() - platform->GetPosition();
                ASSERT_NEAR(place.y, 1 + float(i), 0.06f + step) << frameRate << ' ' << frame;
                ASSERT_NEAR(place.x, 0, 0.1f + step) << frameRate << ' ' << frame;
            }
            ASSERT_NEAR(Magnitude(ball->TransformPoint({0, 2, 0}) - platform->TransformPoint({2, -1, 0})), 0,
                        0.06f + step);
        }
        for (const Thing& thing : {platform, crates[0], crates[1], crates[2], ball})
            DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, AFlipperThrowsABallAndAPlatformThatIsPutElsewhereDoesNot) {
    const std::vector<Part> parts{{"Rigidbody2D", {{"m_IsKinematic", true}}},
                                  {"BoxCollider2D", {{"m_Size", {6, 0.2f}}}}};
    const Thing flipper = Make({}, parts), platform = Make({20, 0, 0}, parts);
    const Thing hit = Make({2, 0.6f, 0}, {{"Rigidbody2D"}, {"CircleCollider2D"}}), left = MakeCrate({20, 0.61f, 0});
    GetTimeManager().SetCaptureFrameRate(60);
    for (int frame = 0; frame < 20; ++frame) RunFrame();
    platform->SetPosition({20, 0.2f, 0});
    float highest = 0;
    for (int frame = 0; frame < 60; ++frame) {
        if (frame < 10) flipper->SetRotation(MakeRotationAboutZ(0.08f * float(frame)));
        RunFrame();
        highest = std::max(highest, hit->GetPosition().y);
        ASSERT_LT(left->GetPosition().y, 0.9f);
    }
    EXPECT_GT(highest, 3);
}

TEST_F(Bodies2D, APlatformThatAScriptPlacesAndThenSetsInMotionGoesOn) {
    const Thing platform = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    GetTimeManager().SetCaptureFrameRate(50);
    for (int frame = 0; frame < 5; ++frame) {
        platform->SetPosition({0, 0.1f * float(frame), 0});
        RunFrame();
    }
    platform->SetPosition({});
    platform.GetBody().SetLinearVelocity({2, 0});
    for (int frame = 0; frame < 50; ++frame) RunFrame();
    EXPECT_NEAR(platform->GetPosition().x, 2, 0.05f);
}
