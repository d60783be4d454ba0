#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"

TEST_F(Bodies2D, RootMotionSetsVelocitiesAndBecomingKinematicStopsThem) {
    const Thing walker = MakeCrate({});
    GetTimeManager().SetCaptureFrameRate(50);
    GetTimeManager().Update();
    ASSERT_TRUE(GetTimeManager().StepFixedTime());
    RootMotionData motion;
    for (int frame = 0; frame < 3; ++frame) { // all before the next step
        motion = {{0.1f, 0, 0}, MakeRotationAboutZ(1.5f * Solver2D::pi), 0};
        walker.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        EXPECT_TRUE(motion.didApply);
    }
    Step();
    EXPECT_NEAR(Magnitude(walker->GetPosition() - motion.deltaPosition), 0, 1e-5);
    EXPECT_NEAR(walker.GetBody().GetAngle(), -Solver2D::pi / 2, 1e-4);
    EXPECT_EQ(walker.GetBody().GetAngularVelocity(), 0);

    walker.Get<Rigidbody2D>().SetAngleTarget(0);
    walker.Get<Rigidbody2D>().SetIsKinematic(true);
    Step(5);
    EXPECT_NEAR(walker->GetPosition().x, 0.1f, 1e-5);
    EXPECT_NEAR(walker.GetBody().GetAngle(), 0, 1e-4);
}

TEST_F(Bodies2D, RootMotionKeepsAHeroUprightWhoHasTurnedRoundByHalfATurn) {
    const Thing hero = MakeCrate({}, {{"m_FixedAngle", true}});
    hero->SetRotation({0, 1, 1e-7f, 1e-7f}); // with the rounding errors of a few such turns
    for (int frame = 0; frame < 20; ++frame) {
        RootMotionData motion{{}, hero->GetRotation(), 1};
        hero.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        RunFrame();
    }
    EXPECT_NEAR(RotateVector(hero->GetRotation(), {0, 1, 0}).y, 1, 1e-4);
}

TEST_F(Bodies2D, RootMotionMovesAKinematicHeroInEachFrameOnTopOfWhatScriptsDo) {
    const Thing hero = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}}}});
    GetTimeManager().SetCaptureFrameRate(140);
    for (int frame = 1; frame <= 20; ++frame) {
        RunFrame();
        hero->SetPosition(hero->GetPosition() + Vector3f{0.1f, 0, 0});
        RootMotionData motion{{0.2f, 0, 0}, {}, 1};
        hero.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        ASSERT_NEAR(hero->GetPosition().x, 0.3f * float(frame), 1e-4);
        ASSERT_NEAR(hero.GetBody().GetPosition().x, 0.3f * float(frame), 1e-4);
    }
}
