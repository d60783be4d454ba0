// The motion of bodies, compared with textbook formulas.
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/RaycastCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics/PhysicsTest.h"
#include <type_traits>

namespace {
struct Mechanics : PhysicsTest {
    static Collider& ColliderOf(Rigidbody& body) { return *body.GetGameObject()->FindComponent<Collider>(); }

    /// Adds a body that lies on ground of that slope. It never sleeps, which would stop it for the wrong reason.
    template <class Shape> static Rigidbody& AddOnSlope(float degrees, float x = 0) {
        Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}, {"m_MaxAngularVelocity", 100}});
        const Quaternionf slope = TurnAbout({1, 0, 0}, degrees);
        Rigidbody& body = AddBody<Shape>(RotateVector(slope, {x, 0.498f, 0}), {{"m_AngularDrag", 0}});
        TransformOf(body).SetRotation(slope);
        return body;
    }
    float MeasureAcceleration(const Rigidbody& body) {
        Run(0.6f);
        const float before = Magnitude(body.GetVelocity());
        Run(1);
        return Magnitude(body.GetVelocity()) - before;
    }

    /// A cart of 100 kg on four wheels of 1 kg, which rolls along z.
    static Rigidbody& AddCart(const Vector3f& position, const Quaternionf& rotation) {
        Rigidbody& cart = AddBody<BoxCollider>(position, {{"m_Mass", 100}});
        for (float x : {-1.0f, 1.0f})
            for (float z : {-1.0f, 1.0f})
                Add<WheelCollider>(
                    Place(position + Vector3f{x, -0.5f, z}, cart.GetGameObject()),
                    {{"m_Radius", 0.3}, {"m_SuspensionDistance", 0.2}, {"m_SuspensionSpring", {2500, 300, 0}}});
        TransformOf(cart).SetRotation(rotation);
        return cart;
    }

    /// A car of 1000 kg, with its wheels on the ground.
    static Rigidbody& AddCar(float z) {
        GameObject& object = Place({0, 0.6f, z});
        Add<BoxCollider>(object, {{"m_Size", {1.8f, 0.8f, 4.2f}}, {"m_Center", {0, 0.4f, 0}}});
        Rigidbody& car = Add<Rigidbody>(object, {{"m_Mass", 1000}});
        for (float x : {-0.8f, 0.8f})
            for (float side : {-1.3f, 1.3f})
                Add<WheelCollider>(Place({x, 0.6f, z + side}, &object), {{"m_Radius", 0.35},
                                                                         {"m_SuspensionDistance", 0.3},
                                                                         {"m_SuspensionSpring", {35000, 4000, 0}},
                                                                         {"m_SidewaysFriction.stiffnessFactor", 0.15}});
        return car;
    }

    static void AddPit(float width) {
        AddGround();
        for (float side : {-0.5f, 0.5f}) {
            Add<BoxCollider>(Place({side * (width + 1), 5, 0}), {{"m_Size", {1, 10, 6}}});
            Add<BoxCollider>(Place({0, 5, side * (width + 1)}), {{"m_Size", {6, 10, 1}}});
        }
    }

    /// Bricks of 1 by 0.5 m, in bond. Every second row begins and ends with half a brick.
    static std::vector<Rigidbody*> AddWall(int rows, int columns, float thickness) {
        std::vector<Rigidbody*> bricks;
        for (int row = 0; row < rows; ++row)
            for (int i = 0; i < columns + row % 2; ++i) {
                const float left = std::max(float(i) - 0.5f * float(row % 2), 0.0f);
                const float right = std::min(float(i + 1) - 0.5f * float(row % 2), float(columns));
                Rigidbody& brick = AddBody<BoxCollider>({(left + right) / 2, 0.25f + 0.5f * float(row), 0});
                TransformOf(brick).SetLocalScale({right - left - 0.01f, 0.5f, thickness});
                bricks.push_back(&brick);
            }
        return bricks;
    }
};
float Sine(float degrees) { return std::sin(ToKitAngle(degrees)); }
float Cosine(float degrees) { return std::cos(ToKitAngle(degrees)); }
} // namespace

TEST_F(Mechanics, FreeFallIgnoresMassAndDragLimitsIt) {
    Rigidbody& light = AddBody<SphereCollider>({0, 0, 0}, {{"m_Mass", 0.01}});
    Rigidbody& heavy = AddBody<BoxCollider>({5, 0, 0}, {{"m_Mass", 1000}});
    Rigidbody& feather = AddBody<BoxCollider>({10, 0, 0}, {{"m_Drag", 4}});
    Run(2);
    for (Rigidbody* body : {&light, &heavy}) {
        EXPECT_NEAR(body->GetVelocity().y, -2 * kGravity, 0.001f);
        EXPECT_NEAR(TransformOf(*body).GetPosition().y, -kGravity * 2 * (2 + kStep) / 2, 0.001f); // semi-implicit Euler
    }
    EXPECT_NEAR(feather.GetVelocity().y, -kGravity / 4, 0.25f);
}

TEST_F(Mechanics, ForcesAndTorquesFollowMassAndInertia) {
    GameObject& object = Place();
    object.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, 90));
    Add<BoxCollider>(object, {{"m_Size", {1, 2, 3}}, {"m_Center", {0, 0, 5}}});
    Rigidbody& body = Add<Rigidbody>(
        object, {{"m_Mass", 12}, {"m_UseGravity", false}, {"m_AngularDrag", 0}, {"m_IsKinematic", true}});
    body.SetIsKinematic(false); // computes its inertia
    Add<ConstantForce>(object, {{"m_Force", {0, 6, 0}}, {"m_RelativeTorque", {0, 0, 5}}});
    Run(1);
    EXPECT_THAT(body.GetVelocity(), IsNear({0, 0.5f, 0}));
    EXPECT_THAT(body.GetAngularVelocity(), IsNear({1, 0, 0}, 0.001f)); // I = 12 (1 + 4) / 12

    // It turns about its centre of mass, not about its transform.
    body.SetVelocity({});
    body.SetAngularVelocity({0, 2, 0});
    DestroyObjectChecked(object.FindComponent<ConstantForce>());
    const Vector3f center = object.GetTransform()->TransformPoint({0, 0, 5});
    Run(1);
    EXPECT_THAT(object.GetTransform()->TransformPoint({0, 0, 5}), IsNear(center, 0.001f));
}

TEST_F(Mechanics, ABodyThatWasKinematicForgetsEarlierForces) {
    Rigidbody& body = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    body.AddForce({50, 0, 0}, Rigidbody::ForceMode::Force);
    body.AddTorque({0, 50, 0}, Rigidbody::ForceMode::Force);
    for (bool isKinematic : {true, false}) body.SetIsKinematic(isKinematic);
    Run(0.1f);
    EXPECT_EQ(body.GetVelocity(), Vector3f());
    EXPECT_EQ(body.GetAngularVelocity(), Vector3f());
}

