// Where a character gets through, and where not: up steps, along walls, under ceilings, on slopes and in jumps.
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Tests/Physics/WalkingTest.h"
#include "Tests/Support/TestMeshes.h"

using ObstacleCourse = WalkingTest;

// ---- Steps

TEST_F(ObstacleCourse, ClimbsStepsUpToItsOffsetAtAnyPace) {
    for (float height : {0.1f, 0.29f, 0.33f, 0.5f, 0.8f})
        for (float stride : {0.002f, 0.05f, 0.5f}) {
            SCOPED_TRACE(testing::Message() << height << " by " << stride);
            BoxCollider& step = AddBlock({0, height / 2, 6}, {4, height, 10});
            Restart();
            Walk({0, 0, 3}, stride);
            if (height < 0.3f)
                EXPECT_THAT(Position(), IsNear({0, kStanding + height, 3}, 0.02f));
            else
                EXPECT_THAT(Position(), IsNear({0, kStanding, 0.45f}, 0.04f));
            step.SetEnabled(false);
        }
}

TEST_F(ObstacleCourse, ClimbsAStepWithARoundedEdge) {
    AddBlock({0, 0.115f, 6}, {4, 0.23f, 10});
    AddBlock({0, 0.14f, 6.05f}, {4, 0.28f, 10});
    Add<CapsuleCollider>(Place({0, 0.23f, 1.05f}), {{"m_Radius", 0.05f}, {"m_Height", 4}, {"m_Direction", 0}});
    Walk({0, 0, 3}, 0.01f);
    EXPECT_THAT(Position(), IsNear({0, kStanding + 0.28f, 3}, 0.02f));
}

TEST_F(ObstacleCourse, StepsOverWhatIsThin) {
    for (float thickness : {0.f, 0.005f, 0.03f})
        for (float height : {0.04f, 0.1f, 0.2f})
            for (float stride : {0.08f, 0.6f}) {
                BoxCollider& edging = AddBlock({0, height / 2, 2}, {4, height, thickness});
                Restart();
                float highest = 0;
                for (float way = 0; way < 4; way += stride) {
                    walker.Move({0, -0.02f, stride});
                    highest = std::max(highest, Position().y - kStanding);
                }
                EXPECT_GT(Position().z, 3.5f) << thickness << " thick, " << height << " high, by " << stride;
                EXPECT_LT(highest, height + 0.01f) << thickness << " thick, " << height << " high, by " << stride;
                edging.SetEnabled(false);
            }
}

TEST_F(ObstacleCourse, ClimbsAStepExactlyAboveTheJointOfItsTwoSlabs) {
    int stopped = 0;
    for (float x = 200; x < 260; ++x)
        for (float width : {0.7f, 1.3f, 1.558f}) {
            AddBlock({x, 0, 0}, {40, 0, 40});
            BoxCollider& left = AddBlock({x - width / 2, 0.1f, 6}, {width, 0.2f, 10});
            BoxCollider& right = AddBlock({x + width / 2, 0.1f, 6}, {width, 0.2f, 10});
            TransformOf(walker).SetPosition({x, kStanding, 0});
            Walk({0, 0, 4});
            stopped += Position().z < 3.9f;
            left.SetEnabled(false);
            right.SetEnabled(false);
        }
    EXPECT_EQ(stopped, 0) << "of 180";
}

TEST_F(ObstacleCourse, ClimbsAStepAtTheUpperEndOfARamp) {
    for (float degrees : {10.f, 30.f})
        for (float joint : {0.f, 0.015f, 0.05f}) {
            GameObject& ramp = AddTurnedBlock({0, 0, 1}, Uphill(degrees), {4, 1, 2}, {0, -0.5f, 1});
            const float top = 2 * std::sin(ToKitAngle(degrees)) + 0.2f, end = 1 + 2 * std::cos(ToKitAngle(degrees));
            BoxCollider& floor = AddBlock({0, top - 0.5f, end + joint + 5}, {4, 1, 10});
            Restart();
            Walk({0, 0, 5});
            EXPECT_NEAR(Position().z, 5, 0.1f) << degrees << " with a joint of " << joint;
            DestroyObjectChecked(&ramp);
            floor.SetEnabled(false);
        }
}

