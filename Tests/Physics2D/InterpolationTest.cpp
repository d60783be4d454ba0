#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"
#include "Tests/Support/PassADay.h"

TEST_F(Bodies2D, FramesBetweenStepsAreInterpolatedOrExtrapolated) {
    const Thing behind = Make({}, {{"Rigidbody2D", {{"m_Interpolate", 1}, {"m_GravityScale", 0}}}});
    const Thing ahead = Make({}, {{"Rigidbody2D", {{"m_Interpolate", 2}, {"m_GravityScale", 0}}}});
    const Thing waking = Make({8, 0, 0}, {{"Rigidbody2D", {{"m_Interpolate", 1}, {"m_SleepingMode", 2}}}});
    behind.GetBody().SetLinearVelocity({1, 0});
    ahead.GetBody().SetLinearVelocity({1, 0});
    TimeManager& time = GetTimeManager();
    PassADay();
    time.SetCaptureFrameRate(70);
    for (int frame = 0; frame < 20; ++frame) {
        if (frame == 10) waking.GetBody().SetAwake(true);
        RunFrame();
        ASSERT_NEAR(waking->GetPosition().x, 8, 1e-5);
        if (frame < 4) continue;
        const float simulated = ahead.GetBody().GetPosition().x, elapsed = float(time.GetTime() - time.GetFixedTime());
        ASSERT_NEAR(ahead->GetPosition().x, simulated + elapsed, 1e-5);
        ASSERT_NEAR(behind->GetPosition().x, simulated + elapsed - 0.02f, 1e-5);
    }
    behind->SetPosition({50, 0, 0});
    gPlayerLoopCallbacks.interpolateBodies2D();
    EXPECT_EQ(behind->GetPosition().x, 50);
    EXPECT_EQ(behind.GetBody().GetPosition().x, 50);
}

TEST_F(Bodies2D, ANewShotFliesEvenlyFromItsFirstStepOn) {
    GetTimeManager().SetCaptureFrameRate(100);
    RunFrame();
    const Thing shot = Make({}, {{"Rigidbody2D", {{"m_Interpolate", 1}, {"m_GravityScale", 0}}}});
    shot.GetBody().SetLinearVelocity({10, 0});
    for (int frame = 0; frame < 8; ++frame) {
        const float before = shot->GetPosition().x;
        RunFrame();
        EXPECT_LT(shot->GetPosition().x - before, 0.101f) << frame;
    }
    EXPECT_GT(shot->GetPosition().x, 0.5f);
}

TEST_F(Bodies2D, InterpolatedOnesFallOnWhileAScriptSteersOrCarriesThem) {
    for (int interpolation : {0, 1, 2}) {
        const Part body{"Rigidbody2D", {{"m_Interpolate", interpolation}}};
        const Thing free = Make({}, {{"Rigidbody2D"}}), steered = Make({}, {body});
        const Part kinematic{"Rigidbody2D", {{"m_Interpolate", interpolation}, {"m_IsKinematic", true}}};
        const Thing sword = Make({1, 0, 0}, {kinematic}, &steered);
        const Thing raft = Make({}, {}), carried = Make({}, {body}, &raft);
        GetTimeManager().SetCaptureFrameRate(120);
        for (int frame = 0; frame < 60; ++frame) {
            RunFrame();
            raft->SetPosition(raft->GetPosition() + Vector3f{0.1f, 0.2f, 0});
            steered->SetPosition(steered->GetPosition() + Vector3f{0.1f, 0, 0.3f});
        }
        const float fallen = free.GetBody().GetPosition().y;
        EXPECT_NEAR(carried.GetBody().GetPosition().y, fallen + 12, 1e-3) << interpolation;
        EXPECT_NEAR(steered.GetBody().GetPosition().y, fallen, 1e-3) << interpolation;
        EXPECT_NEAR(steered.GetBody().GetPosition().x, 6, 1e-3) << interpolation;
        EXPECT_NEAR(steered->GetPosition().z, 18, 1e-3) << interpolation;
        EXPECT_NEAR(sword->GetLocalPosition().y, 0, 1e-3) << interpolation;
    }
}

TEST_F(Bodies2D, InterpolatedOnesFlyAndSpinOnWhileAScriptPushesThem) {
    for (const auto& [frameRate, isInStep] : {std::pair(140, false), {30, false}, {140, true}}) {
        std::vector<Thing> twins;
        for (int interpolation : {0, 1, 2}) {
            twins.push_back(Make({}, {{"Rigidbody2D", {{"m_Interpolate", interpolation}, {"m_GravityScale", 0}}}}));
            twins.back().GetBody().SetLinearVelocity({2, 0});
            twins.back().GetBody().SetAngularVelocity(1);
        }
        const auto push = [&] {
            const float seconds = GetTimeManager().GetDeltaTime();
            for (const Thing& twin : twins) {
                twin->SetPosition(twin->GetPosition() + Vector3f{0.5f * seconds, 0, 0});
                twin->SetRotation(MakeRotationAboutZ(0.2 * seconds) * twin->GetRotation());
            }
        };
        GetTimeManager().SetCaptureFrameRate(frameRate);
        for (int frame = 0; frame < 2 * frameRate; ++frame) {
            RunFrame([&] {
                if (isInStep) push();
            });
            if (!isInStep) push();
        }
        for (const Thing& twin : twins) {
            EXPECT_NEAR(twin->GetPosition().x, 5, 0.1f) << frameRate << isInStep;
            EXPECT_NEAR(GetAngleAboutZ(twin->GetRotation()), 2.3f, 0.1f) << frameRate << isInStep;
        }
    }
}

