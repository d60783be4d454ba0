// What stands on ships, lifts and turning floors, whatever moves them.
#include "Runtime/Physics/CharacterController.h"
#include "Tests/Physics/MechanicsTest.h"

TEST_F(Mechanics, CratesStayStackedOnACart) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    for (int count = 3; count <= 10; ++count) {
        AddGround();
        Rigidbody& cart = AddCart({0, 1, 0}, {0, 0, 0, 1});
        Run(3);
        const float floor = cart.GetPosition().y + 0.5f;
        Rigidbody* top = nullptr;
        for (int i = 0; i < count; ++i) {
            const float aside = 0.05f * float(i * 7 % 5 - 2);
            top = &AddBody<BoxCollider>({aside, floor + 0.25f + 0.5f * float(i), 0}, {{"m_Mass", i % 2 ? 0.4f : 1.6f}});
            TransformOf(*top).SetLocalScale({0.5f, 0.5f, 0.5f});
        }
        Run(20);
        EXPECT_GT(top->GetPosition().y, floor + 0.5f * float(count) - 0.5f) << count;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AKinematicPlatformCarriesWhatSleepsOnIt) {
    Rigidbody& platform = AddBody<BoxCollider>({0, -0.5f, 0}, {{"m_IsKinematic", true}});
    TransformOf(platform).SetLocalScale({10, 1, 10});
    Rigidbody& crate = AddBody<BoxCollider>({0, 0.5f, 0});
    Run(1);
    ASSERT_TRUE(crate.IsSleeping());
    for (int step = 1; step <= 100; ++step) {
        TransformOf(platform).SetPositionQuietly({float(step) * kStep, -0.5f, 0});
        TransformOf(platform).NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        Step();
    }
    EXPECT_THAT(crate.GetVelocity(), IsNear({1, 0, 0}, 0.01f));
    EXPECT_NEAR(crate.GetPosition().x, 2, 0.15f);
}

TEST_F(Mechanics, AShipIsNotHeldBackByAGunWithAKinematicBody) {
    GameObject &ship = Place({}), &gun = Place({2, 0.98f, 0});
    Add<BoxCollider>(ship, {{"m_Size", {9, 1, 9}}});
    auto& body = Add<Rigidbody>(ship, {{"m_UseGravity", false}});
    Add<BoxCollider>(gun);
    Add<Rigidbody>(gun, {{"m_IsKinematic", true}});
    Step(); // they touch before the gun is taken aboard
    gun.GetTransform()->SetParent(ship.GetTransform(), SetParentMode::KeepWorldPose);
    body.SetVelocity({5, 1, 0});
    body.SetAngularVelocity({});
    Run(1);
    EXPECT_THAT(body.GetVelocity(), IsNear({5, 1, 0}, 1e-3f));
}

TEST_F(Mechanics, ACrateStaysOnTheLiftOfAShipThatHeels) {
    GameObject& ship = Place();
    Add<Rigidbody>(ship, {{"m_Constraints", 126}}); // stands still
    GameObject& lift = Place({}, &ship);
    Add<BoxCollider>(lift, {{"m_Size", {9, 1, 9}}});
    Add<Rigidbody>(lift, {{"m_IsKinematic", true}});
    ship.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 10));
    Rigidbody& crate = AddBody<BoxCollider>(lift.GetTransform()->TransformPoint({0, 1, 0}));
    TransformOf(crate).SetRotation(ship.GetTransform()->GetRotation());
    Run(1);
    for (int step = 0; step < 100; ++step) { // down at 3 m/s, by an animation that goes with the physics
        const Vector3f way = ship.GetTransform()->TransformDirection({0, -0.06f, 0});
        lift.GetTransform()->SetPositionQuietly(lift.GetTransform()->GetPosition() + way);
        lift.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        Step();
    }
    EXPECT_NEAR(lift.GetTransform()->InverseTransformPoint(crate.GetPosition()).z, 0, 0.4f);
}

