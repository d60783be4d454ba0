#include "Runtime/Math/Rotations.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/TransformChanges.h"
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/Scene2D.h"
#include "Tests/Support/PassADay.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

struct Bodies2D : testing::Test, Scene2D {};
static constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(),
                       kInfinity = std::numeric_limits<float>::infinity();
static const StoredFields kWeightless = {{"m_GravityScale", 0}, {"m_AngularDrag", 0}};

TEST_F(Bodies2D, PosesKeepDepthAndTilt) {
    for (const Quaternionf& tilt : {Quaternionf(), EulerToQuaternion({0.4f, 0, 0}), Quaternionf{0, 1, 0, 0}}) {
        const Thing thing = Make({1, 2, 7}, {{"Rigidbody2D", {{"m_AngularDrag", 0}}}});
        thing->SetRotation(tilt);
        thing.GetBody().SetAngularVelocity(1);
        Step(50);
        EXPECT_NEAR(thing->GetPosition().y, 2 - 9.81f / 2 * 1.02f, 1e-3);
        EXPECT_EQ(thing->GetPosition().z, 7);
        EXPECT_NEAR(std::abs(Dot(thing->GetRotation(), MakeRotationAboutZ(1) * tilt)), 1, 1e-5);
    }
}

TEST_F(Bodies2D, ParentsAreWrittenFirstAndCarryOnlyKinematicChildren) {
    const Thing free = Make({5, 0, 0}, {{"Rigidbody2D", kWeightless}});
    const Thing parent = Make({}, {{"Rigidbody2D"}});
    const Thing carried = Make({-5, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &parent);
    free->SetParent(parent.operator->(), SetParentMode::KeepWorldPose);
    Step(20);
    EXPECT_NEAR(free->GetPosition().y, 0, 1e-5);
    EXPECT_NEAR(carried.GetBody().GetPosition().y, parent->GetPosition().y, 1e-5);
    EXPECT_LT(parent->GetPosition().y, -0.5f);
}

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
    gPlayerLoopCallbacks.moveBodiesOfPhysics2D();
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

static void AnimateWithPhysics(const Scene2D::Thing& thing, const Vector3f& position) {
    thing->SetLocalPositionIfChanged(position);
    TransformChanges changes;
    changes.Take(*thing.operator->());
    changes.Send(kChangedByPhysicsAnimation);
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

TEST_F(Bodies2D, APlatformThatIsAnimatedWithThePhysicsCarriesWhatSleepsOnIt) {
    const Thing ferry = Make({}, {});
    Make({0, -0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 4}}}}, &ferry);
    const Thing crate = MakeCrate({0, 0.5f, 0});
    Step(50);
    ASSERT_FALSE(crate.GetBody().IsAwake());
    for (int step = 1; step <= 100; ++step) {
        AnimateWithPhysics(ferry, {0.02f * float(step), 0, 0});
        Step();
    }
    EXPECT_NEAR(crate->GetPosition().x, 2, 0.15);
    AnimateWithPhysics(ferry, {-50, 0, 0}); // the clip begins again
    Step();
    EXPECT_NEAR(crate->GetPosition().x, 2, 0.15);
}

