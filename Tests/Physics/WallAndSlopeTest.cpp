// Where a character gets through along walls, under ceilings and on slopes, and where not.
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Tests/Physics/WalkingTest.h"
#include "Tests/Support/TestMeshes.h"

using ObstacleCourse = WalkingTest;

// ---- Walls

TEST_F(ObstacleCourse, ClimbsAKerbWhileItPressesAgainstAWall) {
    AddBlock({0, 0.075f, 6}, {8, 0.15f, 10});
    for (const auto& [height, degrees] :
         {std::pair(0.4f, 0), {0.75f, 0}, {1.f, 0}, {3.f, 0}, {3.f, 2}, {3.f, -1}, {3.f, -10}}) {
        const Quaternionf lean = TurnAbout({0, 0, 1}, float(-degrees)); // away from it, or over it
        GameObject& wall = AddTurnedBlock({1, 0, 0}, lean, {0.4f, height, 40}, {0.2f, height / 2, 0});
        Restart();
        Walk({2, 0, 4});
        EXPECT_NEAR(Position().z, 4, 0.1f) << "beside a wall of " << height << ", leaning by " << degrees;
        DestroyObjectChecked(&wall);
    }
}

TEST_F(ObstacleCourse, ClimbsAKerbWhileItPressesAgainstAMesh) {
    GameObject& wall = Place({1, 0, -4});
    wall.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, -90));
    wall.GetTransform()->SetLocalScale({10, 4, 1});
    Add<MeshCollider>(wall, {{"m_Mesh", &MakeGridMesh()}});
    TransformOf(AddBlock({0, 0.1f, 6.5f}, {8, 0.2f, 10})).SetRotation(TurnAbout({0, 1, 0}, 40));
    for (float radius = 0.25f; radius < 0.5f; radius += 0.01f) {
        Set(walker, {{"m_Radius", radius}});
        Restart();
        Walk({4, 0, 4}, 0.02f);
        EXPECT_NEAR(Position().z, 4, 0.1f) << radius;
    }
}

TEST_F(ObstacleCourse, StaysOnTheGroundWhileItPressesAgainstAWallOnAStairOrSlope) {
    AddTurnedBlock({0, 0, 1}, Uphill(30), {8, 1, 4}, {0, -0.5f, 2});
    AddBlock({0, 3, 4}, {8, 8, 1});
    AddBlock({0, 0.1f, -6}, {8, 0.2f, 10}); // a step from z = -1 on
    AddBlock({0, 3, -6.25f}, {8, 8, 10});   // and a wall from z = -1.25 on
    for (float way : {4.f, -2.f})
        for (float aside : {0.f, 1.f, 4.f}) {
            Restart();
            Walk({0, 0, way});
            const float height = Position().y;
            for (int i = 0; i < 30; ++i) {
                EXPECT_TRUE(walker.Move({0.005f * aside, -0.003f, std::copysign(0.05f, way)}) & kCollidedBelow)
                    << aside;
                EXPECT_NEAR(Position().y, height, 2e-3f) << aside;
            }
        }
}

TEST_F(ObstacleCourse, PassesPostsAtTheUpperEndOfARamp) {
    AddTurnedBlock({0, 0, 1}, Uphill(20), {4, 1, 2.64f}, {0, -0.5f, 1.32f});
    for (float z = -2; z < 8; z += 0.25f) AddBlock({1.02f, 1.5f, z}, {0.04f, 3, 0.04f});
    for (float drop : {0.f, 0.005f, 0.02f, 0.1f, 0.2f}) {
        BoxCollider& floor = AddBlock({0, 0.4029f - drop, 3.48f + 5}, {4, 1, 10});
        int stuck = 0;
        for (float side : {1.f, 2.f, 3.f})
            for (float start = 0; start < 0.25f; start += 0.05f) {
                TransformOf(walker).SetPosition({0, kStanding, start - 0.5f});
                Walk({side, 0, 6});
                stuck += Position().z < 5;
            }
        EXPECT_EQ(stuck, 0) << "of 15, with a floor that is lower by " << drop;
        floor.SetEnabled(false);
    }
}

