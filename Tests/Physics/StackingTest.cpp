// Towers, walls and heaps, which stand still and fall asleep.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Physics/MechanicsTest.h"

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

TEST_F(Mechanics, HeapsOfCardsComeToRest) {
    AddGround();
    std::vector<Rigidbody*> cards;
    for (int i = 0; i < 240; ++i) {
        const int heap = i / 20, layer = i % 20;
        GameObject& card = Place({float(heap) + 0.012f * float((layer + heap) % 4), 0.3f + 0.02f * float(layer),
                                  0.018f * float(layer * heap % 3)});
        card.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(layer + heap)));
        Add<BoxCollider>(card, {{"m_Size", {0.063f, 0.0003f, 0.088f}}});
        cards.push_back(&Add<Rigidbody>(card, {{"m_Mass", 0.002f}}));
    }
    Run(5);
    EXPECT_GT(std::ranges::count_if(cards, &Rigidbody::IsSleeping), 200);
}

TEST_F(Mechanics, BallPitsComeToRest) { // but for some, in which a ball goes on spinning
    int resting = 0;
    for (int pit = 0; pit < 5; ++pit) {
        AddPit(2);
        std::vector<Rigidbody*> balls;
        for (int i = 0; i < 150; ++i) {
            const int x = i % 5, y = i / 25, z = i / 5 % 5;
            balls.push_back(
                &AddBody<SphereCollider>({0.35f * float(x) - 0.7f + 0.003f * float(pit), 0.2f + 0.35f * float(y),
                                          0.35f * float(z) - 0.75f + 0.1f * float(y % 2)}));
            TransformOf(*balls.back()).SetLocalScale({0.3f, 0.3f, 0.3f});
        }
        Run(15);
        resting += std::ranges::all_of(balls, &Rigidbody::IsSleeping);
        DestroySceneObjects();
    }
    EXPECT_GE(resting, 3);
}

static float GetLeastDistance(const std::vector<Rigidbody*>& bodies) {
    float least = 1e6f;
    for (size_t i = 0; i < bodies.size(); ++i)
        for (size_t k = 0; k < i; ++k)
            least = std::min(least, Magnitude(bodies[i]->GetPosition() - bodies[k]->GetPosition()));
    return least;
}

TEST_F(Mechanics, BallsThatAppearInOnePlaceRollApart) {
    for (int stepsBetween : {0, 1, 25}) {
        AddGround();
        std::vector<Rigidbody*> balls;
        for (int i = 0; i < 8; ++i) {
            balls.push_back(&AddBody<SphereCollider>({0, 0.5f, 0}));
            Step(stepsBetween);
        }
        Run(3);
        for (Rigidbody* ball : balls) EXPECT_NEAR(ball->GetPosition().y, 0.5f, 0.01f) << stepsBetween;
        EXPECT_GT(GetLeastDistance(balls), 0.99f) << stepsBetween;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AWaveOfFoesThatAppearsInOnePlaceStaysTogether) {
    AddGround();
    std::vector<Rigidbody*> foes;
    for (int i = 0; i < 20; ++i)
        foes.push_back(&AddBody<CapsuleCollider>({0, 1, 0}, {{"m_Constraints", 112}})); // they don't tip over
    Run(3);
    for (Rigidbody* foe : foes) EXPECT_LT(Magnitude(foe->GetPosition()), 15);
    EXPECT_GT(GetLeastDistance(foes), 0.99f);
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

TEST_F(Mechanics, APileDoesNotBurstWhenACrateIsDraggedThroughIt) {
    AddGround();
    std::vector<Rigidbody*> pile;
    for (int i = 0; i < 20; ++i) pile.push_back(&AddBody<BoxCollider>({1.01f * float(i % 5), 0.5f + float(i / 5), 0}));
    Run(1);
    Rigidbody& dragged = AddBody<BoxCollider>({-4, 1.2f, 0}, {{"m_UseGravity", false}});
    for (int step = 0; step < 100; ++step) {
        TransformOf(dragged).SetPosition({-4 + 0.1f * float(step), 1.2f, 0});
        Step();
        for (Rigidbody* crate : pile) ASSERT_LT(Magnitude(crate->GetVelocity()), 15);
    }
}