TEST_F(Mechanics, CratesDoNotSinkIntoALiftWhoseTransformIsMoved) {
    Rigidbody& lift = AddBody<BoxCollider>({0, -0.1f, 0}, {{"m_IsKinematic", true}});
    TransformOf(lift).SetLocalScale({4, 0.2f, 4});
    Rigidbody& lower = AddBody<BoxCollider>({0, 0.5f, 0});
    Rigidbody& upper = AddBody<BoxCollider>({0, 1.5f, 0});
    Run(1);
    for (int step = 0; step < 100; ++step) {
        const float way = step < 90 ? 0.06f : 0.3f;
        TransformOf(lift).SetPosition(lift.GetPosition() + Vector3f{0, way, 0});
        Step();
        ASSERT_NEAR(lower.GetPosition().y - lift.GetPosition().y, 0.6f, 0.01f);
        ASSERT_NEAR(upper.GetPosition().y - lift.GetPosition().y, 1.6f, 0.02f);
    }
    Run(1);
    EXPECT_TRUE(lower.IsSleeping());
}

TEST_F(Mechanics, CratesDoNotSinkIntoABoardWhoseTransformIsTilted) {
    BoxCollider& board = Add<BoxCollider>(Place(), {{"m_Size", {4, 0.2f, 4}}});
    const Rigidbody& crate = AddBody<BoxCollider>({1.4f, 0.6f, 0});
    for (float degrees = 0; degrees < 25; ++degrees) {
        TransformOf(board).SetRotation(TurnAbout({0, 0, 1}, degrees));
        Step();
        ASSERT_NEAR(TransformOf(board).InverseTransformPoint(crate.GetPosition()).y, 0.6f, 0.01f);
    }
}

TEST_F(Mechanics, AFoeWhoseTransformIsTurnedDoesNotKnockHisNeighbourAway) {
    AddGround();
    const Rigidbody &foe = AddBody<BoxCollider>({0, 0.5f, 0}), &neighbour = AddBody<BoxCollider>({1, 0.5f, 0});
    Step(3);
    TransformOf(foe).SetRotation(TurnAbout({0, 1, 0}, 20));
    Step();
    EXPECT_LT(neighbour.GetPosition().x - foe.GetPosition().x, 1.05f);
}

TEST_F(Mechanics, APressShootsNoBallsOutOfAPit) {
    float fastest = 0;
    for (const int count : {31, 33}) {
        AddPit(1.5f);
        std::vector<Rigidbody*> balls;
        for (int i = 0; i < count; ++i) {
            balls.push_back(
                &AddBody<SphereCollider>({0.1f * float(i % 3), 0.5f + 0.45f * float(i), 0.07f * float(i % 5)}));
            TransformOf(*balls.back()).SetLocalScale(Vector3f{1, 1, 1} * (0.3f + 0.05f * float(i % 7)));
        }
        Run(4);
        GameObject& press = Place({0, 4, 0});
        Add<BoxCollider>(press, {{"m_Size", {4, 0.2f, 4}}});
        Rigidbody& body = Add<Rigidbody>(press, {{"m_IsKinematic", true}});
        for (int step = 0; step < 150; ++step) {
            body.GetActor()->MoveGlobalPosition({0, std::max(4 - 0.04f * float(step), 0.7f), 0});
            Step();
            for (const Rigidbody* ball : balls) fastest = std::max(fastest, Magnitude(ball->GetVelocity()));
        }
        DestroySceneObjects();
    }
    EXPECT_LT(fastest, 10);
}