TEST_F(ObstacleCourse, RestsBeforeANarrowGapOnAFloorOfTiles) {
    AddBlock({-5.035f, 0, 0}, {10, 0.016f, 40}); // two tiles, 4 mm apart in height, with a joint between them
    AddBlock({4.97f, 0, 0}, {10, 0.004f, 40});
    for (float gap : {0.2f, 0.4f, 0.6f, 0.8f}) {
        BoxCollider& left = AddBlock({-gap / 2 - 2, 1, 2}, {4, 2, 0.2f});
        BoxCollider& right = AddBlock({gap / 2 + 2, 1, 2}, {4, 2, 0.2f});
        for (float start = -0.02f; start < 0.03f; start += 0.01f) {
            TransformOf(walker).SetPosition({start, kStanding + 0.01f, 0});
            Walk({0, 0, 4});
            const Vector3f rest = Position();
            for (int i = 0; i < 5; ++i) {
                walker.Move({0, -0.02f, 0.05f});
                EXPECT_THAT(Position(), IsNear(rest, 1e-3f)) << "it trembles before a gap of " << gap;
            }
        }
        left.SetEnabled(false);
        right.SetEnabled(false);
    }
}

TEST_F(ObstacleCourse, IsNotThrownAsideByAKerbBesideALeaningWall) {
    AddBlock({0, 0.05f, 6}, {8, 0.1f, 10});
    AddTurnedBlock({1.5f, 0, 0}, TurnAbout({0, 0, 1}, 20), {1, 12, 40}, {0.5f, 0, 0}); // leans over it
    float farthest = 0;
    for (int i = 0; i < 80; ++i) {
        const float before = Position().x;
        walker.Move({0.02f, -0.02f, 0.05f});
        farthest = std::max(farthest, std::abs(Position().x - before));
    }
    EXPECT_GT(Position().z, 3.5f);
    EXPECT_LT(farthest, 0.05f);
}

TEST_F(ObstacleCourse, TellsOfAWallThatItGrazesOnItsWayUphill) {
    AddTurnedBlock({0, 1, 0}, Uphill(3), {40, 1, 40}, {0, -0.5f, 0});
    AddBlock({1.5f, 3, 0}, {1, 8, 40});
    TransformOf(walker).SetPosition({0, 1.1f + kStanding, 0});
    Walk({2, 0, 2}); // up to the wall
    int told = 0;
    for (int i = 0; i < 40; ++i) told += (walker.Move({0.03f, -0.003f, 0.04f}) & kCollidedSides) != 0;
    EXPECT_EQ(told, 40);
}

// ---- Ceilings

TEST_F(ObstacleCourse, PassesUnderALintelThatHardlyClearsItsHead) {
    for (float threshold : {0.0f, 0.03f, 0.2f})
        for (float height : {2.18f, 2.3f, 2.45f}) {
            BoxCollider& floor = AddBlock({0, threshold / 2, 6.5f}, {4, threshold, 8});
            BoxCollider& lintel = AddBlock({0, threshold + height + 0.5f, 3}, {4, 1, 1});
            Restart();
            Walk({0, 0, 5});
            EXPECT_THAT(Position(), IsNear({0, kStanding + threshold, 5}, 0.02f)) << height << " over " << threshold;
            floor.SetEnabled(false);
            lintel.SetEnabled(false);
        }
}

TEST_F(ObstacleCourse, PassesObliquelyUnderALintelWhenItsStepIsHigherThanItsRadius) {
    AddBlock({0, 2.2f + 0.5f, 3}, {80, 1, 1});
    Set(walker, {{"m_Radius", 0.2f}, {"m_StepOffset", 0.5f}});
    for (float angle : {0.f, 60.f}) {
        Restart();
        Walk({5 * std::tan(ToKitAngle(angle)), 0, 5}, 0.1f);
        EXPECT_NEAR(Position().z, 5, 0.1f) << angle;
    }
}