TEST_F(Bodies2D, InterpolatedOnesGlideOnWhileAClipChangesTheirFields) {
    const Thing hero = MakeCrate({}, {{"m_Interpolate", 1}});
    hero.GetBody().SetLinearVelocity({6, 0});
    GetTimeManager().SetCaptureFrameRate(60);
    for (int frame = 0; frame < 60; ++frame) {
        const float before = hero->GetPosition().x;
        SetFields(&hero.Get<Rigidbody2D>(), {{"m_GravityScale", frame % 2}});
        hero.Get<Rigidbody2D>().AwakeAfterLoad(kAwakeAnimated);
        RunFrame();
        if (frame < 5) continue; // its first steps
        EXPECT_NEAR(hero->GetPosition().x - before, 0.1f, 1e-3f) << frame;
    }
}

TEST_F(Bodies2D, AThrownAxeSpinsEvenlyAboutItsHeadInTheWind) {
    GetTimeManager().SetCaptureFrameRate(140);
    for (int interpolation : {1, 2}) {
        const Thing axe =
            Make({0, 9.f * float(interpolation), 0},
                 {{"Rigidbody2D", {{"m_Interpolate", interpolation}, {"m_GravityScale", 0}, {"m_AngularDrag", 0}}},
                  {"BoxCollider2D", {{"m_Center", {1, 0}}}}});
        axe.GetBody().SetAngularVelocity(6);
        for (int frame = 0; frame < 140; ++frame) {
            const Vector3f before = axe->GetPosition();
            RunFrame();
            axe->SetPosition(axe->GetPosition() + Vector3f{1.f / 140, 0, 0});
            if (frame < 9) continue;
            ASSERT_NEAR(Magnitude(axe->GetPosition() - before) * 140, 6, 1.2f) << interpolation;
        }
    }
}

TEST_F(Bodies2D, AnInterpolatedLiftThatIsAnimatedWithThePhysicsGlides) {
    const Thing lift = Make({}, {{"Rigidbody2D", {{"m_Interpolate", 1}, {"m_IsKinematic", true}}}});
    GetTimeManager().SetCaptureFrameRate(140);
    for (int frame = 0; frame < 150; ++frame) {
        const float before = lift->GetPosition().y;
        RunFrame([&] { AnimateWithPhysics(lift, {0, float(GetTimeManager().GetTime()), 0}); });
        if (frame < 9) continue;
        ASSERT_NEAR(lift->GetPosition().y - before, 1.f / 140, 1e-4) << frame;
    }
    AnimateWithPhysics(lift, {0, 1.1f, 0});
    lift.gameObject->SetActive(false);
    lift->SetPosition({5, 0, 0});
    lift.gameObject->SetActive(true);
    for (int frame = 0; frame < 150; ++frame) RunFrame();
    EXPECT_EQ(lift->GetPosition(), Vector3f(5, 0, 0));
}

TEST_F(Bodies2D, AnInterpolatedCrateSleepsWhileAScriptSortsItByItsDepth) {
    MakeFloor();
    const Thing crate = MakeCrate({0, 0.515f, 0}, {{"m_Interpolate", 1}});
    GetTimeManager().SetCaptureFrameRate(60);
    for (int frame = 0; frame < 120; ++frame) {
        RunFrame();
        crate->SetPosition({crate->GetPosition().x, crate->GetPosition().y, crate->GetPosition().y});
        if (frame < 60) continue;
        ASSERT_FALSE(crate.GetBody().IsAwake()) << frame;
    }
}

TEST_F(Bodies2D, AnInterpolatedHeroWhomAScriptMovesStopsAtAWall) {
    const Thing hero = MakeCrate({}, {{"m_Interpolate", 1}, {"m_GravityScale", 0}, {"m_FixedAngle", true}});
    Make({2, 0, 0}, {{"BoxCollider2D"}});
    GetTimeManager().SetCaptureFrameRate(140);
    for (int frame = 0; frame < 420; ++frame) {
        RunFrame();
        hero->SetPosition(hero->GetPosition() + Vector3f{3.f / 140, 0, 0});
    }
    EXPECT_NEAR(hero->GetPosition().x, 1, 0.1f);
}

TEST_F(Bodies2D, AnInterpolatedPaddleRestsWhereAScriptHoldsItBackInEachStep) {
    const Thing paddle = Make({}, {{"Rigidbody2D", {{"m_Interpolate", 1}, {"m_GravityScale", 0}}}});
    paddle.GetBody().SetLinearVelocity({3, 0});
    paddle.GetBody().SetAngularVelocity(2);
    GetTimeManager().SetCaptureFrameRate(140);
    for (int frame = 0; frame < 50; ++frame) {
        RunFrame([&] {
            paddle->SetPosition({});
            paddle->SetRotation({});
        });
        if (frame < 10) continue;
        ASSERT_NEAR(paddle->GetPosition().x, 3 * 0.02f, 1e-4);
        ASSERT_NEAR(GetAngleAboutZ(paddle->GetRotation()), 2 * 0.02f, 1e-3);
    }
}