TEST_F(Mechanics, FrictionHoldsABoxBelowItsAngleAndBrakesItAbove) {
    PhysicMaterial* wood = MakeMaterial({{"staticFriction", 0.5}, {"dynamicFriction", 0.3}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", wood}});
    for (float degrees : {24.0f, 30.0f}) { // tan 26.6 = 0.5
        AddGround(degrees);
        Rigidbody& box = AddOnSlope<BoxCollider>(degrees);
        const Vector3f start = box.GetPosition();
        const float acceleration = MeasureAcceleration(box);
        if (degrees < 26)
            EXPECT_THAT(box.GetPosition(), IsNear(start, 0.01f));
        else
            EXPECT_NEAR(acceleration, kGravity * (Sine(degrees) - 0.3f * Cosine(degrees)), 0.03f);
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, WhatCannotTiltSlidesStraight) {
    constexpr int kNoTilt = 80;
    const auto slide = [&](Rigidbody& body) {
        const Vector3f start = body.GetPosition();
        body.SetVelocity({8, 0, 0});
        Run(3);
        EXPECT_GT(body.GetPosition().x, start.x + 3);
        EXPECT_NEAR(body.GetRotation().y, 0, 0.05f);
        EXPECT_NEAR(body.GetPosition().z, start.z, 0.05f);
    };
    AddGround();
    for (float height : {0.5f, 3.0f}) slide(AddBody<BoxCollider>({0, height, height}, {{"m_Constraints", kNoTilt}}));

    GameObject& table = Place({0, 0.5f, -5});
    for (float x : {-0.5f, 0.5f})
        for (float z : {-0.5f, 0.5f}) Add<SphereCollider>(table, {{"m_Radius", 0.1f}, {"m_Center", {x, -0.4f, z}}});
    slide(Add<Rigidbody>(table, {{"m_Constraints", kNoTilt}}));

    DestroySceneObjects();
    for (int x = -1; x < 9; ++x)
        for (float z : {-0.8f, 0.2f, 1.2f}) Add<BoxCollider>(Place({float(x), -0.5f, z}));
    slide(AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Constraints", kNoTilt}}));
}

TEST_F(Mechanics, MaterialsCombineByTheStrongerMode) {
    AddGround(25).SetMaterial(MakeMaterial({{"staticFriction", 0.4}, {"dynamicFriction", 0.4}}));
    const float expected[] = {0.3f, 0.2f, 0.08f, 0.4f}; // average, minimum, multiply, maximum
    for (int mode = 0; mode < 4; ++mode) {
        Rigidbody& box = AddOnSlope<BoxCollider>(25, 3.0f * float(mode));
        ColliderOf(box).SetMaterial(
            MakeMaterial({{"staticFriction", 0.2}, {"dynamicFriction", 0.2}, {"frictionCombine", mode}}));
        EXPECT_NEAR(MeasureAcceleration(box), kGravity * (Sine(25) - expected[mode] * Cosine(25)), 0.03f) << mode;
    }
}

TEST_F(Mechanics, SkatesGlideOneWayOnly) {
    AddGround();
    Rigidbody& skate = AddOnSlope<BoxCollider>(0);
    ColliderOf(skate).SetMaterial(MakeMaterial({{"frictionDirection2", {0, 0, 2}}, {"frictionCombine", 1}}));
    skate.SetVelocity({2, 0, 2});
    Run(1);
    EXPECT_THAT(skate.GetVelocity(), IsNear({0, 0, 2}, 0.05f));
    skate.SetVelocity({5, 0, 0});
    Run(0.2f);
    EXPECT_NEAR(skate.GetVelocity().x, 5 - 0.4f * kGravity * 0.2f,
                0.1f); // across its direction, it has ordinary friction
}

TEST_F(Mechanics, ABallRollsDownAtFiveSevenths) {
    AddGround(15);
    EXPECT_NEAR(MeasureAcceleration(AddOnSlope<SphereCollider>(15)), kGravity * Sine(15) * 5 / 7, 0.03f);
}

TEST_F(Mechanics, CollisionsKeepMomentumAndBounceAsTheMaterialSays) {
    for (float bounciness : {0.0f, 0.5f, 1.0f}) {
        Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", bounciness}})}});
        Rigidbody& a = AddBody<SphereCollider>({0, 0, 0}, {{"m_Mass", 3}, {"m_UseGravity", false}});
        Rigidbody& b = AddBody<SphereCollider>({2.05f, 0, 0}, {{"m_UseGravity", false}});
        a.SetVelocity({4, 0, 0});
        Run(1);
        EXPECT_THAT(a.GetVelocity() * 3 + b.GetVelocity(), IsNear({12, 0, 0}, 0.001f));
        EXPECT_NEAR(b.GetVelocity().x - a.GetVelocity().x, 4 * bounciness, 0.06f);
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, ARubberBallKeepsItsHeight) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", 1}})}});
    AddGround();
    Rigidbody& ball = AddBody<SphereCollider>({0, 1.8f, 0});
    Run(60);
    float top = 0;
    for (int step = 0; step < 100; ++step, Step()) top = std::max(top, ball.GetPosition().y);
    EXPECT_NEAR(top, 1.8f, 0.1f);
}

TEST_F(Mechanics, ABallThatIsPushedDownAsItLandsBouncesNoHigherThanItsMaterialSays) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"bounciness", 0.2}})}});
    AddGround();
    Rigidbody& ball = AddBody<SphereCollider>({0, 0.55f, 0});
    ball.SetVelocity({0, -3, 0});
    ball.AddForce({0, -750, 0}, Rigidbody::ForceMode::Force); // 15 m/s in one step
    Step(2);
    EXPECT_LT(ball.GetVelocity().y, 0.2f * 18);
}

TEST_F(Mechanics, WhatJumpsAcrossACrateLeavesItThere) {
    Rigidbody& hero = AddBody<BoxCollider>({1, 0, 0}, {{"m_IsKinematic", true}});
    Rigidbody& crate = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    Step();
    TransformOf(hero).SetPosition({-1.1f, 0, 0});
    Step();
    EXPECT_THAT(crate.GetPosition(), IsNear({}, 0.01f));
}

TEST_F(Mechanics, APyramidStandsSleepsAndWakesWhenTheGroundGoes) {
    BoxCollider& ground = AddGround();
    std::vector<std::pair<Rigidbody*, Vector3f>> boxes;
    for (int row = 0; row < 10; ++row)
        for (int i = 0; i < 10 - row; ++i) {
            Vector3f position{1.05f * (float(i) + float(row) / 2), 0.5f + float(row), 0};
            boxes.push_back({&AddBody<BoxCollider>(position), position});
        }
    Run(10);
    for (auto [box, position] : boxes) {
        ASSERT_TRUE(box->IsSleeping());
        EXPECT_THAT(box->GetPosition(), IsNear(position, 0.06f));
    }
    ground.SetEnabled(false);
    Run(1);
    for (auto [box, position] : boxes) EXPECT_LT(box->GetPosition().y, position.y - 4);
}

