// What lies on kinematic bodies that scripts move, hangs from them or is hit by them.
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/Contact.h"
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

TEST_F(Bodies2D, ACrateComesAlongOnALiftThatSetsOffDownwardsAtOnce) {
    for (const int frameRate : {30, 60}) {
        const Thing lift = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 9}}}});
        const Thing crate = MakeCrate({0, 1.02f, 0});
        GetTimeManager().SetCaptureFrameRate(frameRate);
        for (int frame = -frameRate; frame < 2 * frameRate; ++frame) {
            const float way = float(std::max(frame, 0)) / float(frameRate);
            lift->SetPosition({way, -way, 0});
            RunFrame();
        }
        EXPECT_NEAR(crate->GetPosition().x, lift->GetPosition().x, 0.4f);
        for (const Thing& thing : {lift, crate}) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, ALiftThatStopsOnItsWayDownDoesNotThrowItsLoad) {
    const Thing lift = MakeCrate({}, {{"m_IsKinematic", true}}), crate = MakeCrate({0, 1.01f, 0});
    GetTimeManager().SetCaptureFrameRate(20);
    for (int frame = 0; frame < 40; ++frame) {
        lift->SetPosition({0, -0.1f * float(std::min(frame, 20)), 0}); // at 2 m/s
        RunFrame();
        ASSERT_LT(crate.GetBody().GetLinearVelocity().y, 0.1f) << frame;
    }
}

TEST_F(Bodies2D, ALiftThatStopsOnItsWayUpTakesItsLoadNoFurther) {
    const Thing lift = MakeCrate({}, {{"m_IsKinematic", true}}), crate = MakeCrate({0, 1.01f, 0});
    GetTimeManager().SetCaptureFrameRate(60);
    float highest = 0;
    for (int frame = 0; frame < 120; ++frame) {
        lift->SetPosition({0, 0.05f * float(std::min(frame, 60)), 0}); // at 3 m/s
        RunFrame();
        highest = std::max(highest, crate->GetPosition().y);
    }
    const float flight = 3 * 3 / (2 * 9.81f); // by the speed that it has at the top
    EXPECT_NEAR(highest - lift->GetPosition().y - 1, flight, 0.03f);
}

TEST_F(Bodies2D, ALiftThatSinksKeepsItsLoadAfterAPause) {
    const Thing lift = MakeCrate({}, {{"m_IsKinematic", true}}), crate = MakeCrate({0, 1.01f, 0});
    GetTimeManager().SetCaptureFrameRate(30);
    for (int frame = 0; frame < 60; ++frame) {
        const bool isPaused = frame >= 40 && frame < 45;
        GetTimeManager().SetTimeScale(isPaused ? 0 : 1);
        RunFrame();
        const float speed = 0.05f * float(std::min(frame, 40));
        lift->SetPosition({0, lift->GetPosition().y - speed * GetTimeManager().GetDeltaTime(), 0});
        EXPECT_NEAR(crate->GetPosition().y - lift->GetPosition().y, 1, 0.1f) << frame;
    }
}

TEST_F(Bodies2D, AHeroStandsOnALiftThatSwingsUpAndDown) {
    const Thing lift = MakeCrate({}, {{"m_IsKinematic", true}}), hero = MakeCrate({0, 1.01f, 0});
    GetTimeManager().SetCaptureFrameRate(60);
    for (int frame = -60; frame < 600; ++frame) {
        lift->SetPosition({0, 1 - std::cos(float(std::max(frame, 0)) / 60), 0});
        RunFrame();
        for (const Solver2D::ContactEdge& edge : hero.GetBody().GetContacts())
            ASSERT_TRUE(frame < 0 || edge.contact->IsTouching()) << frame;
    }
}

TEST_F(Bodies2D, AnInterpolatedPlatformWithAVelocityGoesOnWhileAScriptTurnsIt) {
    const Thing platform = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}}}});
    GetTimeManager().SetCaptureFrameRate(50);
    for (int frame = 0; frame < 50; ++frame) {
        platform.Get<Rigidbody2D>().SetIsKinematic(true);
        platform.GetBody().SetLinearVelocity({2, 0});
        platform->SetRotation(MakeRotationAboutZ(0.02f * float(frame)));
        RunFrame();
    }
    EXPECT_NEAR(platform->GetPosition().x, 2, 0.05f);
}

TEST_F(Bodies2D, AHeroWhomAScriptMovesTouchesNothingAheadOfHim) {
    GetTimeManager().SetCaptureFrameRate(30);
    for (const float way : {1.9f, 2.1f, 2.2f}) { // the last of its frames has one physics step, or two
        const Thing hero = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}});
        const Thing crate = Make({way + 1.05f, 0, 0}, {{"Rigidbody2D", {{"m_GravityScale", 0}}}, {"BoxCollider2D"}});
        for (int frame = 0; frame < 30; ++frame) {
            hero->SetPosition({std::min(way, float(frame) / 6), 0, 0});
            RunFrame();
        }
        EXPECT_EQ(crate->GetPosition().x, way + 1.05f);
        for (const Thing& thing : {hero, crate}) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, ACrateThatAHeroPushesTimeAndAgainGoesNoFasterThanHe) {
    const Thing hero = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}});
    const Thing crate =
        Make({1.02f, 0, 0}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_LinearDrag", 9}}}, {"BoxCollider2D"}});
    GetTimeManager().SetCaptureFrameRate(20);
    for (int frame = 0; frame < 100; ++frame) {
        if (frame / 5 % 2) hero->SetPosition(hero->GetPosition() + Vector3f{0.05f, 0, 0}); // at 1 m/s
        RunFrame();
        ASSERT_LT(crate.GetBody().GetLinearVelocity().x, 1.01f) << frame;
    }
    EXPECT_GT(crate->GetPosition().x, 3);
}

TEST_F(Bodies2D, AnInterpolatedBlockThatAScriptCatchesStaysWhereItIsPut) {
    for (const bool isCaughtFirst : {false, true}) {
        const Thing block = Make({0, 10, 0}, {{"Rigidbody2D", {{"m_Interpolate", 1}}}, {"BoxCollider2D"}});
        GetTimeManager().SetCaptureFrameRate(70);
        while (block->GetPosition().y > 5.1f) RunFrame();
        if (isCaughtFirst) block.Get<Rigidbody2D>().SetIsKinematic(true);
        block->SetPosition({0, 5, 0});
        block.Get<Rigidbody2D>().SetIsKinematic(true);
        for (int frame = 0; frame < 10; ++frame) RunFrame();
        EXPECT_NEAR(block->GetPosition().y, 5, 1e-3f);
        DestroyObjectChecked(block.gameObject);
    }
}
