// Heroes whose limbs are kinematic bodies, which scripts or clips move.
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"
#include "Tests/Support/PassADay.h"

TEST_F(Bodies2D, AHeroWhoStrikesACrateFromAboveStaysOnTheGround) {
    MakeFloor();
    const Thing hero = MakeCrate({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_FixedAngle", true}});
    MakeCrate({1.5f, 0.5f, 0}, {{"m_Mass", 8}});
    const Thing sword = Make(
        {1.1f, 1, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.y", 0.1f}}}}, &hero);
    float highest = 0;
    for (int step = 0; step < 40; ++step) { // it comes down at 8 m/s, and rests there
        AnimateWithPhysics(sword, {1.1f, std::max(1 - 0.16f * float(step), 0.2f), 0});
        Step();
        highest = std::max(highest, hero->GetPosition().y);
    }
    EXPECT_LT(highest, 0.55f);
}

TEST_F(Bodies2D, AHeroWhoseSwordHitsAHeadAsItRisesStaysOnTheGround) {
    MakeFloor();
    const Thing hero = MakeCrate({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_FixedAngle", true}});
    Make({2, 1, 0}, {{"Rigidbody2D", {{"m_Mass", 1000}, {"m_GravityScale", 0}}}, {"CircleCollider2D"}}); // the head
    const Thing sword =
        Make({1, 0.6f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size", {0.1f, 0.1f}}}}},
             &hero);
    float highest = 0;
    for (int step = 0; step < 40; ++step) { // at 15 m/s
        const float steps = float(std::min(step, 5));
        AnimateWithPhysics(sword, {0.97f + 0.3f * steps, 0.6f + 0.1f * steps, 0});
        Step();
        highest = std::max(highest, hero->GetPosition().y);
    }
    EXPECT_LT(highest, 0.55f);
}

TEST_F(Bodies2D, AFistStaysOnTheArmThatAClipHoldsOutWhileItsHeroRuns) {
    const Thing hero = Make({}, {{"Rigidbody2D", kWeightless}});
    const Thing arm = Make({1, 0, 0}, {}, &hero);
    const Thing fist = Make({1, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &arm);
    hero.GetBody().SetLinearVelocity({4, 0});
    for (int i = 0; i < 10; ++i) {
        AnimateWithPhysics(arm, {1, 0, 0.01f * float(i)}); // a change that moves no body
        Step();
    }
    EXPECT_NEAR(fist->GetLocalPosition().x, 1, 1e-4);
    EXPECT_NEAR(fist.GetBody().GetPosition().x, 2.8f, 1e-4);
}

TEST_F(Bodies2D, AnInterpolatedSwordStaysInTheHandOfAHeroWhomAScriptMoves) {
    const Thing hero = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}}}});
    const Thing hand = Make({}, {}, &hero);
    const Thing sword = Make({1, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}}}}, &hand);
    PassADay();
    GetTimeManager().SetCaptureFrameRate(30);
    int step = 0;
    for (int frame = 0; frame < 60; ++frame) {
        RunFrame([&] { AnimateWithPhysics(hand, {0, 0.1f * float(++step % 8), 0}); });
        hero->SetPosition(hero->GetPosition() + Vector3f{0.1f, 0, 0});
        ASSERT_NEAR(Magnitude(sword->GetLocalPosition() - Vector3f{1, 0, 0}), 0, 1e-4) << frame;
    }
}

TEST_F(Bodies2D, AHeroWhoTurnsRoundInMidBlowDoesNotPullAtWhoStandsThere) {
    const Thing hero = Make({}, {});
    const Thing sword = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &hero);
    const Thing foe = MakeCrate({-1.1f, 0, 0}, kWeightless);
    sword->SetLocalPosition({1.9f, 0, 0});
    AnimateWithPhysics(sword, {2, 0, 0});
    hero->SetLocalScale({-1, 1, 1});
    Step();
    EXPECT_NEAR(foe.GetBody().GetLinearVelocity().x, 0, 0.1f);
}