TEST_F(Mechanics, AWallOfBricksStandsAndSleeps) {
    constexpr int kRows = 16, kColumns = 4;
    AddGround();
    const std::vector<Rigidbody*> bricks = AddWall(kRows, kColumns, 0.5f);
    Run(10);
    EXPECT_THAT(bricks.back()->GetPosition(), IsNear({kColumns - 0.25f, 0.5f * kRows - 0.25f, 0}, 0.1f));
    for (Rigidbody* brick : bricks) EXPECT_TRUE(brick->IsSleeping());
}

TEST_F(Mechanics, AWallWhoseRowsAreAHairApartStands) {
    AddGround();
    const std::vector<Rigidbody*> bricks = AddWall(16, 4, 0.5f);
    for (Rigidbody* brick : bricks) TransformOf(*brick).SetPosition(brick->GetPosition() * 1.0001f);
    Run(5);
    EXPECT_THAT(bricks.back()->GetPosition(), IsNear({3.75f, 7.75f, 0}, 0.1f));
}

TEST_F(Mechanics, WhatLandsDoesNotSinkIn) {
    AddGround();
    GameObject& die = Place({3, 0.038f, 0});
    Add<BoxCollider>(die, {{"m_Size", {0.016f, 0.016f, 0.016f}}});
    const std::pair<Rigidbody*, float> bodies[] = {{&AddBody<BoxCollider>({0, 1.5f, 0}), 0.5f},
                                                   {&Add<Rigidbody>(die), 0.008f}};
    for (int i = 0; i < 40; ++i) {
        Step();
        for (auto [body, height] : bodies) EXPECT_GT(body->GetPosition().y, height - 0.005f) << height << " at " << i;
    }
}

TEST_F(Mechanics, WhatLandsFastDoesNotSinkInEither) {
    AddGround();
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 10; ++i) {
        crates.push_back(&AddBody<BoxCollider>({float(i), 1 + 0.03f * float(i), 0}));
        TransformOf(*crates.back()).SetLocalScale({0.3f, 0.3f, 0.3f});
        crates.back()->SetVelocity({0, -16, 0});
    }
    for (int i = 0; i < 10; ++i) {
        Step();
        for (Rigidbody* crate : crates) EXPECT_GT(crate->GetPosition().y, 0.14f) << i;
    }
}

TEST_F(Mechanics, HousesOfPostsAndSlabsComeToRest) {
    constexpr int kHouses = 12;
    AddGround();
    std::vector<Rigidbody*> parts;
    const auto add = [&](const Vector3f& position, const Vector3f& size) {
        parts.push_back(&AddBody<BoxCollider>(position));
        TransformOf(*parts.back()).SetLocalScale(size);
    };
    for (int house = 0; house < kHouses; ++house)
        for (int storey = 0; storey < 3; ++storey) {
            const float floor = 1.7f * float(storey), middle = 5 * float(house);
            for (float x : {-1.2f, 1.2f})
                for (float z : {-0.8f, 0.8f}) {
                    const float aside = 0.005f * float(parts.size() * 7 % 9);
                    add({middle + x + aside, floor + 0.75f, z - aside}, {0.3f, 1.5f, 0.4f});
                }
            add({middle, floor + 1.6f, 0}, {3, 0.2f, 2.2f});
        }
    Run(10);
    EXPECT_LE(std::ranges::count_if(parts, [](Rigidbody* part) { return !part->IsSleeping(); }), 15); // one house
}

TEST_F(Mechanics, AWallThatIsKeptAwakeDoesNotCreepDownASlope) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    AddGround(10);
    const Quaternionf slope = TurnAbout({1, 0, 0}, 10);
    const std::vector<Rigidbody*> bricks = AddWall(5, 5, 2);
    for (Rigidbody* brick : bricks)
        TransformOf(*brick).SetWorldPositionAndRotation(RotateVector(slope, brick->GetPosition()), slope);
    Run(2);
    const Vector3f start = bricks.back()->GetPosition();
    Run(16);
    EXPECT_THAT(bricks.back()->GetPosition(), IsNear(start, 0.05f));
}

TEST_F(Mechanics, ABallPitComesToRest) {
    AddPit(2);
    std::vector<Rigidbody*> balls;
    for (int i = 0; i < 150; ++i) {
        const int x = i % 5, y = i / 25, z = i / 5 % 5;
        balls.push_back(&AddBody<SphereCollider>(
            {0.35f * float(x) - 0.7f, 0.2f + 0.35f * float(y), 0.35f * float(z) - 0.75f + 0.1f * float(y % 2)}));
        TransformOf(*balls.back()).SetLocalScale({0.3f, 0.3f, 0.3f});
    }
    Run(25);
    for (Rigidbody* ball : balls) EXPECT_TRUE(ball->IsSleeping());
}

TEST_F(Mechanics, BallsThatAppearInOnePlaceRollApart) {
    AddGround();
    std::vector<Rigidbody*> balls;
    for (int i = 0; i < 8; ++i) balls.push_back(&AddBody<SphereCollider>({0, 0.5f, 0}));
    Run(3);
    for (Rigidbody* ball : balls) EXPECT_NEAR(ball->GetPosition().y, 0.5f, 0.01f);
}

TEST_F(Mechanics, AWaveOfFoesThatAppearsInOnePlaceStaysTogether) {
    AddGround();
    std::vector<Rigidbody*> foes;
    for (int i = 0; i < 20; ++i)
        foes.push_back(&AddBody<CapsuleCollider>({0, 1, 0}, {{"m_Constraints", 112}})); // they don't tip over
    Run(3);
    for (Rigidbody* foe : foes) EXPECT_LT(Magnitude(foe->GetPosition()), 15);
}

TEST_F(Mechanics, HeapsOfTumbledCratesSoonComeToRest) {
    constexpr int kHeaps = 20, kMostSteps = int(5.5f / kStep) * kHeaps;
    int steps = 0;
    for (int heap = 0; heap < kHeaps; ++heap) {
        AddPit(3.2f);
        std::vector<Rigidbody*> crates;
        for (int i = 0; i < 45; ++i) {
            crates.push_back(
                &AddBody<BoxCollider>({0.3f * float(i % 7 - 3), 1 + 0.6f * float(i), 0.4f * float(i % 5 - 2)}));
            TransformOf(*crates.back()).SetLocalScale({0.2f, 0.8f, 0.8f});
            TransformOf(*crates.back()).SetRotation(TurnAbout({0.6f, 0, 0.8f}, float(i * (20 + heap))));
        }
        for (; steps < kMostSteps && !std::ranges::all_of(crates, &Rigidbody::IsSleeping); ++steps) Step();
        DestroySceneObjects();
    }
    EXPECT_LT(steps, kMostSteps);
}

