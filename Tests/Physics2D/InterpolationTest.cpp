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
