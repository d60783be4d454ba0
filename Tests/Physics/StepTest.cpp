// Where a character gets up steps and stairs, and where not.
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Tests/Physics/WalkingTest.h"
#include "Tests/Support/TestMeshes.h"

using ObstacleCourse = WalkingTest;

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