TEST_F(Mechanics, ABodyThatLandsHardDoesNotFallAsleepInTheGround) {
    Set(GetTimeManager(), {{"Fixed Timestep", 0.05}}); // it sinks in by a third before it stops
    AddGround();
    Rigidbody& crate = AddBody<BoxCollider>({0, 10, 0});
    Step(100);
    EXPECT_TRUE(crate.IsSleeping());
    EXPECT_NEAR(crate.GetPosition().y, 0.5f, 0.01f);
}

TEST_F(Mechanics, ASleepingBodyFollowsNewGravity) {
    AddGround();
    Rigidbody& box = AddBody<BoxCollider>({0, 0.5f, 0});
    Run(2);
    ASSERT_TRUE(box.IsSleeping());
    Set(GetPhysicsManager(), {{"m_Gravity", {0, 5, 0}}});
    Run(1);
    EXPECT_NEAR(box.GetVelocity().y, 5, 0.01f);
}

TEST_F(Mechanics, ATallTowerStandsStillEvenAwake) {
    AddGround();
    for (float sleepVelocity : {0.0f, 0.15f}) {
        Set(GetPhysicsManager(), {{"m_SleepVelocity", sleepVelocity}});
        Rigidbody* top = nullptr;
        const float x = sleepVelocity * 20;
        for (int i = 0; i < 20; ++i) top = &AddBody<BoxCollider>({x, 0.5f + float(i), 0});
        Run(10);
        EXPECT_THAT(top->GetPosition(), IsNear({x, 19.45f, 0}, 0.01f));
        EXPECT_EQ(top->IsSleeping(), sleepVelocity > 0);
    }
}

TEST_F(Mechanics, ATowerOfLightAndHeavyCratesStandsStillInShortSteps) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0}});
    Set(GetTimeManager(), {{"Fixed Timestep", 0.01}});
    AddGround();
    Rigidbody* top = nullptr;
    for (int i = 0; i < 12; ++i) {
        const float aside = 0.05f * float(i * 7 % 5 - 2);
        top = &AddBody<BoxCollider>({aside, 0.25f + 0.5f * float(i), 0}, {{"m_Mass", i % 2 ? 1 : 4}});
        TransformOf(*top).SetLocalScale({0.5f, 0.5f, 0.5f});
    }
    Step(2000);
    EXPECT_THAT(top->GetPosition(), IsNear({0, 5.75f, 0}, 0.05f));
}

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

TEST_F(Mechanics, WhatComesAboardAShipUnderWayGoesAlongWithTheCratesBesideIt) {
    GameObject& ship = Place({});
    Add<BoxCollider>(ship, {{"m_Size", {9, 1, 9}}});
    auto& body = Add<Rigidbody>(ship, {{"m_UseGravity", false}, {"m_Constraints", 112}, {"m_Mass", 1000}});
    body.SetVelocity({8, 0, 0});
    Step();
    const float center = body.GetPosition().x, behind = center - 1.1f;
    GameObject &sailor = Place({center, 1.6f, 0}, &ship), &gun = Place({center, 1, 3}, &ship);
    auto& idler = Add<CharacterController>(sailor);
    Add<BoxCollider>(gun);
    auto& gunBody = Add<Rigidbody>(gun, {{"m_IsKinematic", true}});
    Rigidbody* const crates[] = {&AddBody<BoxCollider>({behind, 1, 0}), &AddBody<BoxCollider>({behind, 1, 3})};
    for (Rigidbody* crate : crates) crate->SetVelocity({8, 0, 0});
    Run(1);
    for (const Rigidbody* crate : crates) EXPECT_NEAR(crate->GetPosition().x, body.GetPosition().x - 1.1f, 0.01f);

    gunBody.SetIsKinematic(false); // as a sailor who falls limp
    EXPECT_THAT(gunBody.GetVelocity(), IsNear({8, 0, 0}, 0.05f));
    body.SetIsKinematic(true);
    Step(2);
    EXPECT_NEAR(idler.GetShape()->GetGlobalPose().position.x, body.GetPosition().x, 1e-3f);
}

TEST_F(Mechanics, AHeroStandsOnTheFeetOfHisRagdoll) {
    AddGround();
    Rigidbody &crate = AddBody<BoxCollider>({0, 0.5f, 0}), &hero = AddBody<BoxCollider>({0, 1.5f, 0}, {{"m_Mass", 80}});
    GameObject& foot = Place({0, 1.03f, 0}, hero.GetGameObject()); // 2 cm lower than he reaches
    Add<BoxCollider>(foot, {{"m_Size", {0.3f, 0.1f, 0.3f}}});
    Add<Rigidbody>(foot, {{"m_IsKinematic", true}});
    Run(4);
    EXPECT_THAT(crate.GetPosition(), IsNear({0, 0.5f, 0}, 0.02f));
    EXPECT_THAT(hero.GetPosition(), IsNear({0, 1.52f, 0}, 0.03f));
    EXPECT_THAT(hero.GetVelocity(), IsNear({}, 0.01f)); // or his script would take him for falling
    EXPECT_TRUE(hero.IsSleeping());
}

TEST_F(Mechanics, WhoRunsSwingsHisBatAsHardAsWhoStands) {
    GameObject &hero = Place(), &bat = Place({}, &hero);
    Add<BoxCollider>(bat);
    Add<Rigidbody>(bat, {{"m_IsKinematic", true}});
    Rigidbody& ball = AddBody<SphereCollider>({0, 0, 1.5f}, {{"m_UseGravity", false}});
    for (int i = 1; i <= 15; ++i) { // the clip swings the bat at 5 m/s, and then a script moves the hero
        bat.GetTransform()->SetPositionQuietly(bat.GetTransform()->GetPosition() + Vector3f{0, 0, 0.1f});
        bat.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        hero.GetTransform()->SetPosition({0.01f * float(i), 0, 0});
        Step();
    }
    EXPECT_NEAR(ball.GetVelocity().z, 5, 0.1f);
}