TEST_F(ObstacleCourse, PassesADoorFrameBesideAJointInTheFloor) {
    Set(walker, {{"m_Radius", 0.3f}});
    AddBlock({0, 2.3f + 0.5f, 3}, {4, 1, 0.2f}); // the lintel, 14 cm above its head
    AddBlock({1.4f, 1, 3}, {2, 2, 0.2f});        // the frame, which it has to evade by 3 cm
    for (float joint : {0.005f, 0.02f})
        for (float edge : {-0.08f, 0.f}) {
            BoxCollider& tile = AddBlock({edge - 1, 0, 5}, {2, 2 * joint, 12});
            TransformOf(walker).SetPosition({0.05f, kStanding + 0.03f, 0});
            Walk({0, 0, 5});
            EXPECT_NEAR(Position().z, 5, 0.15f) << "beside a joint of " << joint << " at " << edge;
            tile.SetEnabled(false);
        }
}

TEST_F(ObstacleCourse, ComesBackFromWhereASlopingCeilingStopsIt) {
    AddTurnedBlock({0, 0, 1}, Uphill(18), {4, 1, 4}, {0, -0.5f, 2});
    AddBlock({1.5f, 2, 0}, {1, 8, 40});
    for (float aside : {0.f, 1.5f}) // along the middle, and pressing against the wall
        for (float height = 2.1f; height < 2.4f; height += 0.02f) {
            GameObject& ceiling = AddTurnedBlock({0, height, 1}, Uphill(18), {4, 0.2f, 4}, {0, 0.1f, 2});
            Restart();
            Walk({aside, 0, 4});
            Walk({aside, 0, -4});
            EXPECT_LT(Position().z, 0.7f) << "below a ceiling at " << height;
            DestroyObjectChecked(&ceiling);
        }
}

TEST_F(ObstacleCourse, LeavesALowDoorOnASlopeAtAnEvenPace) {
    ground.SetEnabled(false);
    for (float degrees : {3.f, 10.f, 20.f}) {
        GameObject& slope = AddTurnedBlock({}, Uphill(degrees), {8, 1, 30}, {0, -0.5f, 0});
        BoxCollider& lintel = AddBlock({0, 4 * std::tan(ToKitAngle(degrees)) + 2.4f, 4}, {8, 0.2f, 0.2f});
        Restart();
        Walk({0, 0, 2});
        float longest = 0;
        for (int i = 0; i < 80; ++i) {
            const float before = Position().z;
            walker.Move({0, -0.02f, 0.05f});
            longest = std::max(longest, Position().z - before);
        }
        EXPECT_GT(Position().z, 5.8f) << degrees;
        EXPECT_LT(longest, 0.052f) << "on a slope of " << degrees << " degrees, in strides of 0.05";
        lintel.SetEnabled(false);
        DestroyObjectChecked(&slope);
    }
}

TEST_F(ObstacleCourse, DoesNotLeapForwardWhereItsHeadPassesTheEdgeOfAStairwell) {
    for (float i = 0; i < 12; ++i) AddBlock({0, 0.1f + 0.2f * i, 6 + 0.28f * i}, {4, 0.2f, 10});
    AddBlock({0, 3, -3.8f}, {4, 0.2f, 10}); // the ceiling, up to z = 1.2
    for (int i = 0; i < 80; ++i) {
        const float start = Position().z;
        walker.Move({0, -0.02f, 0.05f});
        EXPECT_LT(Position().z - start, 0.06f) << "from " << start;
    }
}

TEST_F(ObstacleCourse, KeepsItsPaceOverAJointBelowACeilingThatLeans) {
    AddBlock({0, 0.005f, 6}, {8, 0.01f, 10}); // from z = 1 on
    for (float turn : {135.f, 157.5f, 202.5f}) {
        const Quaternionf lean = TurnAbout({0, 1, 0}, turn) * Uphill(2) * TurnAbout({0, 1, 0}, -turn);
        GameObject& ceiling = AddTurnedBlock({0, 2.35f, 0}, lean, {8, 0.2f, 8}, {0, 0.1f, 0});
        Restart();
        Walk({0, 0, 2});
        EXPECT_THAT(Position(), IsNear({0, kStanding + 0.01f, 2}, 0.05f)) << turn;
        DestroyObjectChecked(&ceiling);
    }
}