TEST_F(ObstacleCourse, ClimbsAFlightOfStairsAtAnyPaceUnlessTheCeilingIsTooLow) {
    for (float i = 0; i < 8; ++i) AddBlock({0, 0.09f + 0.18f * i, 6 + 0.28f * i}, {4, 0.18f, 10});
    for (float stride : {0.05f, 0.5f}) {
        Restart();
        Walk({0, 0, 5}, stride);
        EXPECT_NEAR(Position().y, kStanding + 8 * 0.18f, 0.01f) << stride;
    }
    AddBlock({0, 2.7f, 0}, {4, 1, 10});
    Restart();
    Walk({0, 0, 5});
    EXPECT_LT(Position().z, 1);
}

TEST_F(ObstacleCourse, DoesNotClimbABookcase) {
    for (float depth : {0.02f, 0.05f, 0.1f}) { // by which each shelf stands back
        std::vector<BoxCollider*> shelves;
        for (float i = 0; i < 10; ++i)
            shelves.push_back(&AddBlock({0, 0.125f + 0.25f * i, 6 + depth * i}, {4, 0.25f, 10}));
        Restart();
        Walk({0, 0, 4});
        EXPECT_LT(Position().y, kStanding + 0.6f) << depth;
        for (BoxCollider* shelf : shelves) shelf->SetEnabled(false);
    }
}

TEST_F(ObstacleCourse, DoesNotClimbOntoTwoBenchesFromTheGapBetweenThem) {
    Set(walker, {{"m_Radius", 0.3f}});
    for (float height : {0.4f, 0.5f})
        for (float gap : {0.65f, 0.7f, 0.75f})
            for (float stride : {0.07f, 0.13f}) {
                BoxCollider& left = AddBlock({-gap / 2 - 0.3f, height / 2, 2.5f}, {0.6f, height, 3});
                BoxCollider& right = AddBlock({gap / 2 + 0.3f, height / 2, 2.5f}, {0.6f, height, 3});
                Restart();
                Walk({0, 0, 2.5f}, stride);
                EXPECT_NEAR(Position().y, kStanding, 0.01f) << height << " high, " << gap << " apart, by " << stride;
                left.SetEnabled(false);
                right.SetEnabled(false);
            }
}

TEST_F(ObstacleCourse, KeepsItsFootingOnALongThinKerb) {
    AddBlock({20, 0.05f, 0}, {100, 0.3f, 0.2f});
    for (float x = 0; x < 20; ++x) {
        TransformOf(walker).SetPosition({x, 0.2f + kStanding, -0.09f});
        for (int i = 0; i < 4; ++i) EXPECT_EQ(Walk({0.05f, 0, 0.04f}), kCollidedBelow) << x;
        EXPECT_NEAR(Position().y, 0.2f + kStanding, 2e-3f) << x;
    }
}

TEST_F(ObstacleCourse, WithoutStepsPassesCrestsAndGapsButNoKerb) {
    Set(walker, {{"m_StepOffset", 0}});
    AddTurnedBlock({0, 0, 1}, Uphill(30), {4, 1, 2}, {0, -0.5f, 1});
    AddBlock({0, 0.5f, 3.73f}, {4, 1, 2});
    AddBlock({0, 0.5f, 4.75f + 5}, {4, 1, 10});
    AddBlock({0, 1.02f, 8}, {4, 0.04f, 2});
    Walk({0, 0, 9});
    EXPECT_THAT(Position(), IsNear({0, 1 + kStanding, 7 - 0.21f}, 0.02f));
}