TEST_F(Mechanics, AnAnimatedFootBearsItsHeroAndKicksWithHisWeight) {
    const auto step = [&](GameObject& foot, float shift) { // as an animation that goes with the physics
        foot.GetTransform()->SetPositionQuietly(foot.GetTransform()->GetPosition() + Vector3f{shift, 0, 0});
        foot.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        Step();
    };
    AddGround();
    Rigidbody &crate = AddBody<BoxCollider>({0, 0.5f, 0}), &hero = AddBody<BoxCollider>({0, 1.5f, 0}, {{"m_Mass", 80}});
    GameObject& foot = Place({0, 1.03f, 0}, hero.GetGameObject()); // 2 cm lower than he reaches
    Add<BoxCollider>(foot, {{"m_Size", {0.3f, 0.1f, 0.3f}}});
    Add<Rigidbody>(foot, {{"m_IsKinematic", true}});
    for (int i = 0; i < 200; ++i) step(foot, i % 2 ? 0.002f : -0.002f);
    EXPECT_THAT(crate.GetPosition(), IsNear({0, 0.5f, 0}, 0.03f));
    EXPECT_THAT(hero.GetPosition(), IsNear({0, 1.52f, 0}, 0.03f));

    DestroyObjectChecked(crate.GetGameObject());
    Set(hero, {{"m_UseGravity", false}, {"m_Constraints", 112}}); // its rotation
    Rigidbody& ball = AddBody<SphereCollider>({1.2f, 1.03f, 0}, {{"m_Mass", 20}, {"m_UseGravity", false}});
    for (int i = 0; i < 15; ++i) step(foot, 0.1f); // at 5 m/s
    EXPECT_NEAR(ball.GetVelocity().x, 4, 0.1f);
    EXPECT_NEAR(hero.GetVelocity().x, -1, 0.1f);
}

TEST_F(Mechanics, AHeroWhoseSwordComesDownOnACrateOrBesideItStaysOnTheGround) {
    for (float x : {1.5f, 2.35f}) {
        AddGround();
        Rigidbody& hero = AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_Constraints", 112}}); // keeps upright
        AddBody<BoxCollider>({x, 0.5f, 0}, {{"m_Mass", 20}});
        GameObject& sword = Place({1.1f, 1.5f, 0}, hero.GetGameObject());
        Add<BoxCollider>(sword, {{"m_Size", {1, 0.1f, 0.1f}}});
        Add<Rigidbody>(sword, {{"m_IsKinematic", true}});
        float highest = 0;
        for (int step = 0; step < 40; ++step) {
            if (step < 5) // it comes down at 8 m/s, by an animation that goes with the physics
                sword.GetTransform()->SetPositionQuietly(sword.GetTransform()->GetPosition() +
                                                         Vector3f{0.1f, -0.16f, 0});
            sword.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
            Step();
            highest = std::max(highest, hero.GetPosition().y);
        }
        EXPECT_LT(highest, 0.51f) << x;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AHeroWhoseSwordHitsAHeadAsItRisesStaysOnTheGround) {
    AddGround();
    Rigidbody& hero = AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_Constraints", 112}}); // keeps upright
    AddBody<SphereCollider>({1.5f, 1, 0}, {{"m_Constraints", 126}});                                // the head
    GameObject& sword = Place({1.5f, 1.1f, -1.25f}, hero.GetGameObject());
    Add<BoxCollider>(sword, {{"m_Size", {1, 0.1f, 0.1f}}});
    Add<Rigidbody>(sword, {{"m_IsKinematic", true}});
    float highest = 0;
    for (int step = 0; step < 40; ++step) {
        if (step < 5) // at 15 m/s, by an animation that goes with the physics
            sword.GetTransform()->SetPositionQuietly(sword.GetTransform()->GetPosition() + Vector3f{0, 0.1f, 0.3f});
        sword.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        Step();
        highest = std::max(highest, hero.GetPosition().y);
    }
    EXPECT_LT(highest, 0.51f);
}

TEST_F(Mechanics, TwoHandsLowerACrateThatTheyHoldBetweenThem) {
    GameObject& hero = Place();
    Add<Rigidbody>(hero, {{"m_Mass", 80}, {"m_Constraints", 126}}); // stands still
    Rigidbody& crate = AddBody<BoxCollider>({0, 2, 1});
    GameObject* const hands[] = {&Place({-0.98f, 2, 1}, &hero), &Place({0.98f, 2, 1}, &hero)}; // they press by 2 cm
    for (GameObject* hand : hands) {
        Add<BoxCollider>(*hand);
        Add<Rigidbody>(*hand, {{"m_IsKinematic", true}});
    }
    for (int step = 0; step < 50; ++step) {
        for (GameObject* hand : hands) { // at 1 m/s, by an animation that goes with the physics
            hand->GetTransform()->SetPositionQuietly(hand->GetTransform()->GetPosition() - Vector3f{0, 0.02f, 0});
            hand->GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        }
        Step();
    }
    EXPECT_NEAR(crate.GetPosition().y, 1, 0.1f);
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

TEST_F(Mechanics, ALiftThatAScriptMovesRaisesALightPalletWithHeavyCrates) {
    Transform& lift = TransformOf(AddBody<BoxCollider>({0, -0.5f, 0}, {{"m_IsKinematic", true}}));
    lift.SetLocalScale({4, 1, 4});
    Rigidbody& pallet = AddBody<BoxCollider>({0, 0.05f, 0}, {{"m_Mass", 20}});
    TransformOf(pallet).SetLocalScale({1.2f, 0.1f, 1.2f});
    for (int i = 0; i < 12; ++i) {
        const Vector3f place{i & 1 ? 0.25f : -0.25f, 0.35f + 0.5f * float(i / 4), i & 2 ? 0.25f : -0.25f};
        TransformOf(AddBody<BoxCollider>(place, {{"m_Mass", 25}})).SetLocalScale({0.5f, 0.5f, 0.5f});
    }
    Run(1);
    for (int step = 0; step < 100; ++step) {
        lift.SetPosition(lift.GetPosition() + Vector3f{0, kStep, 0});
        Step();
        ASSERT_GT(pallet.GetPosition().y - lift.GetPosition().y, 0.54f) << step;
    }
}

TEST_F(Mechanics, AFastLiftThatAScriptMovesKeepsItsHeap) {
    struct Case {
        float speed; // in m/s
        int stepsPerFrame, layers;
    };
    for (const Case& each : {Case{2, 1, 4}, {-2, 2, 4}}) {
        Transform& lift = TransformOf(AddBody<BoxCollider>({0, -0.5f, 0}, {{"m_IsKinematic", true}}));
        lift.SetLocalScale({8, 1, 8});
        std::vector<Rigidbody*> crates;
        for (int i = 0; i < 25 * each.layers; ++i) { // in bond
            const int layer = i / 25;
            const float shift = layer % 2 ? 0.2f : 0;
            crates.push_back(&AddBody<BoxCollider>(
                {0.52f * float(i % 5) + shift, 0.25f + 0.5f * float(layer), 0.52f * float(i / 5 % 5) + shift}));
            TransformOf(*crates.back()).SetLocalScale({0.5f, 0.5f, 0.5f});
        }
        Run(1);
        std::vector<Vector3f> places;
        for (Rigidbody* crate : crates) places.push_back(crate->GetPosition() - lift.GetPosition());
        for (int step = 0; step < 100; step += each.stepsPerFrame) {
            lift.SetPosition(lift.GetPosition() + Vector3f{0, each.speed * float(each.stepsPerFrame) * kStep, 0});
            Step(each.stepsPerFrame);
        }
        Run(0.5f);
        for (size_t i = 0; i < crates.size(); ++i)
            ASSERT_THAT(crates[i]->GetPosition() - lift.GetPosition(), IsNear(places[i], 0.1f)) << each.speed;
        DestroySceneObjects();
    }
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

TEST_F(Mechanics, AMarbleStaysOnABoardThatAScriptTilts) {
    for (bool isKinematic : {false, true}) {
        GameObject& board = Place();
        Add<BoxCollider>(board, {{"m_Size", {3, 0.1f, 3}}, {"m_Center", {0, -0.05f, 0}}});
        if (isKinematic) Add<Rigidbody>(board, {{"m_IsKinematic", true}});
        for (float side : {-1.5f, 1.5f}) Add<BoxCollider>(Place({0, 0, side}, &board), {{"m_Size", {3, 1, 0.1f}}});
        Rigidbody& marble = AddBody<SphereCollider>({0, 0.15f, 0});
        TransformOf(marble).SetLocalScale({0.3f, 0.3f, 0.3f});
        for (int step = 0; step < 500; ++step) {
            const Quaternionf tilt = TurnAbout({1, 0, 0}, 15 * std::sin(0.1f * float(step)));
            board.GetTransform()->SetRotation(tilt);
            Step();
            ASSERT_GT(RotateVector(Conjugate(tilt), marble.GetPosition()).y, 0.11f) << step;
        }
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AThinWallStopsABodyWhoseTransformIsMoved) {
    AddGround();
    Add<BoxCollider>(Place({0, 1, 3}), {{"m_Size", {9, 2, 0.1f}}});
    Rigidbody& hero = AddBody<SphereCollider>({0, 0.5f, 0});
    for (int step = 0; step < 100; ++step) {
        TransformOf(hero).SetPosition(hero.GetPosition() + Vector3f{0, 0, 0.16f});
        Step();
    }
    EXPECT_NEAR(hero.GetPosition().z, 3 - 0.05f - 0.5f, 0.01f);
}

TEST_F(Mechanics, APileDoesNotBurstWhenACrateIsDraggedThroughIt) {
    AddGround();
    std::vector<Rigidbody*> pile;
    for (int i = 0; i < 20; ++i) pile.push_back(&AddBody<BoxCollider>({1.01f * float(i % 5), 0.5f + float(i / 5), 0}));
    Run(1);
    Rigidbody& dragged = AddBody<BoxCollider>({-4, 1.2f, 0}, {{"m_UseGravity", false}});
    for (int step = 0; step < 100; ++step) {
        TransformOf(dragged).SetPosition({-4 + 0.1f * float(step), 1.2f, 0});
        Step();
        for (Rigidbody* crate : pile) ASSERT_LT(Magnitude(crate->GetVelocity()), 8);
    }
}

TEST_F(Mechanics, AFastBallMissesACrateThatItFliesPast) {
    Add<BoxCollider>(Place({0, -1, 0}), {{"m_Size", {2, 2, 2}}});
    for (int i = 0; i < 6; ++i) { // the ball passes the edge at 0.16 m or more, at various times in a step
        Rigidbody& ball = AddBody<SphereCollider>({0.2f - 0.1f * float(i), 0.6f + 0.04f * float(i), 0});
        TransformOf(ball).SetLocalScale({0.2f, 0.2f, 0.2f});
        ball.SetUseGravity(false);
        ball.SetVelocity({30, -12, 0});
        Run(0.1f);
        EXPECT_THAT(ball.GetVelocity(), IsNear({30, -12, 0}));
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Mechanics, ThingsSlideOverTilesAsOverOneFloor) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"dynamicFriction", 0.05}})}});
    auto slide = [&]<class Shape>(std::type_identity<Shape>, float speed) {
        Rigidbody& body = AddBody<Shape>({0.1f, std::is_same_v<Shape, CapsuleCollider> ? 1 : 0.5f, 0},
                                         {{"m_Constraints", PhysicsKit::kFreezeRotationX}});
        Run(0.1f);
        body.SetVelocity({0, 0, speed});
        float fastestRise = 0;
        for (int step = 0; step < 100; ++step) {
            Step();
            fastestRise = std::max(fastestRise, body.GetVelocity().y);
        }
        EXPECT_LT(fastestRise, 0.25f) << speed;
        const float z = body.GetPosition().z;
        DestroyObjectChecked(body.GetGameObject());
        return z;
    };
    auto slideAll = [&] {
        std::vector<float> ways;
        for (float speed : {2.0f, 6.0f, 15.0f}) {
            ways.push_back(slide(std::type_identity<BoxCollider>(), speed));
            ways.push_back(slide(std::type_identity<SphereCollider>(), speed));
            ways.push_back(slide(std::type_identity<CapsuleCollider>(), speed));
        }
        return ways;
    };
    AddGround();
    const std::vector<float> onOneFloor = slideAll();
    DestroySceneObjects();
    for (int i = 0; i < 3 * 40; ++i) Add<BoxCollider>(Place({float(i % 3 - 1), -0.5f, float(i / 3)}));
    EXPECT_THAT(slideAll(), testing::Pointwise(testing::FloatNear(0.1f), onOneFloor));
}