TEST_F(ObstacleCourse, FallsBackAtOnceWhenItsHeadSticksBetweenABeamAndAWall) {
    constexpr float kSeconds = 1 / 60.f;
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.8f}, {"m_SkinWidth", 0.03f}});
    AddBlock({0, 2, -0.85f}, {4, 4, 1}); // from z = -0.35 on
    for (float gap : {0.58f, 0.6f, 0.62f}) {
        BoxCollider& beam = AddBlock({0, 2.2f, -0.35f + gap + 0.1f}, {4, 0.2f, 0.2f});
        TransformOf(walker).SetPosition({0, 0.94f, 0});
        Walk({});
        float speed = 4.5f;
        int frames = 0;
        do {
            speed -= 9.81f * kSeconds;
            if (walker.Move({0, speed * kSeconds, 0}) & kCollidedAbove) speed = std::min(speed, 0.0f);
        } while (++frames < 60 && !(walker.GetCollisionFlags() & kCollidedBelow));
        EXPECT_LT(frames, 35) << "in the air, with " << gap << " m between them";
        beam.SetEnabled(false);
    }
}

// ---- Slopes

TEST_F(ObstacleCourse, WalksUpSlopesOnlyToItsLimit) {
    for (bool isMesh : {false, true})
        for (float degrees : {20.f, 40.f, 50.f, 70.f})
            for (float stride : {0.002f, 0.05f}) {
                SCOPED_TRACE(testing::Message() << degrees << " by " << stride << (isMesh ? " on a mesh" : ""));
                GameObject& ramp = Place({-4.5f, 0, 2});
                ramp.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90 - degrees));
                if (isMesh)
                    Add<MeshCollider>(ramp, {{"m_Mesh", &MakeGridMesh(10, 10)}});
                else
                    Add<BoxCollider>(ramp, {{"m_Size", {9, 9, 1}}, {"m_Center", {4.5f, 4.5f, 0.5f}}});
                Restart();
                Walk({0, 0, 5}, stride);
                if (degrees < 45)
                    EXPECT_NEAR(Position().z, 5, 0.05f);
                else
                    EXPECT_NEAR(Position().y, kStanding, 0.02f);
                DestroyObjectChecked(&ramp);
            }
}

TEST_F(ObstacleCourse, StandsOnAMeshOfSmallTriangles) {
    GameObject& carpet = Place({-0.5f, 1, -0.5f});
    carpet.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90));
    carpet.GetTransform()->SetLocalScale({0.05f, 0.05f, 0.05f});
    Add<MeshCollider>(carpet, {{"m_Mesh", &MakeGridMesh(21, 21)}});
    TransformOf(walker).SetPosition({0, 3, 0});
    walker.Move({0, -5, 0});
    EXPECT_THAT(Position(), IsNear({0, 1 + kStanding, 0}, 2e-3f));
}

TEST_F(ObstacleCourse, StandsStillInAPocketAtTheFootOfAHill) {
    const auto addSlope = [](float turn, float degrees) {
        AddTurnedBlock({0, 1, 2}, TurnAbout({0, 1, 0}, turn) * Uphill(degrees), {40, 1, 40}, {0, -0.5f, 0});
    };
    addSlope(-90, 10);
    addSlope(-5, 60);
    addSlope(7, 60);
    for (float x = -1; x < 1; x += 0.1f) {
        TransformOf(walker).SetPosition({x, 2 + kStanding, 0});
        walker.Move({0, -5, 0});
        for (int i = 0; i < 300; ++i) walker.Move({0, -0.0027f, 0.083f});
        EXPECT_LT(MoveOn({0, -0.0027f, 0.083f}), 1e-3f) << "from " << x;
    }
}

TEST_F(ObstacleCourse, StandsStillAtTheFootOfAHillAtAnyPace) {
    const float heights[3][5] = {{}, {0.09f, 0.22f, 0.04f, 0.18f, 0.15f}, {1.93f, 1.98f, 1.77f, 1.82f, 1.73f}};
    std::vector<Vector3f> corners;
    for (float z = 0; z < 3; ++z)
        for (float x = 0; x < 5; ++x) corners.push_back({x, heights[int(z)][int(x)], z});
    Mesh& hill = MakeGridMesh(5, 3);
    hill.SetVertices(corners);
    Add<MeshCollider>(Place({-2, 0.01f, 1}), {{"m_Mesh", &hill}});
    for (float x = -1; x < 1; x += 0.1f) {
        TransformOf(walker).SetPosition({x, 0.5f + kStanding, 0});
        for (int i = 0; i < 200; ++i) walker.Move({0, -0.003f, 0.25f});
        EXPECT_LT(MoveOn({0, -0.003f, 0.25f}), 2e-3f) << "from " << x;
    }
}

