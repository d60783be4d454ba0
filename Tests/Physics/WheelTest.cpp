#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Tests/Physics/MechanicsTest.h"

TEST_F(Mechanics, ACartSinksIntoItsSpringsByHookesLaw) {
    AddGround();
    Rigidbody& cart = AddCart({0, 1, 0}, {});
    Run(3);
    EXPECT_NEAR(cart.GetPosition().y, 0.5f + 0.3f + 0.2f - 100 * kGravity / (4 * 2500), 0.003f);
    cart.SetMass(2000); // compresses the springs fully
    cart.SetUseGravity(true);
    Run(3);
    EXPECT_NEAR(cart.GetPosition().y, 0.5f + 0.3f, 0.005f);
}

TEST_F(Mechanics, ACartRollsDownhillButNotSideways) {
    AddGround(10);
    const Quaternionf slope = TurnAbout({1, 0, 0}, 10);
    Rigidbody& along = AddCart(RotateVector(slope, {0, 0.9f, 0}), slope);
    Rigidbody& across = AddCart(RotateVector(slope, {10, 0.9f, 0}), slope * TurnAbout({0, 1, 0}, 90));
    Run(1);
    const float spinningMass = 4 * 0.5f; // a rolling disc accelerates as if it had half its mass more
    EXPECT_NEAR(MeasureAcceleration(along), kGravity * Sine(10) * 100 / (100 + spinningMass), 0.015f);
    EXPECT_LT(Magnitude(across.GetVelocity()), 0.01f);
}

TEST_F(Mechanics, ACarRollsOverBumpsAndBranches) {
    for (bool isBranch : {false, true})
        for (float speed = 4; speed < 32; speed += 2) {
            AddGround();
            if (isBranch)
                Add<CapsuleCollider>(Place({0, 0.08f, 5}), {{"m_Radius", 0.08f}, {"m_Height", 3}, {"m_Direction", 0}});
            else { // 8 cm high, with sides of 45 degrees
                GameObject& bump = Place({0, -0.34f, 5});
                bump.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 45));
                Add<BoxCollider>(bump, {{"m_Size", {20, 0.6f, 0.6f}}});
            }
            Rigidbody& car = AddCar(0);
            car.SetVelocity({0, 0, speed});
            float highest = 0;
            for (int step = 0; step < int(10 / speed / kStep); ++step) {
                Step();
                highest = std::max(highest, car.GetPosition().y);
            }
            EXPECT_GT(car.GetVelocity().z, 0.7f * speed);
            EXPECT_LT(highest, 1.2f) << speed;
            DestroySceneObjects();
        }
}

TEST_F(Mechanics, ACartKeepsItsSpeedUpARamp) {
    for (float degrees : {0.0f, -30.0f}) AddGround(degrees);
    Rigidbody& cart = AddCart({0, 0.9f, -5}, {});
    cart.SetVelocity({0, 0, 20});
    Run(0.6f);
    EXPECT_GT(Magnitude(cart.GetVelocity()), 13);
}

TEST_F(Mechanics, KerbsDoNotBrakeACart) {
    for (float height : {0.1f, 0.2f}) { // the second one is more than its suspension can take
        AddGround();
        Add<BoxCollider>(Place({0, height / 2, 10}), {{"m_Size", {20, height, 10}}});
        for (float speed = 4; speed < 14; speed += 0.5f) {
            Rigidbody& cart = AddCart({0, 0.9f, 0}, {});
            cart.SetVelocity({0, 0, speed});
            Run(12 / speed);
            EXPECT_GT(cart.GetVelocity().z, 0.9f * speed) << speed;
            DestroyObjectChecked(cart.GetGameObject());
        }
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AHeavyCartStandsWithTwoWheelsOnAKerb) {
    AddGround();
    Add<BoxCollider>(Place({0, 0.15f, 5}), {{"m_Size", {20, 0.3f, 10}}});
    Rigidbody& cart = AddCart({0, 1.05f, 0}, TurnAbout({1, 0, 0}, -8.6f));
    cart.SetMass(2000); // compresses the springs fully
    Run(3);
    EXPECT_NEAR(cart.GetPosition().z, 0, 0.05f);
    EXPECT_LT(Magnitude(cart.GetVelocity()), 0.01f);
}

TEST_F(Mechanics, AToyCarLandsOnItsWheels) {
    AddGround();
    for (float height = 0.2f; height < 3; height += 0.2f) {
        Rigidbody& car = AddCart({0, height, 0}, {});
        TransformOf(car).SetLocalScale({0.1f, 0.1f, 0.1f});
        Run(2);
        EXPECT_GT(car.GetPosition().y, 0.07f) << height; // on its belly, it would lie at 5 cm
        DestroyObjectChecked(car.GetGameObject());
    }
}

TEST_F(Mechanics, AFastCarDrivesUpAHalfPipe) {
    constexpr float kRadius = 10, kDegrees = 6; // of the pipe, and of each of its boards
    for (float speed = 20; speed < 40; ++speed) {
        AddGround();
        for (float degrees = kDegrees / 2; degrees < 90; degrees += kDegrees) {
            GameObject& board = Place({0, kRadius * (1 - Cosine(degrees)), kRadius * Sine(degrees)});
            board.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -degrees));
            Add<BoxCollider>(board, {{"m_Size", {20, 1, 1.1f}}, {"m_Center", {0, -0.5f, 0}}});
        }
        Rigidbody& car = AddCar(-10);
        car.SetVelocity({0, 0, speed});
        Run(20 / speed + 0.3f);
        EXPECT_GT(car.GetPosition().y, 0.9f * kRadius) << speed;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, ALorryThatIsPlacedIntoACarDoesNotDriveOnInsideIt) {
    AddGround();
    Rigidbody& car = AddCar(0);
    Run(0.3f);
    Rigidbody& lorry = AddCar(0);
    Set(lorry, {{"m_Mass", 8000}});
    lorry.SetVelocity({0, 0, 4});
    Run(1);
    EXPECT_NEAR(lorry.GetPosition().y - car.GetPosition().y, 0.8f, 0.05f); // on its roof
}

