// Heroes whose limbs are kinematic bodies, which scripts or clips move.
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"
#include "Tests/Support/PassADay.h"

TEST_F(Bodies2D, AScarfThatTouchesItsHeroDoesNotDriveHim) {
    const Thing hero = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_FixedAngle", true}}}, {"BoxCollider2D"}});
    const Thing neck = Make({0, 1, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &hero);
    const FieldValue neckBody = &neck.Get<Rigidbody2D>();
    Make({0.5f, 0.2f, 0}, {{"Rigidbody2D", {{"m_Mass", 0.1f}}},
                           {"BoxCollider2D", {{"m_Size", {0.2f, 1}}}},
                           {"HingeJoint2D", {{"m_Anchor", {-0.5f, 0.8f}}, {"m_ConnectedRigidBody", neckBody}}}});
    Step(200);
    EXPECT_NEAR(hero->GetPosition().x, 0, 0.1f);
}

TEST_F(Bodies2D, AFootBearsItsHeroAndKicksWithHisWeight) {
    for (const bool isScripted : {true, false}) {
        const Thing floor = MakeFloor(), crate = MakeCrate({0, 0.5f, 0});
        const Thing hero = MakeCrate({0, 1.5f, 0}, {{"m_Mass", 80}, {"m_FixedAngle", true}});
        const std::vector<Part> solid{{"Rigidbody2D", {{"m_IsKinematic", true}}},
                                      {"BoxCollider2D", {{"m_Size", {0.3f, 0.1f}}}}};
        const Thing foot = Make({0, -0.47f, 0}, solid, &hero); // 2 cm lower than he reaches
        const auto step = [&](float shift) {
            const Vector3f place = foot->GetLocalPosition() + Vector3f{shift, 0, 0};
            isScripted ? foot->SetLocalPosition(place) : AnimateWithPhysics(foot, place);
            Step();
        };
        for (int i = 0; i < 200; ++i) step(i % 2 ? 0.002f : -0.002f);
        EXPECT_NEAR(crate->GetPosition().y, 0.5f, 0.03f);
        EXPECT_NEAR(hero->GetPosition().y, 1.52f, 0.03f);

        for (const Thing& thing : {floor, crate}) DestroyObjectChecked(thing.gameObject);
        hero.Get<Rigidbody2D>().SetGravityScale(0);
        hero.GetBody().SetLinearVelocity({});
        const Vector3f toe = foot->GetPosition() + Vector3f{0.15f, 0, 0};
        const Thing ball = Make(toe + Vector3f{1, 0, 0},
                                {{"Rigidbody2D", {{"m_Mass", 20}, {"m_GravityScale", 0}}}, {"CircleCollider2D"}});
        for (int i = 0; i < 15; ++i) step(0.1f); // at 5 m/s
        const float way = isScripted ? 0 : 1;    // a transform that a script moves pushes, but gives no speed
        EXPECT_NEAR(ball.GetBody().GetLinearVelocity().x, 4 * way, 0.1f);
        EXPECT_NEAR(hero.GetBody().GetLinearVelocity().x, -way, 0.1f);
        for (const Thing& thing : {hero, ball}) DestroyObjectChecked(thing.gameObject);
    }
}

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

TEST_F(Bodies2D, AHeroSmashesBallsAndFoesDownAndStaysOnTheGround) {
    MakeFloor();
    for (const float mass : {1.f, 10.f}) {
        const Thing hero = MakeCrate({0, 0.5f, 0}, {{"m_Mass", 10}, {"m_FixedAngle", true}});
        const Thing ball =
            Make({1.5f, 5, 0}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_Mass", mass}}}, {"CircleCollider2D"}});
        const Thing sword = Make(
            {1.5f, 6, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.y", 0.1f}}}}, &hero);
        for (int step = 0; step < 10; ++step) { // at 20 m/s
            AnimateWithPhysics(sword, {1.5f, 6 - 0.4f * float(step), 0});
            Step();
        }
        EXPECT_NEAR(ball.GetBody().GetLinearVelocity().y, -20 * 10 / (10 + mass), 2.5f);
        EXPECT_NEAR(hero->GetPosition().y, 0.5f, 0.03f);
        for (const Thing& thing : {hero, ball}) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, TwoHandsLowerACrateThatTheyHoldBetweenThem) {
    const Thing hero = Make({}, {{"Rigidbody2D", kWeightless}}), crate = MakeCrate({});
    const std::vector<Part> solid{{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}};
    const Thing left = Make({-1, 0, 0}, solid, &hero), right = Make({1, 0, 0}, solid, &hero);
    for (int step = 1; step <= 50; ++step) { // they go down at 1 m/s, and press ever more
        const float x = 1 - 0.0005f * float(step), y = -0.02f * float(step);
        AnimateWithPhysics(left, {-x, y, 0});
        AnimateWithPhysics(right, {x, y, 0});
        Step();
    }
    EXPECT_NEAR(crate->GetPosition().y - hero->GetPosition().y, -1, 0.1f);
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

TEST_F(Bodies2D, AFistStrikesWithItsHerosWeightAlsoWithContinuousCollision) {
    for (const int detection : {0, 1}) {
        const StoredFields body = {{"m_GravityScale", 0}, {"m_Mass", 10}, {"m_CollisionDetection", detection}};
        const Thing hero = MakeCrate({}, body), foe = MakeCrate({3.1f, 0, 0}, body);
        const Thing fist = Make({1, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &hero);
        for (int step = 1; step <= 10; ++step) { // at 10 m/s
            AnimateWithPhysics(fist, {1 + 0.2f * float(step), 0, 0});
            Step();
        }
        EXPECT_NEAR(foe.GetBody().GetLinearVelocity().x, 5, 0.1f) << detection;
        for (const Thing& thing : {hero, foe}) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, AHandStrikesAsFastAsItsClipMovesTheArm) {
    for (const float speed : {5.f, 25.f}) { // of a hand, and of a sword
        const Thing hero = Make({}, {{"Rigidbody2D", kWeightless}});
        const Thing arm = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &hero);
        Make({1, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &arm);
        const Thing ball = MakeCrate({1, 1.1f, 0}, {{"m_GravityScale", 0}, {"m_Mass", 0.001f}});
        hero.GetBody().SetLinearVelocity({0, 1});
        for (int i = 1; i <= 20; ++i) {
            AnimateWithPhysics(arm, {0, 0.02f * speed * float(i), 0});
            Step();
        }
        EXPECT_NEAR(ball.GetBody().GetLinearVelocity().y, speed + 1, 0.1f);
        for (const Thing& thing : {hero, ball}) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, AHandStrikesAsFastWhileAScriptMovesItsHeroBetweenTwoSteps) {
    for (const int interpolation : {0, 1}) {
        const Thing hero = Make({}, {});
        const Thing arm =
            Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", interpolation}}}}, &hero);
        Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &arm);
        const Thing ball = MakeCrate({2, 0, 0}, kWeightless);
        for (int step = 1; step <= 20; ++step) {
            gPlayerLoopCallbacks.prepareFirstFixedStep2D();
            Step();
            AnimateWithPhysics(arm, {0.1f * float(step), 0, 0});
            for (int frame = 0; frame < 2; ++frame) {
                hero->SetPosition(hero->GetPosition() + Vector3f{0.2f, 0, 0}); // he runs
                gPlayerLoopCallbacks.interpolateBodies2D();
            }
        }
        EXPECT_NEAR(ball.GetBody().GetLinearVelocity().x, 5, 0.1f) << interpolation;
        for (const Thing& thing : {hero, ball}) DestroyObjectChecked(thing.gameObject);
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