TEST_F(Mechanics, APressDoesNotShootCratesAway) {
    for (int i = 0; i < 10; ++i) {
        AddGround();
        std::vector<Rigidbody*> crates;
        for (int crate = 0; crate < 12; ++crate)
            crates.push_back(&AddBody<BoxCollider>(
                {0.03f * float((crate * 7 + i) % 12), 0.5f + float(crate / 4), 1.05f * float(crate % 4)}));
        Rigidbody& press = Add<Rigidbody>(Place({0, 4, 1.5f}), {{"m_IsKinematic", true}});
        Add<BoxCollider>(*press.GetGameObject(), {{"m_Size", {6, 1, 8}}});
        float fastest = 0;
        for (int step = 0; step < 300; ++step) {
            press.GetActor()->MoveGlobalPosition({0, std::max(4 - 0.01f * float(step), 1.4f), 1.5f});
            Step();
            for (const Rigidbody* crate : crates) fastest = std::max(fastest, Magnitude(crate->GetVelocity()));
        }
        EXPECT_LT(fastest, 20) << i;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, ATurningPlatformCarriesWhatFrictionHolds) {
    constexpr float kRadius = 3;
    const float fastest = std::sqrt(0.6f * kGravity / kRadius); // where friction equals the centripetal force
    for (bool isTurnedByScript : {false, true})
        for (float share : {0.95f, 1.1f}) {
            Rigidbody& platform = AddBody<BoxCollider>({0, -0.5f, 0}, {{"m_IsKinematic", isTurnedByScript},
                                                                       {"m_Mass", 10000},
                                                                       {"m_Constraints", 94}}); // it only turns about y
            TransformOf(platform).SetLocalScale({20, 1, 20});
            Rigidbody& crate = AddBody<BoxCollider>({kRadius, 0.5f, 0});
            float speed = 0, degrees = 0;
            for (int step = 0; step < 500; ++step) {
                speed = std::min(speed + 0.01f, share * fastest);
                degrees += speed * kStep / ToKitAngle(1);
                if (isTurnedByScript)
                    platform.MoveRotation(TurnAbout({0, 1, 0}, degrees));
                else
                    platform.SetAngularVelocity({0, speed, 0});
                Step();
            }
            const float radius = std::hypot(crate.GetPosition().x, crate.GetPosition().z);
            if (share < 1)
                EXPECT_NEAR(radius, kRadius, 0.02f);
            else
                EXPECT_GT(radius, 2 * kRadius);
            DestroySceneObjects();
        }
}

TEST_F(Mechanics, ALiftDoesNotCarryAFrozenCrateOff) {
    Rigidbody& crate = AddBody<BoxCollider>({0, 2, 0}, {{"m_Constraints", 126}});
    Rigidbody& lift = AddBody<BoxCollider>({}, {{"m_IsKinematic", true}});
    TransformOf(lift).SetLocalScale({4, 0.2f, 4});
    for (int step = 0; step < 100; ++step) {
        lift.GetActor()->MoveGlobalPosition({0, 0.04f * float(step), 0});
        Step();
    }
    EXPECT_THAT(crate.GetPosition(), IsNear({0, 2, 0}));
}

TEST_F(Mechanics, ADrumThatTurnsKeepsItsPlanks) {
    constexpr float kDegreesPerStep = 1.5f;
    GameObject& drum = Place();
    for (int side = 0; side < 8; ++side) {
        GameObject& wall = Place({}, &drum);
        wall.GetTransform()->SetLocalRotation(TurnAbout({0, 0, 1}, 45 * float(side)));
        Add<BoxCollider>(wall, {{"m_Size", {0.2, 2.7, 3}}, {"m_Center", {3, 0, 0}}});
    }
    for (float z : {-1.6f, 1.6f}) Add<BoxCollider>(drum, {{"m_Size", {6.5, 6.5, 0.2}}, {"m_Center", {0, 0, z}}});
    Rigidbody& motor = Add<Rigidbody>(drum, {{"m_IsKinematic", true}});
    std::vector<Rigidbody*> planks;
    for (int i = 0; i < 40; ++i) {
        planks.push_back(
            &AddBody<BoxCollider>({0.4f * float(i % 5) - 1, 0.2f * float(i / 5) - 1, 0.5f * float(i % 4) - 1}));
        TransformOf(*planks.back()).SetLocalScale({0.5f, 0.04f, 0.15f});
    }
    for (int step = 0; step < 500; ++step) {
        motor.MoveRotation(TurnAbout({0, 0, 1}, kDegreesPerStep * float(step)));
        Step();
    }
    for (Rigidbody* plank : planks) EXPECT_LT(Magnitude(plank->GetPosition()), 4);
}