TEST_F(ObstacleCourse, ClimbsAStepWithAChamferedEdge) {
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.8f}, {"m_SkinWidth", 0.03f}, {"m_SlopeLimit", 40}});
    for (float height : {0.15f, 0.2f, 0.25f})
        for (float chamfer : {0.01f, 0.02f, 0.04f})
            for (float stride : {0.025f, 0.07f}) {
                const float profile[4][2] = {{0, 1}, {height - chamfer, 1}, {height, 1 + chamfer}, {height, 9}};
                std::vector<Vector3f> corners;
                for (const auto& [y, z] : profile)
                    for (float x : {-2.f, 2.f}) corners.push_back({x, y, z});
                Mesh& step = MakeGridMesh(2, 4);
                step.SetVertices(corners);
                GameObject& stone = Place({});
                Add<MeshCollider>(stone, {{"m_Mesh", &step}});
                TransformOf(walker).SetPosition({0, 0.94f, 0});
                Walk({0, 0, 3}, stride);
                EXPECT_NEAR(Position().z, 3, 0.1f) << height << " high, chamfered by " << chamfer << ", by " << stride;
                DestroyObjectChecked(&stone);
            }
}

TEST_F(ObstacleCourse, ClimbsOpenStairsAlsoIfItWalksAndFallsInTwoMoves) {
    constexpr float kSeconds = 1 / 60.f;
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.8f}, {"m_SkinWidth", 0.03f}});
    for (float joint : {0.f, 0.01f, 0.03f})
        for (float pace : {1.f, 1.5f, 2.5f}) {
            std::vector<BoxCollider*> treads;
            for (float i = 0; i < 10; ++i)
                treads.push_back(&AddBlock({0, 0.18f + 0.2f * i, 1.14f + (0.28f + joint) * i}, {2, 0.04f, 0.28f}));
            treads.push_back(&AddBlock({0, 2.18f, 1 + (0.28f + joint) * 10 + 5}, {2, 0.04f, 10}));
            TransformOf(walker).SetPosition({0, 0.94f, 0.3f});
            float speed = 0;
            for (float way = 0; way < 5; way += pace * kSeconds) {
                walker.Move({0, 0, pace * kSeconds});
                speed -= 9.81f * kSeconds;
                if (walker.Move({0, speed * kSeconds, 0}) & kCollidedBelow) speed = 0;
            }
            EXPECT_NEAR(Position().y, 2.2f + 0.93f, 0.02f) << "with joints of " << joint << " at " << pace << " m/s";
            for (BoxCollider* tread : treads) tread->SetEnabled(false);
        }
}

TEST_F(ObstacleCourse, StandsWhereItStopsOnOpenStairs) {
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.8f}, {"m_SkinWidth", 0.03f}});
    for (float i = 0; i < 10; ++i) // with joints of 3 cm
        AddBlock({0, 0.23f + 0.25f * i, 1.125f + 0.28f * i}, {2, 0.04f, 0.25f});
    for (float stop = 0.8f; stop < 1.4f; stop += 0.02f) {
        TransformOf(walker).SetPosition({0, 0.94f, 0.4f});
        while (Position().z < stop) walker.Move({0, -0.003f, 0.025f});
        const Vector3f place = Position();
        for (int i = 0; i < 30; ++i) walker.Move({0, -0.003f, 0});
        EXPECT_NEAR(Position().z, place.z, 0.02f) << "it slips back from " << stop;
    }
}

TEST_F(ObstacleCourse, CrossesAGapThatIsNarrowerThanItselfAlsoIfItWalksAndFallsInTwoMoves) {
    constexpr float kSeconds = 1 / 60.f;
    ground.SetEnabled(false);
    Set(walker, {{"m_Radius", 0.3f}, {"m_SkinWidth", 0.03f}});
    AddBlock({0, -1, -4}, {8, 2, 10}); // up to z = 1
    for (float gap : {0.3f, 0.5f, 0.55f, 0.6f, 0.65f})
        for (float pace : {1.f, 1.5f, 2.5f, 4.f}) {
            BoxCollider& farSide = AddBlock({0, -1, 6 + gap}, {8, 2, 10});
            TransformOf(walker).SetPosition({0, kStanding, 0.5f});
            float speed = 0;
            for (float way = 0; way < 3; way += pace * kSeconds) {
                walker.Move({0, 0, pace * kSeconds});
                speed -= 9.81f * kSeconds;
                if (walker.Move({0, speed * kSeconds, 0}) & kCollidedBelow) speed = 0;
            }
            EXPECT_NEAR(Position().z, 3.5f, 0.2f) << "over a gap of " << gap << " at " << pace << " m/s";
            farSide.SetEnabled(false);
        }
}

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

