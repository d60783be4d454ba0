// What stands on ships, lifts and ferries, whatever moves them.
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics2D/BodiesTest.h"

TEST_F(Bodies2D, ACrateThatIsTheChildOfAMovingPlatformIsCarriedOnce) {
    for (const bool isAnimated : {false, true})
        for (const int frameRate : {30, 140}) {
            const Thing ferry =
                Make({0, -0.5f, 0}, {{"Rigidbody2D", {{"m_IsKinematic", true}}}, {"BoxCollider2D", {{"m_Size.x", 9}}}});
            const Thing crate = Make({0, 1.015f, 0}, {{"Rigidbody2D"}, {"BoxCollider2D"}}, &ferry);
            GetTimeManager().SetCaptureFrameRate(frameRate);
            int step = 0;
            for (int frame = 0; frame < frameRate; ++frame) {
                RunFrame([&] {
                    ++step;
                    if (isAnimated) AnimateWithPhysics(ferry, {0.04f * float(step), 0.02f * float(step), 0});
                });
                if (!isAnimated) ferry->SetPosition(ferry->GetPosition() + Vector3f{2, 1, 0} / float(frameRate));
                ASSERT_NEAR(Magnitude(crate->GetLocalPosition() - Vector3f{0, 1.015f, 0}), 0, 0.01) << frameRate;
            }
            DestroyObjectChecked(ferry.gameObject);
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

TEST_F(Bodies2D, AHeroLandsOnALedgeThatIsSwitchedOnBelowHisFeet) {
    const Thing ledge = Make({0, -0.1f, 0}, {{"BoxCollider2D", {{"m_Size", {4, 0.2f}}}}});
    const Thing hero = Make({}, {{"Rigidbody2D", {{"m_CollisionDetection", 1}}}, {"CircleCollider2D"}});
    for (const float speed : {7, 8, 9, 10, 11}) {
        hero->SetPosition({0, -1.5f, 0});
        hero.GetBody().SetLinearVelocity({0, speed});
        for (int step = 0; step < 150; ++step) {
            ledge.Get<Collider2D>().SetEnabled(hero->GetPosition().y - 0.5f > -0.1f);
            Step();
        }
        EXPECT_NEAR(hero->GetPosition().y, 0.5f, 0.02f) << speed;
    }
}
