// What a character jumps onto, and where it falls back.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Tests/Physics/WalkingTest.h"

using ObstacleCourse = WalkingTest;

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