TEST_F(Bodies2D, AHeroWhoIsParentedToSuchAPlatformIsCarriedOnce) {
    const Thing ferry =
        Make({0, -0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 9}}}});
    const Thing hero = Make({0, 1.015f, 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}}, &ferry);
    for (int step = 1; step <= 100; ++step) {
        AnimateWithPhysics(ferry, {0.04f * float(step), 0.02f * float(step), 0});
        Step();
        ASSERT_NEAR(Magnitude(hero->GetLocalPosition() - Vector3f{0, 1.015f, 0}), 0, 0.01) << step;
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

TEST_F(Bodies2D, PiecesKeepTheirPlacesOnABoardThatPopsUpFromNothing) {
    const Thing board = Make({}, {});
    for (bool isKinematic : {false, true}) {
        board->SetLocalScale({});
        const Thing piece =
            Make({3, 2, 0}, {{"Rigidbody2D", {{"m_IsKinematic", isKinematic}, {"m_Interpolate", 1}}}}, &board);
        Step(2);
        board->SetLocalScale({1, 1, 1});
        EXPECT_EQ(piece->GetPosition(), Vector3f(3, 2, 0)) << isKinematic;
        EXPECT_EQ(piece.GetBody().GetPosition(), Vector2f(3, 2)) << isKinematic;
    }
}

TEST_F(Bodies2D, ATowerStandsOnTheShipThatCarriesIt) {
    const Thing ship = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size", {6, 1}}}}});
    Thing top = ship;
    for (int crate = 1; crate <= 6; ++crate)
        top = Make({0, 1.01f * float(crate), 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}}, &ship);
    for (int step = 0; step < 300; ++step) {
        ship->SetPosition(ship->GetPosition() + Vector3f{0.02f, 0.01f, 0});
        Step();
    }
    EXPECT_NEAR(top->GetLocalPosition().x, 0, 0.01);
    EXPECT_NEAR(top->GetLocalPosition().y, 6.05f, 0.05);
}