TEST_F(ObstacleCourse, GoesAlongANarrowDitchButNotUpAGully) {
    for (float degrees : {0.f, 10.f, 35.f}) {
        GameObject& ditch = Place();
        for (float side : {-1.f, 1.f}) // two banks of 50 degrees, which meet at the bottom
            AddTurnedBlock({}, TurnAbout({0, 0, 1}, 50 * side), {9, 1, 30}, {4 * side, -0.5f, 0}, &ditch);
        ditch.GetTransform()->SetRotation(Uphill(degrees));
        TransformOf(walker).SetPosition({0, 3, 0});
        for (int i = 0; i < 100; ++i) walker.Move({0, -0.05f, 0});
        EXPECT_LT(MoveOn({0, -0.05f, 0}), 1e-5f);
        const float start = Position().z;
        const uint32_t flags = Walk({0, 0, 4});
        EXPECT_NEAR(Position().z - start, degrees < 20 ? 4 : 0, 0.1f) << degrees;
        EXPECT_TRUE(degrees > 20 || flags == kCollidedBelow) << flags;
        DestroyObjectChecked(&ditch);
    }
}

TEST_F(ObstacleCourse, WalksUpACaveAlongItsWall) {
    for (float degrees : {5.f, 20.f})
        for (float lean : {2.f, 20.f}) {
            GameObject& cave = Place();
            Add<BoxCollider>(cave, {{"m_Size", {20, 1, 80}}, {"m_Center", {0, -0.5f, 0}}});
            AddTurnedBlock({1.5f, 0, 0}, TurnAbout({0, 0, 1}, lean), {1, 20, 80}, {0.5f, 0, 0}, &cave);
            cave.GetTransform()->SetRotation(Uphill(degrees));
            TransformOf(walker).SetPosition({0, 0.5f + kStanding, 0});
            Walk({3, 0, 10});
            EXPECT_GT(Position().z, 7) << degrees << " uphill, by a wall that leans over by " << lean;
            DestroyObjectChecked(&cave);
        }
}

TEST_F(ObstacleCourse, FallsAlongLeaningWallsAndTheirCorners) {
    Set(walker, {{"m_MinMoveDistance", 0.001f}});
    for (float degrees : {70.f, 89.f})
        for (bool isCorner : {false, true}) {
            GameObject& room = Place();
            for (float turn = 0; turn <= (isCorner ? 90 : 0); turn += 90) {
                const Quaternionf rotation = TurnAbout({0, 1, 0}, turn) * Uphill(degrees);
                AddTurnedBlock({}, rotation, {40, 1, 20}, {0, -0.5f, 10}, &room);
            }
            const float side = 4 / std::tan(ToKitAngle(degrees)) - 0.5f;
            TransformOf(walker).SetPosition({side, 6, side});
            walker.Move({0, -2, 0});
            EXPECT_EQ(walker.GetCollisionFlags(), kCollidedSides) << "a script would let it jump again";
            EXPECT_EQ(walker.Move({0.02f, -0.0005f, 0.02f}), kCollidedSides) << "as it begins to fall";
            for (int i = 0; i < 100; ++i) walker.Move({0, -0.2f, 0});
            EXPECT_NEAR(Position().y, kStanding, 0.01f) << degrees << (isCorner ? " in a corner" : "");
            DestroyObjectChecked(&room);
        }
}

TEST_F(ObstacleCourse, HoldsItselfOnALeaningLadder) {
    AddTurnedBlock({0, 0, 1}, Uphill(75), {1, 0.1f, 10}, {0, -0.05f, 5});
    TransformOf(walker).SetPosition({0, 3, 0.5f});
    walker.Move({0, 0, 2});
    const Vector3f start = Position();
    for (int i = 0; i < 120; ++i) walker.Move({});
    EXPECT_THAT(Position(), IsNear(start, 0.01f)) << "after two seconds";
}