TEST_F(Mechanics, WhatLandsWhereFourTilesMeetIsNotThrownAside) {
    for (float x : {-0.5f, 0.5f})
        for (float z : {-0.5f, 0.5f}) Add<BoxCollider>(Place({x, -0.5f, z}));
    for (int i = 1; i < 30; ++i) {
        Rigidbody& ball = AddBody<SphereCollider>({0.002f * float(i), 1.5f + 0.1f * float(i), 0});
        Run(1.2f);
        EXPECT_LT(std::abs(ball.GetVelocity().x), 0.2f) << i;
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Mechanics, ACrateThatIsPushedOverTilesDoesNotTripOnThem) {
    for (int i = 0; i < 60; ++i) Add<BoxCollider>(Place({0, -0.5f, float(i)}));
    for (float speed : {2.7f, 3.3f, 7.0f}) {
        Rigidbody& crate = AddBody<BoxCollider>({0.03f, 0.5f, 1});
        for (int step = 0; step < 350; ++step) {
            crate.SetVelocity({0, crate.GetVelocity().y, speed});
            Step();
            ASSERT_LT(crate.GetVelocity().y, 0.1f) << speed << ", " << crate.GetPosition().z;
        }
        DestroyObjectChecked(crate.GetGameObject());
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

TEST_F(Mechanics, FrozenAxesStayFrozen) {
    AddGround(20);
    Rigidbody& box = AddBody<BoxCollider>({0, 2, 0}, {{"m_Constraints", 0x7F & ~PhysicsKit::kFreezePositionY}});
    box.SetAngularVelocity({1, 2, 3});
    Run(2);
    EXPECT_EQ(box.GetRotation(), Quaternionf());
    EXPECT_THAT(box.GetPosition(), IsNear({0, 0.5f + 0.5f * Sine(20) / Cosine(20), 0}, 0.02f));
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

TEST_F(Mechanics, AContinuousBulletIsStoppedByAThinWall) {
    Add<BoxCollider>(Place({10, 0, 0}), {{"m_Size", {0.01, 50, 50}}});
    auto fire = [&]<class Shape>(std::type_identity<Shape>, float speed) {
        Rigidbody& bullet = AddBody<Shape>({}, {{"m_CollisionDetection", 1}, {"m_UseGravity", false}});
        TransformOf(bullet).SetLocalScale({0.1f, 0.1f, 0.1f});
        bullet.SetVelocity({speed, 0, speed / 10});
        Run(0.5f);
        const float x = bullet.GetPosition().x;
        DestroyObjectChecked(bullet.GetGameObject());
        return x;
    };
    constexpr std::type_identity<SphereCollider> kSphere;
    constexpr std::type_identity<BoxCollider> kBox;
    constexpr std::type_identity<CapsuleCollider> kCapsule;
    for (float speed = 30; speed < 3000; speed *= 1.37f) {
        EXPECT_LT(fire(kSphere, speed), 10) << speed;
        EXPECT_LT(fire(kBox, speed), 10) << speed;
        EXPECT_LT(fire(kCapsule, speed), 10) << speed;
    }
}

TEST_F(Mechanics, ABallThatIsKickedBesideAFenceStaysBeforeIt) {
    AddGround();
    Add<BoxCollider>(Place({1, 1, 0}), {{"m_Size", {0.05, 2, 10}}});
    for (float x : {0.3f, 0.5f, 0.7f}) {
        Rigidbody& ball = AddBody<SphereCollider>({x, 0.11f, 0});
        TransformOf(ball).SetLocalScale({0.22f, 0.22f, 0.22f});
        Run(0.1f);
        ball.SetVelocity({30, 0, 0});
        Step(5);
        EXPECT_LT(ball.GetPosition().x, 1);
    }
}

TEST_F(Mechanics, APoleThatFallsAslantOnAPostSlidesOff) {
    Add<BoxCollider>(Place({0, 0.5f, 0}), {{"m_Size", {0.1, 1, 0.1}}});
    Rigidbody& pole = AddBody<BoxCollider>({0, 2, 0});
    TransformOf(pole).SetLocalScale({2, 0.04f, 0.04f});
    pole.SetRotation(TurnAbout(Normalize(Vector3f{0, -1, 1}), 55)); // as far up as to both sides
    Run(1.5f);
    EXPECT_LT(pole.GetPosition().y, 0.5f);
}

TEST_F(Mechanics, AThinTableStopsSwordsThatAreFlungAtIt) {
    Add<BoxCollider>(Place({10, -0.01f, 10}), {{"m_Size", {20, 0.02, 20}}});
    std::vector<Rigidbody*> swords;
    for (int i = 0; i < 100; ++i) {
        GameObject& object = Place({2 + 1.5f * float(i % 10), 1.5f, 2 + 1.5f * float(i / 10)});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 17 * float(i)));
        Add<BoxCollider>(object, {{"m_Size", {0.05, 0.01, 1}}, {"m_Center", {0, 0, 0.5}}});
        Add<BoxCollider>(object, {{"m_Size", {0.25, 0.03, 0.03}}}); // the hilt
        swords.push_back(&Add<Rigidbody>(object));
        swords.back()->SetVelocity({0, -3 * float(i % 8), 0});
        swords.back()->SetAngularVelocity({float(i % 7) - 3, 0, 5});
    }
    Run(1);
    for (Rigidbody* sword : swords) EXPECT_GT(sword->GetPosition().y, -0.01f);
}

TEST_F(Mechanics, ALiftThatAScriptMovesKeepsItsPlanks) {
    GameObject& lift = Place();
    Add<BoxCollider>(lift, {{"m_Size", {4, 0.1, 4}}});
    Add<Rigidbody>(lift, {{"m_IsKinematic", true}});
    Rigidbody& plank = AddBody<BoxCollider>({0, 0.1f, 0});
    TransformOf(plank).SetLocalScale({0.5f, 0.04f, 0.15f});
    Run(1);
    for (int frame = 1; frame <= 25; ++frame) {
        lift.GetTransform()->SetPosition({0, 0.08f * float(frame), 0});
        Step(2);
    }
    EXPECT_GT(plank.GetPosition().y, 2);
}

TEST_F(Mechanics, ADrumThatTurnsKeepsItsPlanks) {
    constexpr float kDegreesPerStep = 2;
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

TEST_F(Mechanics, AContinuousArrowStopsWithItsPointAtTheWall) {
    Add<BoxCollider>(Place({3, 0, 0}), {{"m_Size", {0.2, 50, 50}}});
    for (float degrees : {0.0f, 30.0f, 90.0f}) {
        Rigidbody& arrow = AddBody<BoxCollider>({}, {{"m_CollisionDetection", 1}, {"m_UseGravity", false}});
        TransformOf(arrow).SetLocalScale({0.2f, 2, 0.2f});
        TransformOf(arrow).SetRotation(TurnAbout({0, 0, 1}, degrees));
        arrow.SetVelocity({200, 0, 0});
        Step();
        // A tilted one turns about its point, until half of it would be in the wall.
        const float reach = (0.1f * Cosine(degrees) + Sine(degrees)) * (degrees == 30 ? 0.5f : 1);
        EXPECT_NEAR(arrow.GetPosition().x, 2.9f - reach, 0.02f) << degrees;
        DestroyObjectChecked(arrow.GetGameObject());
    }
}

TEST_F(Mechanics, TwoContinuousDynamicBulletsMeet) {
    const StoredFields fields = {{"m_CollisionDetection", 2}, {"m_UseGravity", false}};
    Rigidbody& left = AddBody<SphereCollider>({-10, 0, 0}, fields);
    Rigidbody& right = AddBody<SphereCollider>({10, 0, 0}, fields);
    left.SetVelocity({333, 0, 0});
    right.SetVelocity({-333, 0, 0});
    Run(0.2f);
    EXPECT_LT(left.GetPosition().x, right.GetPosition().x);
}

TEST_F(Mechanics, ABilliardBallLeavesInTheDirectionInWhichItWasHit) {
    constexpr float kRadius = 0.03f, kSpeed = 3; // 6 cm in a step
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeMaterial({{"dynamicFriction", 0}, {"staticFriction", 0}})}});
    for (float degrees : {0.0f, 30.0f, 60.0f})
        for (int phase = 0; phase < 5; ++phase) {
            Rigidbody* balls[2];
            for (Rigidbody*& ball : balls) {
                ball = &AddBody<SphereCollider>({}, {{"m_UseGravity", false}});
                TransformOf(*ball).SetLocalScale({2 * kRadius, 2 * kRadius, 2 * kRadius});
            }
            balls[0]->SetPosition({2 * kRadius * Sine(degrees), 0, -0.2f - 0.012f * float(phase)});
            balls[0]->SetVelocity({0, 0, kSpeed});
            Run(0.2f);
            const Vector3f hit = Normalize(balls[1]->GetVelocity());
            EXPECT_THAT(hit, IsNear({-Sine(degrees), 0, Cosine(degrees)}, 0.01f)) << degrees << ", " << phase;
            DestroySceneObjects();
        }
}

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