// ---- Jumps

TEST_F(ObstacleCourse, IsNotThrownUpByTheEdgeOfACrateThatItJumpsAt) {
    constexpr float kSeconds = 1 / 60.f, kGravity = 9.81f;
    AddBlock({0, 0.45f, 6}, {4, 0.9f, 10}); // from z = 1 on
    for (float start : {-0.2f, 0.f, 0.1f, 0.2f, 0.3f, 0.4f}) {
        TransformOf(walker).SetPosition({0, kStanding, start});
        float speed = 4.7f, highest = 0;
        for (int i = 0; i < 60; ++i) {
            speed = walker.GetCollisionFlags() & kCollidedBelow && i > 0 ? 0 : speed - kGravity * kSeconds;
            const float before = Position().y;
            walker.Move({0, speed * kSeconds, 4 * kSeconds});
            EXPECT_LT(Position().y - before, 0.1f) << "in one frame, from " << start;
            highest = std::max(highest, Position().y - kStanding);
        }
        EXPECT_LT(highest, 1.15f) << "higher than it jumps, from " << start;
    }
}

TEST_F(ObstacleCourse, IsNotOnTheGroundWhileItRisesBeforeAWall) {
    AddBlock({0, 1, 3}, {4, 2, 1});
    AddBlock({0, 2 + 2.2f + 0.5f, 3}, {4, 1, 1}); // with a window
    Set(walker, {{"m_Radius", 0.25f}, {"m_SkinWidth", 0.03f}});
    TransformOf(walker).SetPosition({0, 1.6f + 1.03f, 2});
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(walker.Move({0, 0.005f, 0.05f}) & kCollidedBelow, 0u) << Position().y - 1.03f;
}

TEST_F(ObstacleCourse, DoesNotStandOnASteepHillThatItJumpsAgainstHighUp) {
    AddTurnedBlock({0, 900, 0}, Uphill(60), {40, 1, 20}, {0, -0.5f, 0});
    TransformOf(walker).SetPosition({0, 900.6f, -1});
    for (int i = 0; i < 20; ++i) EXPECT_EQ(walker.Move({0, 0.07f, 0.1f}) & kCollidedBelow, 0u) << i;
}

TEST_F(ObstacleCourse, JumpsBesideAWallThatLeansOverIt) {
    for (float degrees : {2, 10, 30}) {
        GameObject& wall = AddTurnedBlock({2.5f, 0, 0}, TurnAbout({0, 0, 1}, degrees), {1, 20, 10}, {});
        Restart();
        Walk({3, 0, 0}); // up to the wall
        for (int i = 0; i < 20; ++i) walker.Move({0, 0.05f, 0});
        EXPECT_GT(Position().y, kStanding + 0.7f) << "below a wall that leans by " << degrees << " degrees";
        EXPECT_EQ(walker.GetCollisionFlags() & kCollidedAbove, 0u) << degrees;
        DestroyObjectChecked(&wall);
    }
}

TEST_F(ObstacleCourse, JumpsUpStairsWithoutStuttering) {
    for (float i = 0; i < 20; ++i) AddBlock({0, 0.125f + 0.25f * i, 6 + 0.28f * i}, {4, 0.25f, 10});
    float speed = 0; // upwards, in m/s
    for (int frame = 0; frame < 120; ++frame) {
        speed = walker.GetCollisionFlags() & kCollidedBelow ? 5 : speed - 9.81f / 60;
        const float start = Position().z;
        walker.Move({0, speed / 60, 5.0f / 60});
        EXPECT_GT(Position().z - start, 0.4f * 5 / 60) << "in frame " << frame;
    }
}