TEST_F(Bodies2D, AHeroDoesNotHoldBackTheRaftThatCarriesHimAndKeepsHerSpeedWhenHeFallsLimp) {
    const Thing raft = Make({}, {{"Rigidbody2D", kWeightless}, {"BoxCollider2D", {{"m_Size.x", 9}}}});
    const Thing hero = Make({3, 0.99f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &raft);
    raft.GetBody().SetLinearVelocity({5, 1});
    Step(50);
    EXPECT_NEAR(raft->GetPosition().x, 5, 1e-3f);
    EXPECT_NEAR(raft->GetPosition().y, 1, 1e-3f);
    const Thing newcomer = Make({-3, 0.99f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &raft);
    Step();
    for (const Thing& rider : {hero, newcomer}) {
        rider.Get<Rigidbody2D>().SetIsKinematic(false);
        EXPECT_EQ(rider.GetBody().GetLinearVelocity(), Vector2f(5, 1));
    }
}

TEST_F(Bodies2D, AboardARaftALanternHangsStillAndAPaddleWheelTurns) {
    const Thing raft = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_FixedAngle", true}}}});
    const Thing hero = Make({3, 1, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &raft);
    const Thing hand = Make({0, 1, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &hero);
    const Thing wheel = Make({5, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}}, &raft);
    raft.GetBody().SetLinearVelocity({5, 0});
    wheel.GetBody().SetAngularVelocity(1);
    Step();
    const Thing lantern =
        Make({3.1f, 1.8f, 0},
             {{"Rigidbody2D"},
              {"HingeJoint2D", {{"m_Anchor", {0, 0.2f}}, {"m_ConnectedRigidBody", &hand.Get<Rigidbody2D>()}}}});
    lantern.GetBody().SetLinearVelocity({5, 0});
    Step(49);
    EXPECT_NEAR(lantern->TransformPoint({0, 0.2f, 0}).x, hand->GetPosition().x, 1e-3f);
    EXPECT_NEAR(lantern->GetPosition().x, hand->GetPosition().x, 1e-3f);
    EXPECT_NEAR(wheel->GetLocalPosition().x, 5, 1e-3f);
    EXPECT_NEAR(GetAngleAboutZ(wheel->GetLocalRotation()), 1, 1e-3f);
}

TEST_F(Bodies2D, WhoSitsOnASwingDoesNotPushItByItsRopes) {
    const Thing seat = Make({}, {{"Rigidbody2D", kWeightless}, {"BoxCollider2D"}});
    const FieldValue seatBody = &seat.Get<Rigidbody2D>();
    Make({1.5f, 0, 0}, {{"Rigidbody2D", kWeightless},
                        {"BoxCollider2D"},
                        {"HingeJoint2D", {{"m_ConnectedRigidBody", seatBody}, {"m_ConnectedAnchor", {1.5f, 0}}}},
                        {"HingeJoint2D", {{"m_Anchor", {0, 5}}, {"m_ConnectedAnchor", {1.5f, 5}}}}});
    Make({2.2f, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &seat);
    Step(50);
    EXPECT_NEAR(seat.GetBody().GetLinearVelocity().x, 0, 1e-3f);
}

TEST_F(Bodies2D, AHeroWhoLeansOnACrateAtTheRailDoesNotDriveHisRaft) {
    const Thing raft = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_FixedAngle", true}, {"m_Mass", 400}}},
                                 {"BoxCollider2D", {{"m_Size", {12, 1}}}}});
    Make({3, 1, 0}, {{"BoxCollider2D"}}, &raft);
    MakeCrate({2.005f, 1, 0}, kWeightless);
    Make({1.02f, 1, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &raft);
    Step(500);
    EXPECT_NEAR(raft->GetPosition().x, 0, 0.6f);
}

TEST_F(Bodies2D, ARaftTakesWhatHerCrewIsPushedBy) {
    const Thing raft = Make({}, {{"Rigidbody2D", kWeightless}, {"BoxCollider2D"}});
    Make({1, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &raft);
    const Thing other = MakeCrate({2.5f, 0, 0}, kWeightless);
    raft.GetBody().SetLinearVelocity({2, 0});
    Step(50);
    EXPECT_NEAR(raft.GetBody().GetLinearVelocity().x, 1, 1e-3f); // half the speed for each, as they weigh the same
    EXPECT_NEAR(other.GetBody().GetLinearVelocity().x, 1, 1e-3f);
}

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

TEST_F(Bodies2D, AnInterpolatedSailorGoesAshoreWhereHeLeavesHisShip) {
    const Thing ship = Make({50, 0, 0}, {});
    const Thing sailor = Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}}}}, &ship);
    sailor.GetBody().SetLinearVelocity({1, 0});
    GetTimeManager().SetCaptureFrameRate(30);
    for (int frame = 0; frame < 20; ++frame) {
        if (frame == 10) sailor->SetParent(nullptr, SetParentMode::KeepWorldPose);
        RunFrame();
        EXPECT_NEAR(sailor->GetPosition().x, 50 + float(frame) / 30, 0.05f) << frame;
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

TEST_F(Bodies2D, APressLeavesFastCratesOnTheDeck) {
    const Thing raft = Make({}, {{"Rigidbody2D", {{"m_GravityScale", 0}, {"m_Mass", 2000}}}});
    Make({}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 9}}}}, &raft);
    const Thing crates[] = {MakeCrate({0, 1, 0}, {{"m_CollisionDetection", 1}}),
                            MakeCrate({0, 2, 0}, {{"m_CollisionDetection", 1}})};
    const Thing press = MakeCrate({0, 3.1f, 0}, {{"m_IsKinematic", true}});
    for (int step = 0; step < 50; ++step) { // at 3 m/s
        AnimateWithPhysics(press, {0, std::max(3.1f - 0.06f * float(step), 1.5f), 0});
        Step();
        for (const Thing& crate : crates) ASSERT_GT(crate->GetPosition().y, raft->GetPosition().y) << step;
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
                gPlayerLoopCallbacks.moveBodiesOfPhysics2D();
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

TEST_F(Bodies2D, AShipStaysWhereHerStampPressesACrateOntoHer) {
    const Thing ship = MakeCrate({}, {{"m_GravityScale", 0}, {"m_Mass", 500}});
    MakeCrate({0, 1, 0}, {{"m_GravityScale", 0}, {"m_Mass", 5}});
    const Thing stamp = Make({0, 2.1f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &ship);
    for (int step = 0; step < 100; ++step) {
        stamp->SetLocalPosition({0, 2.1f - 0.0015f * float(step), 0}); // up to 5 cm too low
        Step();
    }
    EXPECT_LT(Magnitude(ship->GetPosition()), 0.01f);
    EXPECT_LT(Magnitude(ship.GetBody().GetLinearVelocity()), 0.01f);
}

TEST_F(Bodies2D, ATruckStaysAsItsArmStopsAtACrate) {
    MakeFloor();
    const Thing truck =
        Make({0, 0.51f, 0}, {{"Rigidbody2D", {{"m_Mass", 20}}}, {"BoxCollider2D", {{"m_Size", {3, 1}}}}});
    const Thing arm = Make({2, 0, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &truck);
    MakeCrate({3.2f, 0.5f, 0});
    Make({4.3f, 2, 0}, {{"BoxCollider2D", {{"m_Size", {1, 4}}}}});
    arm.GetBody().SetLinearVelocity({1, 0});
    Step(25);
    arm.GetBody().SetLinearVelocity({});
    Step(50);
    EXPECT_NEAR(truck->GetPosition().x, 0, 0.5f);
}

TEST_F(Bodies2D, AShipSleepsWhileAFlagWavesAboard) {
    MakeFloor();
    const Thing ship = MakeCrate({0, 0.5f, 0});
    const Thing flag = Make({0, 2, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D"}}, &ship);
    for (int frame = 0; frame < 50; ++frame) {
        flag->SetLocalPosition({0.01f * float(frame), 2, 0});
        Step(2); // the flag rests in the second one
    }
    EXPECT_FALSE(ship.GetBody().IsAwake());
}

TEST_F(Bodies2D, AHeroWhomHisAnimationsMoveStandsOnTheRaftThatCarriesHim) {
    const Thing raft = Make({}, {{"Rigidbody2D", kWeightless}, {"BoxCollider2D", {{"m_Size.x", 9}}}});
    const Thing hero = Make({3, 1.01f, 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}}, &raft);
    raft.GetBody().SetMass(1e5f);
    raft.GetBody().SetLinearVelocity({5, 0});
    for (int step = 0; step < 50; ++step) {
        RootMotionData motion{{}, {}, 1};
        hero.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        Step();
    }
    EXPECT_NEAR(hero->GetLocalPosition().x, 3, 0.01f);
}

TEST_F(Bodies2D, AMachineThatIsBuiltAnewRunsInTheSameWay) {
    MakeFloor();
    std::vector<Vector2f> places;
    for (int run = 0; run < 3; ++run) {
        const std::vector<FieldValue> bumps{{-2, 0}, {-1, 0.2f}, {0, 0}, {0.5f, 0.2f}, {1, 0}, {1.5f, 0.2f}, {2, 0}};
        const FieldValue notched{{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {0, 0}, {-0.5f, 0.5f}};
        std::vector<Thing> machine{Make({}, {{"EdgeCollider2D", {{"m_Points", bumps}}}})};
        for (int i = 0; i < 9; ++i)
            machine.push_back(
                Make({0.3f * float(i % 3), 1.1f * float(i + 1), 0},
                     {{"Rigidbody2D"}, {"PolygonCollider2D", {{"m_Poly.m_Paths", std::vector{notched}}}}}));
        Step(20);
        machine[1]->SetLocalScale({1.1f, 1, 1});
        Step(200);
        const Vector2f place = machine.back().GetBody().GetPosition();
        places.push_back(place);
        EXPECT_EQ(place, places[0]) << run;
        for (const Thing& thing : machine) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, ATowerStandsOnALiftWithoutARigidBody) {
    const Thing lift = MakeFloor();
    Thing top = lift;
    for (int crate = 0; crate < 4; ++crate) top = MakeCrate({0, 0.51f + float(crate), 0});
    for (int step = 0; step < 400; ++step) {
        lift->SetPosition(lift->GetPosition() + Vector3f{0, 0.02f, 0});
        Step();
    }
    EXPECT_NEAR(top->GetPosition().x, 0, 0.02f);
}

TEST_F(Bodies2D, ATowerStandsOnAPlatformThatAClipWidens) {
    const Thing platform = MakeFloor(4);
    Thing top = platform;
    for (int crate = 0; crate < 5; ++crate) top = MakeCrate({0, 0.51f + float(crate), 0});
    for (int step = 0; step < 400; ++step) {
        SetFields(&platform.Get<BoxCollider2D>(), {{"m_Size.x", 4 + 0.01f * float(step)}});
        platform.Get<BoxCollider2D>().AwakeAfterLoad(kAwakeAnimated);
        Step();
    }
    EXPECT_NEAR(top->GetPosition().x, 0, 0.02f);
}

TEST_F(Bodies2D, CratesAndCoinsRideALiftWhoseTransformIsMoved) {
    const std::vector<Part> floor = {{"EdgeCollider2D", {{"m_Points", {{-3, 0}, {3, 0}}}}}};
    for (const std::vector<Part>& parts : {floor, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, floor[0]}}) {
        const Thing lift = Make({20, 0, 0}, parts);
        const Thing lower = MakeCrate({20, 0.5f, 0}), upper = MakeCrate({20, 1.5f, 0});
        const Thing coin = Make({22, 0.1f, 0}, {{"Rigidbody2D"}, {"CircleCollider2D", {{"m_Radius", 0.1f}}}});
        for (int step = 0; step < 100; ++step) {
            lift->SetPosition(lift->GetPosition() + Vector3f{0, 0.06f, 0});
            Step();
            const float height = lift->GetPosition().y;
            ASSERT_NEAR(lower->GetPosition().y - height, 0.5f, 0.02f) << step;
            ASSERT_NEAR(upper->GetPosition().y - height, 1.5f, 0.04f) << step;
            ASSERT_NEAR(coin->GetPosition().y - height, 0.1f, 0.02f) << step;
        }
        for (int step = 0; step < 100; ++step) {
            lift->SetPosition(lift->GetPosition()); // its script goes on
            Step();
        }
        EXPECT_FALSE(upper.GetBody().IsAwake());
        DestroyObjectChecked(lift.gameObject);
    }
}

TEST_F(Bodies2D, ACrateGoesDownWithALiftWhoseTransformIsMovedAlsoInLongFrames) {
    const Part floor{"BoxCollider2D", {{"m_Size.x", 4}}}, body{"Rigidbody2D", {{"m_IsKinematic", true}}};
    for (const std::vector<Part>& parts : {std::vector{floor}, {body, floor}})
        for (int stepsPerFrame : {1, 2}) {
            const Thing lift = Make({}, parts), crate = MakeCrate({0, 1.015f, 0});
            float speed = 0;
            for (int step = 0; step < 200; ++step) {
                speed = std::min(speed + 0.02f, 2.f);
                if (step % stepsPerFrame == 0)
                    lift->SetPosition(lift->GetPosition() - Vector3f{0, speed * 0.02f * float(stepsPerFrame), 0});
                Step();
                ASSERT_NEAR(crate->GetPosition().y - lift->GetPosition().y, 1, 0.09) << stepsPerFrame << ' ' << step;
            }
            for (const Thing& thing : {lift, crate}) DestroyObjectChecked(thing.gameObject);
        }
}

TEST_F(Bodies2D, AFallenHeroWhoIsPutBackLandsAtOnce) {
    MakeFloor();
    const Thing hero = MakeCrate({200, 0, 0});
    Step(100);
    hero->SetPosition({0, 0.8f, 0});
    Step(2);
    EXPECT_NEAR(hero.GetBody().GetLinearVelocity().y, 0, 0.01f);
}

TEST_F(Bodies2D, AHeroOnASlopeStandsStillAsHeTurnsRound) {
    const Quaternionf slope = MakeRotationAboutZ(0.2f);
    MakeFloor()->SetLocalRotation(slope);
    const Thing hero = MakeCrate({0, 0.55f, 0}, {{"m_FixedAngle", true}});
    hero->SetLocalRotation(slope);
    Step(50);
    for (float side : {-1.f, 1.f, -1.f}) {
        hero->SetLocalScale({side, 1, 1});
        Step();
        EXPECT_LT(Magnitude(hero.GetBody().GetLinearVelocity()), 0.01f);
    }
}

TEST_F(Bodies2D, WhatALiftOrAPistonPushesStaysInOrderAlsoWithHeavyThingsOnLightOnes) {
    for (const Vector3f& way : {Vector3f{0, 0.06f, 0}, Vector3f{0.1f, 0, 0}}) {
        const Vector3f place = way * 1000, along = Normalize(way);
        const Thing pusher = Make(place, {{"BoxCollider2D", {{"m_Size", {3, 1}}}}});
        if (way.x > 0) pusher->SetRotation(MakeRotationAboutZ(Solver2D::pi / 2));
        std::vector<Thing> crates;
        for (int i = 0; i < 4; ++i)
            crates.push_back(MakeCrate(place + along * (1.01f * float(i + 1)),
                                       {{"m_Mass", i == 1 ? 10 : 1}, {"m_GravityScale", way.y > 0 ? 1 : 0}}));
        for (int step = 0; step < 100; ++step) {
            pusher->SetPosition(pusher->GetPosition() + way);
            Step();
        }
        for (int i = 0; i < 4; ++i)
            EXPECT_LT(Magnitude(crates[i]->GetPosition() - pusher->GetPosition() - along * (1.01f * float(i + 1))),
                      0.1f);
    }
}

TEST_F(Bodies2D, CratesDontLeapWhereAFingerDragsAnotherOneIntoThemAtAWall) {
    for (bool isKinematic : {false, true}) {
        const Thing floor = MakeFloor(), wall = Make({8, 5, 0}, {{"BoxCollider2D", {{"m_Size.y", 10}}}});
        std::vector<Thing> pile;
        for (int i = 0; i < 6; ++i) pile.push_back(MakeCrate({4.9f + float(i % 3), 0.5f + float(i / 3), 0}));
        const Thing held = MakeCrate({0, 0.52f, 0}, {{"m_IsKinematic", isKinematic}, {"m_GravityScale", 0}});
        float longestLeap = 0;
        for (int step = 0; step < 240; ++step) {
            std::vector<Vector3f> places;
            for (const Thing& crate : pile) places.push_back(crate->GetPosition());
            held->SetPosition({0.06f * float(std::min(step, 240 - step)), 0.52f, 0});
            Step();
            for (size_t i = 0; i < pile.size(); ++i)
                longestLeap = std::max(longestLeap, Magnitude(pile[i]->GetPosition() - places[i]));
        }
        EXPECT_LT(longestLeap, 0.6f);
        for (const Thing& crate : pile) EXPECT_LT(crate->GetPosition().x, 7.5f);
        pile.insert(pile.end(), {floor, wall, held});
        for (const Thing& thing : pile) DestroyObjectChecked(thing.gameObject);
    }
}

TEST_F(Bodies2D, CollidersMoveBetweenTheirOwnAnAncestorsAndTheGroundBody) {
    const Thing root = Make({10, 0, 0}, {});
    root->SetRotation(MakeRotationAboutZ(Solver2D::pi / 2));
    root->SetLocalScale({2, 1, 1});
    const Thing child = Make({3, 0, 0}, {{"BoxCollider2D"}}, &root);
    auto expectOn = [&, &collider = child.Get<Collider2D>()](Rigidbody2D* rigidbody) {
        EXPECT_EQ(collider.GetAttachedRigidbody(), rigidbody);
        EXPECT_TRUE(collider.OverlapPoint({10.45f, 6.95f}));
        EXPECT_FALSE(collider.OverlapPoint({10.55f, 6}));
    };
    expectOn(nullptr);
    auto* above = root.gameObject->AddComponent<Rigidbody2D>();
    expectOn(above);
    auto* own = child.gameObject->AddComponent<Rigidbody2D>();
    expectOn(own);
    DestroyObjectChecked(own);
    expectOn(above);
    root.gameObject->SetActive(false);
    EXPECT_EQ(GetPhysics2DWorld().GetBodies().size(), 1u);
    root.gameObject->SetActive(true);
    expectOn(above);
    child->SetParent(nullptr, SetParentMode::KeepWorldPose);
    expectOn(nullptr);
}

TEST_F(Bodies2D, EveryKindOfColliderRestsOnAnEdge) {
    Make({}, {{"EdgeCollider2D", {{"m_Points", {{-20, 0}, {-20, 0}, {0, 0}, {20, 0}}}}}});
    const FieldValue cup{{-1, 1}, {-1, -0.5f}, {1, -0.5f}, {1, 1}, {0.7f, 1}, {0.7f, 0}, {-0.7f, 0}, {-0.7f, 1}};
    const Thing things[] = {
        MakeCrate({0, 2, 0}), Make({4, 2, 0}, {{"Rigidbody2D"}, {"CircleCollider2D"}}),
        Make({8, 2, 0}, {{"Rigidbody2D"}, {"PolygonCollider2D", {{"m_Poly.m_Paths", std::vector{cup}}}}})};
    const Thing inCup = MakeCrate({8, 4, 0});
    Step(200);
    for (const Thing& thing : things) EXPECT_NEAR(thing->GetPosition().y, 0.51f, 0.015);
    EXPECT_NEAR(inCup->GetPosition().y, 1.03f, 0.02);
    EXPECT_TRUE(inCup.Get<Rigidbody2D>().IsSleeping());
}

TEST_F(Bodies2D, PolygonsCoverWhatLiesInAnOddNumberOfPaths) {
    auto square = [](float low, float high) { return FieldValue{{low, low}, {high, low}, {high, high}, {low, high}}; };
    const FieldValue bowTie{{0, 0}, {4, 4}, {4, 0}, {0, 4}}, line{{0, 0}, {1, 1}}, tooFar{{0, 0}, {2e6, 0}, {0, 9}};
    const struct {
        std::vector<FieldValue> paths;
        float area;
    } cases[] = {{{square(0, 4), square(1, 3)}, 12}, {{square(0, 2), square(1, 3)}, 6}, {{bowTie}, 8},
                 {{line, square(0, 2)}, 0},          {{square(0, 2), line, tooFar}, 4}, {{}, 0}};
    for (const auto& [paths, area] : cases) {
        const Thing thing = Make({}, {{"PolygonCollider2D", {{"m_Poly.m_Paths", paths}}}});
        float sum = 0;
        for (const Solver2D::Fixture* piece : thing.Get<Collider2D>().GetFixtures())
            sum += piece->GetShape().ComputeMass(1).mass;
        EXPECT_NEAR(sum, area, 1e-4);
    }
    EXPECT_EQ(Make({}, {{"PolygonCollider2D"}}).Get<Collider2D>().GetFixtures().size(), 1u);
}

TEST_F(Bodies2D, MaterialsAndLayersDecideAboutContacts) {
    auto* rubber = CreateObject<PhysicsMaterial2D>();
    rubber->bounciness = 1;
    GetPhysics2DSettings().m_DefaultMaterial = rubber;
    MakeFloor();
    // Layers 0 and 1 pass through each other. The missing rows are filled up.
    SetFields(&GetPhysics2DSettings(), {{"m_LayerCollisionMatrix", {~2u, ~1u}}});
    const Thing ghost = MakeCrate({0, 0.51f, 0}), bouncing = MakeCrate({5, 5, 0});
    bouncing.gameObject->SetLayer(31);
    Step(5);
    ghost.gameObject->SetLayer(1);
    Step(55);
    EXPECT_LT(ghost->GetPosition().y, -2);
    EXPECT_GT(bouncing.GetBody().GetLinearVelocity().y, 5);
    EXPECT_FALSE(GetPhysics2DSettings().GetIgnoreLayerCollision(0, 32));
    EXPECT_EQ(TakeReports().size(), 1u);
}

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

TEST_F(Bodies2D, RootMotionHoldsAHeroUpInEachStepOfAFrameAndThenLetsGo) {
    const Thing climber = MakeCrate({}, {{"m_GravityScale", 2}});
    GetTimeManager().SetCaptureFrameRate(20);
    for (int frame = 0; frame < 20; ++frame) {
        RootMotionData motion;
        climber.gameObject->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        RunFrame();
    }
    EXPECT_NEAR(climber->GetPosition().y, 0, 1e-4);
    for (int frame = 0; frame < 20; ++frame) RunFrame();
    EXPECT_NEAR(climber.GetBody().GetLinearVelocity().y, -2 * 9.81f, 1.5f);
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

TEST_F(Bodies2D, InvalidNumbersAffectNoOtherBody) {
    const Thing floor = MakeFloor(), witness = MakeCrate({30, 0.51f, 0});
    std::vector<Thing> victims;
    for (float bad : {kNaN, kInfinity, -kInfinity, 0.f, -1.f, 1e30f}) {
        victims.push_back(MakeCrate({10, 0.5f, 0}));
        MakeCrate({10, 1.4f, 0},
                  {{"m_Mass", bad}, {"m_LinearDrag", bad}, {"m_AngularDrag", bad}, {"m_GravityScale", bad}});
        MakeCrate({bad, bad, bad});
        for (const char* collider : {"BoxCollider2D", "CircleCollider2D", "EdgeCollider2D", "PolygonCollider2D"}) {
            Make({10, 1, 0}, {{"Rigidbody2D"}, {collider}})->SetLocalScale({bad, bad, 1});
            Make({10, 1, 0}, {{"Rigidbody2D"}, {collider}})->SetRotationUnnormalized({0, 0, bad, bad});
            Make({10, 1, 0}, {{collider}})->SetPosition({bad, 1, 0});
        }
        MakeCrate({10, 1, 0}).Get<BoxCollider2D>().SetSize({bad, 1});
        MakeCrate({10, 1, 0}).Get<BoxCollider2D>().SetCenter({bad, 1});
        Make({10, 1, 0}, {{"EdgeCollider2D", {{"m_Points", {{0, 0}, {bad, 1}, {1, 0}}}}}});
        const StoredField connected{"m_ConnectedRigidBody", &victims.back().Get<Rigidbody2D>()};
        Make({10, 3, 0}, {{"SpringJoint2D", {connected, {"m_Distance", bad}, {"m_Frequency", bad}}}});
        Make({10, 3, 0}, {{"SliderJoint2D", {connected, {"m_Angle", bad}}}});
        Make({10, 3, 0}, {{"HingeJoint2D", {connected}}}).Get<AnchoredJoint2D>().SetAnchor({bad, 0});
        Make({10, 3, 0}, {{"HingeJoint2D", {connected}}})->SetPosition({bad, 0, 0});
        Step(20);
        for (const Solver2D::Body& body : GetPhysics2DWorld().GetBodies())
            ASSERT_TRUE(Solver2D::IsFiniteVector(body.GetPosition()) &&
                        Solver2D::IsFiniteVector(body.GetLinearVelocity()))
                << bad;
        if (bad != 1e30f) { // the huge circle rightly covers the witness
            ASSERT_NEAR(witness->GetPosition().y, 0.51f, 0.01) << bad;
        }
    }
    EXPECT_TRUE(floor.Get<Collider2D>().OverlapPoint({0, -0.5f}));
}

TEST_F(Bodies2D, TheNextLevelGetsAFreshWorldWithTheSameSettings) {
    SetFields(&GetPhysics2DSettings(), {{"m_Gravity", {1, 0}}, {"m_TimeToSleep", 7}});
    GetPhysics2DSettings().AwakeAfterLoad(kAwakeFromFile);
    MakeFloor();
    MakeCrate({0, 0.5f, 0});
    Step(2);
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysics2DWorld().GetBodies().size(), 2u);
    DestroySceneObjects();
    GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
    EXPECT_EQ(GetPhysics2DWorld().GetLargestScratchSize(), 0u);
    EXPECT_EQ(GetPhysics2DWorld().gravity, (Vector2f{1, 0}));
    EXPECT_EQ(GetPhysics2DWorld().tuning.timeToSleep, 7);
    Step();
}
