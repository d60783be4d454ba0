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

TEST_F(Bodies2D, RootMotionMovesAKinematicBodyAndItsTransformFollowsWithTheNextStep) {
    const Thing hero = Make({1, 0, 7}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}});
    for (int frame = 0; frame < 3; ++frame) {
        RootMotionData motion{{0.2f, 0, 5}, MakeRotationAboutZ(1), 1};
        hero.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
    }
    EXPECT_NEAR(hero.GetBody().GetPosition().x, 1.6f, 1e-5);
    EXPECT_EQ(hero->GetPosition(), Vector3f(1, 0, 7));
    Step();
    EXPECT_NEAR(Magnitude(hero->GetPosition() - Vector3f{1.6f, 0, 7}), 0, 1e-5);
    EXPECT_NEAR(GetAngleAboutZ(hero->GetRotation()), 1, 1e-5);
}