TEST_F(ObstacleCourse, JumpsBetweenAWallAndALeaningTree) {
    AddBlock({1, 2, 0}, {1, 6, 20});
    GameObject& tree = Place({-0.7f, 0, 2});                     // 0.9 m from the wall
    tree.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -10)); // leans over it
    Add<CapsuleCollider>(tree, {{"m_Radius", 0.3f}, {"m_Height", 8}});
    TransformOf(walker).SetPosition({-0.1f, kStanding, 0});
    Walk({0, 0, 5});
    float speed = 5;
    for (int i = 0; i < 30; ++i) walker.Move({0, (speed -= 0.16f) / 60, 0});
    EXPECT_GT(Position().y, kStanding + 1);
}

TEST_F(ObstacleCourse, JumpsAtAWallThatLeansAwayAlsoIfItWalksAndRisesInTwoMoves) {
    constexpr float kSeconds = 1 / 60.f;
    for (float degrees : {0.f, 1.f, 3.f, 10.f}) {
        GameObject& wall = AddTurnedBlock({0, 0, 1}, Uphill(-degrees), {40, 12, 1}, {0, 0, 0.5f});
        Restart();
        Walk({0, 0, 1});
        float speed = 4.5f, highest = 0;
        for (int i = 0; i < 30; ++i) {
            walker.Move({0, 0, 4 * kSeconds});
            walker.Move({0, speed * kSeconds, 0});
            speed -= 9.81f * kSeconds;
            highest = std::max(highest, Position().y - kStanding);
        }
        EXPECT_GT(highest, 0.9f) << "at a wall that leans away by " << degrees << " degrees";
        DestroyObjectChecked(&wall);
    }
}

TEST_F(ObstacleCourse, LeavesTheGroundAtAKerbWhenAJumpAndTheWayAreMovesOfTheirOwn) {
    AddBlock({0, 0.25f, 6}, {10, 0.5f, 10});
    Walk({0, 0, 1});
    walker.Move({0, 0.08f, 0});
    EXPECT_FALSE(walker.Move({0, 0, 0.08f}) & kCollidedBelow);
}

TEST_F(ObstacleCourse, IsNotPulledUpAFenceThatItsToeBrushes) {
    for (const float height : {0.3f, 0.6f, 0.9f, 1.2f}) AddBlock({0, height, 3}, {10, 0.1f, 0.04f});
    Set(walker, {{"m_Radius", 0.3f}, {"m_Height", 1.7f}, {"m_SkinWidth", 0.04f}});
    for (float sole = 0.6f; sole < 0.7f; sole += 0.005f) {
        TransformOf(walker).SetPosition({0, sole + 0.89f, 2.63f});
        walker.Move({0, -0.05f, 0.08f});
        const float height = Position().y;
        walker.Move({0, -0.003f, 0.08f});
        EXPECT_LT(Position().y - height, 0.32f) << "from " << sole;
    }
}

TEST_F(ObstacleCourse, JumpsFromAnyPlaceOfAStaircaseThatItRunsUp) {
    constexpr float kStride = 4 / 60.f;
    Set(walker, {{"m_Radius", 0.35f}, {"m_SkinWidth", 0.04f}});
    for (float i = 0; i < 15; ++i) AddBlock({0, 0.17f * (i + 0.5f), 21 + 0.3f * i}, {4, 0.17f, 40});
    int lost = 0;
    for (int frames = 20; frames < 80; ++frames) {
        Restart();
        for (int i = 0; i < frames; ++i) walker.Move({0, -0.003f, kStride});
        lost += (walker.Move({0, 0.075f, kStride}) & kCollidedBelow) != 0;
    }
    EXPECT_EQ(lost, 0) << "of 60 jumps";
}