TEST_F(Mechanics, ACarWithWeakSpringsStandsOnCrates) {
    AddGround();
    for (float x : {-0.8f, 0.8f})
        for (float z : {-1.3f, 1.3f})
            TransformOf(AddBody<BoxCollider>({x, 0.25f, z}, {{"m_Mass", 20}})).SetLocalScale({0.5f, 0.5f, 0.5f});
    Rigidbody& car = AddCar(0);
    TransformOf(car).SetPosition({0, 1.2f, 0});
    for (size_t i = 0; i < TransformOf(car).GetChildCount(); ++i)
        Set(*TransformOf(car).GetChild(i)->GetGameObject()->FindComponent<WheelCollider>(),
            {{"m_SuspensionSpring", {1, 0, 0}}});
    Run(3);
    EXPECT_NEAR(car.GetPosition().y, 0.85f, 0.02f); // at its stops
}

TEST_F(Mechanics, ACarStandsWhileItsOwnCranePressesACrateOntoItsRoof) {
    AddGround();
    Rigidbody& car = AddCar(0);
    Run(1);
    const float height = car.GetPosition().y;
    Rigidbody& crate = AddBody<BoxCollider>(car.GetPosition() + Vector3f{0, 0.9f, 0}, {{"m_Mass", 50}});
    Add<Ulmar::ConfigurableJoint>(*crate.GetGameObject(), {{"m_ConnectedBody", &car},
                                                           {"m_EnableCollision", true},
                                                           {"m_AutoConfigureConnectedAnchor", false},
                                                           {"m_Anchor", {0, 2.3f, 0}}, // 30 cm too long
                                                           {"m_ConnectedAnchor", {0, 3.3f, 0}},
                                                           {"m_XMotion", 0},
                                                           {"m_YMotion", 0},
                                                           {"m_ZMotion", 0}});
    Run(3);
    EXPECT_NEAR(car.GetPosition().y, height, 0.02f);
    EXPECT_LT(Magnitude(car.GetVelocity()), 0.1f);
}

TEST_F(Mechanics, CarsThatCatchOnEachOthersBumpersDoNotDriveOff) {
    float fastest = 0;
    for (float speed = 6; speed < 8; speed += 0.05f) {
        std::vector<Rigidbody*> cars;
        for (float side : {-1.0f, 1.0f}) {
            GameObject& object = Place({0, 0, 3 * side});
            Add<BoxCollider>(object, {{"m_Size", {2, 0.6f, 4}}});
            Add<CapsuleCollider>(object, {{"m_Radius", 0.075f},
                                          {"m_Height", 1.8f},
                                          {"m_Direction", 0}, // across
                                          {"m_Center", {0, 0, -2.05f * side}}});
            cars.push_back(&Add<Rigidbody>(object, {{"m_UseGravity", false}}));
            cars.back()->SetVelocity({0, 0, -speed * side});
        }
        Run(3);
        fastest = std::max(fastest, Magnitude(cars[0]->GetVelocity() + cars[1]->GetVelocity()));
        DestroySceneObjects();
    }
    EXPECT_LT(fastest, 0.5f);
}