TEST_F(Mechanics, ACartStandsAsHighOnALiftThatAScriptMoves) {
    for (float speed : {-1.0f, 1.0f}) {
        Transform& lift = TransformOf(AddGround());
        Rigidbody& cart = AddCart({0, 1, 0}, {});
        Run(3);
        const float height = cart.GetPosition().y;
        for (int frame = 0; frame < 50; ++frame) {
            lift.SetPosition(lift.GetPosition() + Vector3f{0, speed * 2 * kStep, 0});
            Step(2);
        }
        EXPECT_NEAR(cart.GetPosition().y - lift.GetPosition().y, height, 0.02f) << speed;
        DestroySceneObjects();
    }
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

TEST_F(Mechanics, ACartRollsOverBumpsAndBranches) {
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
            Rigidbody& cart = AddCart({0, 0.9f, 0}, {});
            cart.SetVelocity({0, 0, speed});
            float highest = 0;
            for (int step = 0; step < int(10 / speed / kStep); ++step) {
                Step();
                highest = std::max(highest, cart.GetPosition().y);
            }
            EXPECT_GT(cart.GetVelocity().z, 0.85f * speed);
            EXPECT_LT(highest, 1) << speed;
            DestroySceneObjects();
        }
}

TEST_F(Mechanics, KerbsDoNotBrakeACart) {
    for (float height : {0.1f, 0.2f}) { // the second one is more than its suspension can take
        AddGround();
        Add<BoxCollider>(Place({0, height / 2, 10}), {{"m_Size", {20, height, 10}}});
        for (float speed = 4; speed < 14; speed += 0.1f) {
            Rigidbody& cart = AddCart({0, 0.9f, 0}, {});
            cart.SetVelocity({0, 0, speed});
            Run(12 / speed);
            EXPECT_GT(cart.GetVelocity().z, 0.9f * speed) << speed;
            DestroyObjectChecked(cart.GetGameObject());
        }
        DestroySceneObjects();
    }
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

TEST_F(Mechanics, ACarIsNotThrownUpByBlocksWithGaps) {
    for (int speed = 8; speed < 40; ++speed) {
        AddGround();
        for (int i = 0; i < 5; ++i)
            Add<BoxCollider>(Place({0, 0.2f, 5 + 1.6f * float(i)}), {{"m_Size", {9, 0.5f, 1.2f}}});
        Rigidbody& car = AddCar(0);
        car.SetVelocity({0, 0, float(speed)});
        float highest = 0;
        for (int step = 0; step < int(15 / float(speed) / kStep); ++step) {
            Step();
            highest = std::max(highest, car.GetPosition().y);
        }
        EXPECT_LT(highest, 1.1f) << speed; // it rests on them at 1.05 m
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, ACarStaysOnTheGroundAsItRunsOverConesAndPeople) {
    for (bool isPerson : {false, true})
        for (int speed = 5; speed < (isPerson ? 18 : 31); ++speed) {
            AddGround();
            for (int i = 0; i < 5; ++i) {
                const Vector3f place{0.4f * float(i % 4) - 0.6f, 0.9f, 3 * float(i)};
                Rigidbody& thing = isPerson ? AddBody<CapsuleCollider>(place, {{"m_Mass", 70}})
                                            : AddBody<BoxCollider>(place, {{"m_Mass", 3}});
                TransformOf(thing).SetLocalScale(isPerson ? Vector3f{0.5f, 0.9f, 0.5f} : Vector3f{0.35f, 0.7f, 0.35f});
                TransformOf(thing).SetRotation(TurnAbout({0, 1, 0}, 40 * float(i)));
            }
            Rigidbody& car = AddCar(float(-5 - speed));
            if (!isPerson) {
                car.GetGameObject()->FindComponent<BoxCollider>()->SetCenter({0, 0.2f, 0}); // low enough to catch them
                if (speed % 2) TransformOf(car).SetRotation(TurnAbout({0, 1, 0}, 90));      // it skids
            }
            car.SetVelocity({0, 0, float(speed)});
            float highest = 0;
            for (int step = 0; step < int(float(25 + speed) / float(speed) / kStep); ++step) {
                Step();
                highest = std::max(highest, car.GetPosition().y);
            }
            EXPECT_LT(highest, 0.8f) << speed; // it rests at 0.6 m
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

TEST_F(Mechanics, ACarOnADeckWithAKinematicBodyWeighsOnWhatCarriesThatDeck) {
    AddGround();
    Rigidbody& lorry = AddCar(0);
    GameObject& deck = Place({0, 1.6f, 0}, lorry.GetGameObject());
    Add<BoxCollider>(deck, {{"m_Size", {3, 0.1f, 6}}});
    Add<Rigidbody>(deck, {{"m_IsKinematic", true}});
    Run(2);
    const float height = lorry.GetPosition().y;
    TransformOf(AddCar(0)).SetPosition({0, 2.4f, 0});
    Run(2);
    EXPECT_NEAR(lorry.GetPosition().y, height - 1000 * kGravity / (4 * 35000), 0.005f);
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

TEST_F(Mechanics, ABodyStandsOnARaycastCollider) {
    AddGround();
    GameObject& object = Place({0, 3, 0});
    Rigidbody& body = Add<Rigidbody>(object);
    Add<RaycastCollider>(object, {{"m_Length", 2}});
    Run(2);
    EXPECT_THAT(body.GetPosition(), IsNear({0, 2, 0}, 0.02f));
}

TEST(Determinism, TwoRunsGiveTheSamePosesBitForBit) {
    auto run = [](size_t shiftOfAddresses) {
        std::vector<char> padding(shiftOfAddresses);
        PhysicsWorld world;
        world.AddGround(5);
        std::vector<Rigidbody*> bodies;
        for (int i = 0; i < 60; ++i) {
            const Vector3f position{float(i % 3) * 0.7f, 1 + float(i) * 0.6f, float(i % 4) * 0.6f};
            bodies.push_back(i % 2 ? &world.AddBody<BoxCollider>(position) : &world.AddBody<SphereCollider>(position));
        }
        world.Run(5);
        std::vector<std::pair<Vector3f, Quaternionf>> poses;
        for (Rigidbody* body : bodies) poses.push_back({body->GetPosition(), body->GetRotation()});
        return poses;
    };
    EXPECT_TRUE(run(1) == run(12345));
}