/// A character of 1.8 m who jumps at things that he doesn't get onto. He has to fall back, instead of hanging there by
/// the toe.
struct FallingBack : ObstacleCourse {
    static constexpr float kFloor = 0.94f; // his centre's height on it
    static constexpr float kPace = 4;      // m/s
    static constexpr int kAllTheWay = 120;

    /// Jumps up to 1 m high, and presses on for a number of frames. Returns how high he is two seconds later.
    float Jump(float start, int framesOfWay = kAllTheWay, const Vector3f& direction = {0, 0, 1}) {
        constexpr float kSeconds = 1 / 60.f;
        TransformOf(walker).SetPosition(direction * start + Vector3f{0, kFloor, 0});
        float speed = 4.5f;
        for (int i = 0; i < kAllTheWay; ++i) {
            speed -= 9.81f * kSeconds;
            const Vector3f way = direction * (i < framesOfWay ? kPace : 0);
            if (walker.Move((way + Vector3f{0, speed, 0}) * kSeconds) & (kCollidedBelow | kCollidedAbove)) speed = 0;
        }
        return Position().y - kFloor;
    }
    void SetUp() override { Set(walker, {{"m_Radius", 0.35f}, {"m_Height", 1.8f}, {"m_SkinWidth", 0.04f}}); }
};

TEST_F(FallingBack, FromATableThatItGivesUp) {
    AddBlock({0, 0.45f, 2}, {6, 0.9f, 1});
    EXPECT_NEAR(Jump(0.9f, 9), 0, 0.01f);
}

TEST_F(FallingBack, FromATableBelowALowCeiling) {
    AddBlock({0, 0.375f, 2}, {6, 0.75f, 1});
    for (float height : {2.4f, 2.5f}) {
        BoxCollider& ceiling = AddBlock({0, height + 0.1f, 0}, {20, 0.2f, 20});
        EXPECT_NEAR(Jump(0.4f), 0, 0.01f) << "below a ceiling of " << height;
        ceiling.SetEnabled(false);
    }
}

TEST_F(FallingBack, FromTheCornerOfTwoCountersBelowALowCeiling) {
    AddBlock({0, 0.45f, 1}, {8, 0.9f, 1});
    AddBlock({1, 0.45f, 0}, {1, 0.9f, 8});
    AddBlock({0, 2.6f, 0}, {20, 0.2f, 20});
    EXPECT_NEAR(Jump(-0.5f, 20, Vector3f{1, 0, 1} * std::sqrt(0.5f)), 0, 0.01f);
}

TEST_F(FallingBack, FromALedgeThatIsTooNarrowToStandOn) {
    AddBlock({0, 3, 2}, {20, 6, 1});
    for (float width : {0.02f, 0.05f, 0.08f}) {
        BoxCollider& ledge = AddBlock({0, 0.4f, 1.5f - width / 2}, {6, 0.8f, width});
        EXPECT_NEAR(Jump(0.2f), 0, 0.01f) << "from a ledge of " << width;
        ledge.SetEnabled(false);
    }
}

TEST_F(FallingBack, FromACrateWhoseFaceLeansBack) {
    for (float degrees : {5.f, 10.f, 20.f}) {
        GameObject& crate = AddTurnedBlock({0, 0.9f, 1}, Uphill(-degrees), {3, 0.5f, 3}, {0, -0.25f, 1.5f});
        for (int framesOfWay = 1; framesOfWay < 20; ++framesOfWay) {
            const float height = Jump(0.4f, framesOfWay);
            EXPECT_TRUE(height < 0.01f || height > 0.75f)
                << height << " after " << framesOfWay << " frames, at " << degrees << " degrees";
        }
        DestroyObjectChecked(&crate);
    }
}

TEST_F(FallingBack, FromAWallThatIsTooHighForIt) {
    for (float top : {1.3f, 1.35f, 1.38f}) {
        BoxCollider& wall = AddBlock({0, top / 2, 2}, {6, top, 1});
        EXPECT_NEAR(Jump(0.5f), 0, 0.01f) << "from a wall of " << top;
        wall.SetEnabled(false);
    }
}
