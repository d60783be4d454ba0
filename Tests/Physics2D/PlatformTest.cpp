// What stands on ships, lifts and ferries, whatever moves them.
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"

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

TEST_F(Bodies2D, SuchAPlatformCarriesWhatLiesBesideItsChildrenAndWhatComesAboardOrLeaves) {
    const Thing ferry =
        Make({0, -0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 20}}}});
    const auto load = [&](float x) { return Make({x, 1, 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}}, &ferry); };
    const Thing staying = load(-6), leaving = load(-2), boarding = MakeCrate({2, 0.5f, 0}),
                beside = MakeCrate({6, 0.5f, 0});
    for (int step = 1; step <= 200; ++step) {
        const float speed = 0.04f * std::min(1.f, float(step) / 50); // per step
        AnimateWithPhysics(ferry, ferry->GetPosition() + Vector3f{speed, 0, 0});
        Step();
        if (step != 100) continue;
        leaving->SetParent(nullptr, SetParentMode::KeepWorldPose);
        boarding->SetParent(ferry.operator->(), SetParentMode::KeepWorldPose);
    }
    float x = -6;
    for (const Thing& crate : {staying, leaving, boarding, beside}) {
        EXPECT_NEAR(crate->GetPosition().x - ferry->GetPosition().x, x, 0.05f);
        x += 4;
    }
}

TEST_F(Bodies2D, ACrateOfALiftThatStandsHalfOnALedgeStaysThereWhileTheLiftSinks) {
    Make({1, -0.5f, 0}, {{"BoxCollider2D"}});
    const Thing lift =
        Make({0, -0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 1}}}});
    const Thing crate = Make({0.3f, 1.01f, 0}, {{"Rigidbody2D", {{"m_FixedAngle", true}}}, {"BoxCollider2D"}}, &lift);
    for (int step = 0; step < 150; ++step) {
        AnimateWithPhysics(lift, lift->GetPosition() - Vector3f{0, 0.04f, 0});
        Step();
        ASSERT_NEAR(crate->GetPosition().y, 0.51f, 0.02f) << step;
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