TEST_F(ObstacleCourse, KeepsItsFootingWhenAScriptAimsAlongTheSlope) {
    for (float degrees : {10.f, 30.f, 44.f}) {
        GameObject& ramp = AddTurnedBlock({0, 0, 1}, Uphill(degrees), {8, 1, 30}, {0, -0.5f, 15});
        Restart();
        Walk({0, 0, 3});
        const Vector3f uphill{0, std::sin(ToKitAngle(degrees)), std::cos(ToKitAngle(degrees))};
        int falls = 0;
        for (int i = 0; i < 30; ++i) {
            const bool stands = walker.GetCollisionFlags() & kCollidedBelow;
            const Vector3f way = stands ? uphill : Vector3f{0, 0, 1};
            falls += !(walker.Move(way * 0.08f + Vector3f{0, -0.003f, 0}) & kCollidedBelow);
        }
        EXPECT_EQ(falls, 0) << "of 30 moves up " << degrees << " degrees";
        DestroyObjectChecked(&ramp);
    }
}

TEST_F(ObstacleCourse, DoesNotTrembleAtTheFootOfARockyHill) {
    const float heights[5][6] = {{0.3f, 0.29f, 0.29f, 0.3f, 0.3f, 0.29f},
                                 {0.58f, 0.31f, 0.29f, 0.3f, 0.3f, 0.3f},
                                 {1.23f, 0.74f, 0.35f, 0.31f, 0.31f, 0.3f},
                                 {1.9f, 1.4f, 1.02f, 0.79f, 0.73f, 0.87f},
                                 {2.57f, 2.06f, 1.68f, 1.45f, 1.39f, 1.54f}};
    std::vector<Vector3f> corners;
    for (int z = 0; z < 5; ++z)
        for (int x = 0; x < 6; ++x) corners.push_back({0.5f * x, heights[z][x], 0.5f * z});
    Mesh& hill = MakeGridMesh(6, 5);
    hill.SetVertices(corners);
    Add<MeshCollider>(Place({-4, 0, 1}), {{"m_Mesh", &hill}});
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.7f}, {"m_SkinWidth", 0.04f}});
    TransformOf(walker).SetPosition({-2.7f, 1.64f, 1.8f});
    for (int i = 0; i < 5; ++i) walker.Move({0, -0.1f, 0});
    Vector3f last{};
    int turns = 0;
    for (int i = 0; i < 90; ++i) {
        const Vector3f start = Position();
        walker.Move({-0.02f, -0.003f, 0.08f});
        const Vector3f way = Position() - start;
        turns += way.x * last.x + way.z * last.z < 0 && Magnitude(way) > 0.003f;
        last = way;
    }
    EXPECT_LT(turns, 5) << "it goes to and fro";
}

TEST_F(ObstacleCourse, StandsStillAtTheFootOfARoundHill) {
    constexpr int kSide = 7;
    constexpr float kCell = 0.4f, kSeconds = 1 / 60.f;
    std::vector<Vector3f> corners;
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column) {
            const float x = kCell * (column - 14), z = kCell * (row - 11); // from the top of the hill
            corners.push_back({x, std::max(0.0f, 3.7f * (1 - (x * x + z * z) / 30)), z});
        }
    Mesh& hill = MakeGridMesh(kSide, kSide);
    hill.SetVertices(corners);
    Add<MeshCollider>(Place({}), {{"m_Mesh", &hill}});
    Set(walker, {{"m_Radius", 0.34f}, {"m_Height", 1.7f}});
    TransformOf(walker).SetPosition({-5.3f, 0.94f, -3.235f});
    float speed = 0;
    int falls = 0;
    for (int i = 0; i < 150; ++i) {
        speed -= 9.81f * kSeconds;
        const bool isGrounded = walker.Move(Vector3f{3.25f, speed, 1.77f} * kSeconds) & kCollidedBelow;
        if (isGrounded) speed = 0;
        falls += !isGrounded;
    }
    EXPECT_LT(falls, 10);
}
