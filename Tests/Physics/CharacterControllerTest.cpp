#include "Runtime/Physics/CharacterController.h"
#include "Platform/Physics/Controller.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/ControllerColliderHit.h"
#include "Tests/Physics/PhysicsTest.h"
#include "Tests/Support/TestMeshes.h"

using PhysicsKit::kCollidedAbove, PhysicsKit::kCollidedBelow, PhysicsKit::kCollidedSides;

namespace {
constexpr float kStanding = 1.08f; // height of its centre over the ground: half its own height, and the skin width

struct Feeler : UlmarEngine::ScriptBehaviour {
    using Hit = Script::Ref<UlmarEngine::ControllerColliderHit>;
    static void Describe(Script::Description<Feeler>& type) {
        type.Class<ScriptBehaviour>("Feeler");
        type.Method("OnControllerColliderHit", &Feeler::OnControllerColliderHit);
        type.Method("OnTriggerEnter", &Feeler::OnTriggerEnter);
    }
    void OnControllerColliderHit(Hit hit) {
        hits.push_back(hit);
        if (react) react();
    }
    void OnTriggerEnter() { ++triggers; }
    std::vector<Hit> hits;
    std::function<void()> react;
    int triggers = 0;
};

struct Walking : PhysicsTest {
    static BoxCollider& AddBlock(const Vector3f& center, const Vector3f& size) {
        return Add<BoxCollider>(Place(center), {{"m_Size", {size.x, size.y, size.z}}});
    }
    Script::Ref<Feeler> AddFeeler() {
        return Wrap<UlmarEngine::GameObject>(walker.GetGameObject())->AddComponent<Feeler>();
    }
    /// Moves in strides, each a little downwards as if by gravity. Returns the flags of the last move.
    uint32_t Walk(const Vector3f& way, float stride = 0.05f) {
        const int count = int(Magnitude(way) / stride + 0.5f);
        for (int i = 0; i < count; ++i) walker.Move(way / float(count) + Vector3f{0, -0.02f, 0});
        return walker.GetCollisionFlags();
    }
    Vector3f Position() const { return TransformOf(walker).GetPosition(); }
    void Restart() { TransformOf(walker).SetPosition({0, kStanding, 0}); }

    BoxCollider& ground = AddGround();
    CharacterController& walker = Add<CharacterController>(Place({0, kStanding, 0}), {{"m_Radius", 0.5f}});
};
} // namespace

TEST_F(Walking, StopsASkinAwayFromFloorsAndCeilingsHoweverFastItGoes) {
    AddBlock({0, 5, 0}, {4, 0, 4});
    EXPECT_EQ(walker.Move({0, 1, 0}), 0u);
    EXPECT_EQ(walker.Move({0, 500, 0}), kCollidedAbove);
    EXPECT_NEAR(Position().y, 5 - kStanding, 2e-3f);
    EXPECT_EQ(walker.Move({0, -500, 0}), kCollidedBelow);
    EXPECT_EQ(Walk({30, 0, 40}), kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({30, kStanding, 40}, 5e-3f));
    EXPECT_EQ(Cast({30, 1, 0}, {0, 0, 1}).collider, &walker);
}

TEST_F(Walking, SlidesAlongAWallAndRestsInACorner) {
    AddBlock({2.5f, 2, 0}, {1, 4, 40});
    AddBlock({0, 2, 10.5f}, {40, 4, 1});
    EXPECT_EQ(Walk({5, 0, 5}), kCollidedSides | kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({1.42f, kStanding, 5}, 0.01f));
    Walk({10, 0, 10});
    EXPECT_THAT(Position(), IsNear({1.42f, kStanding, 9.42f}, 0.01f));
    Walk({-3, 0, 0});
    EXPECT_THAT(Position(), IsNear({-1.58f, kStanding, 9.42f}, 0.01f));
}

TEST_F(Walking, ClimbsStepsUpToItsOffsetAtAnyPace) {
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

TEST_F(Walking, ClimbsAStepWithARoundedEdge) {
    AddBlock({0, 0.115f, 6}, {4, 0.23f, 10});
    AddBlock({0, 0.14f, 6.05f}, {4, 0.28f, 10});
    Add<CapsuleCollider>(Place({0, 0.23f, 1.05f}), {{"m_Radius", 0.05f}, {"m_Height", 4}, {"m_Direction", 0}});
    Walk({0, 0, 3}, 0.01f);
    EXPECT_THAT(Position(), IsNear({0, kStanding + 0.28f, 3}, 0.02f));
}

TEST_F(Walking, ClimbsAFlightOfStairsAtAnyPaceUnlessTheCeilingIsTooLow) {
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

TEST_F(Walking, PassesUnderALintelThatHardlyClearsItsHead) {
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

TEST_F(Walking, StepsOverWhatIsThin) {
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

TEST_F(Walking, ClimbsAKerbWhileItPressesAgainstAWall) {
    AddBlock({0, 0.075f, 6}, {8, 0.15f, 10});
    for (const auto& [height, degrees] : {std::pair(0.4f, 0), {0.75f, 0}, {1.f, 0}, {3.f, 0}, {3.f, 2}}) {
        GameObject& wall = Place({1, 0, 0});
        wall.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, float(-degrees))); // leans away from it
        Add<BoxCollider>(wall, {{"m_Size", {0.4f, height, 40}}, {"m_Center", {0.2f, height / 2, 0}}});
        Restart();
        Walk({2, 0, 4});
        EXPECT_NEAR(Position().z, 4, 0.1f) << "beside a wall of " << height << ", leaning by " << degrees;
        DestroyObjectChecked(&wall);
    }
}

TEST_F(Walking, ClimbsAKerbWhileItPressesAgainstAMesh) {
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

TEST_F(Walking, ClimbsAStepAtTheUpperEndOfARamp) {
    for (float degrees : {10.f, 30.f}) {
        GameObject& ramp = Place({0, 0, 1});
        ramp.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -degrees));
        Add<BoxCollider>(ramp, {{"m_Size", {4, 1, 2}}, {"m_Center", {0, -0.5f, 1}}});
        const float top = 2 * std::sin(ToKitAngle(degrees)) + 0.25f, end = 1 + 2 * std::cos(ToKitAngle(degrees));
        BoxCollider& floor = AddBlock({0, top - 0.5f, end + 5}, {4, 1, 10});
        Restart();
        Walk({0, 0, 5});
        EXPECT_NEAR(Position().z, 5, 0.1f) << degrees;
        DestroyObjectChecked(&ramp);
        floor.SetEnabled(false);
    }
}

TEST_F(Walking, PassesObliquelyUnderALintelWhenItsStepIsHigherThanItsRadius) {
    AddBlock({0, 2.2f + 0.5f, 3}, {80, 1, 1});
    Set(walker, {{"m_Radius", 0.2f}, {"m_StepOffset", 0.5f}});
    for (float angle : {0.f, 60.f}) {
        Restart();
        Walk({5 * std::tan(ToKitAngle(angle)), 0, 5}, 0.1f);
        EXPECT_NEAR(Position().z, 5, 0.1f) << angle;
    }
}

TEST_F(Walking, PassesADoorFrameBesideAJointInTheFloor) {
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

TEST_F(Walking, ComesBackFromWhereASlopingCeilingStopsIt) {
    const auto addSlope = [](float height, float thickness) -> GameObject& {
        GameObject& slope = Place({0, height, 1});
        slope.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -17));
        Add<BoxCollider>(slope, {{"m_Size", {4, std::abs(thickness), 4}}, {"m_Center", {0, thickness / 2, 2}}});
        return slope;
    };
    addSlope(0, -1);
    for (float height = 2.1f; height < 2.3f; height += 0.02f) {
        GameObject& ceiling = addSlope(height, 0.2f);
        Restart();
        Walk({0, 0, 4});
        Walk({0, 0, -4});
        EXPECT_LT(Position().z, 0.7f) << "below a ceiling at " << height;
        DestroyObjectChecked(&ceiling);
    }
}

TEST_F(Walking, WalksUpSlopesOnlyToItsLimit) {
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

TEST_F(Walking, FallsAlongLeaningWallsAndTheirCorners) {
    Set(walker, {{"m_MinMoveDistance", 0.001f}});
    for (float degrees : {70.f, 89.f})
        for (bool isCorner : {false, true}) {
            GameObject& room = Place();
            for (float turn = 0; turn <= (isCorner ? 90 : 0); turn += 90) {
                GameObject& wall = Place({}, &room);
                wall.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, turn) * TurnAbout({1, 0, 0}, -degrees));
                Add<BoxCollider>(wall, {{"m_Size", {40, 1, 20}}, {"m_Center", {0, -0.5f, 10}}});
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

TEST_F(Walking, DoesNotStandOnASteepHillThatItJumpsAgainstHighUp) {
    GameObject& hill = Place({0, 900, 0});
    hill.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -60));
    Add<BoxCollider>(hill, {{"m_Size", {40, 1, 20}}, {"m_Center", {0, -0.5f, 0}}});
    TransformOf(walker).SetPosition({0, 900.6f, -1});
    for (int i = 0; i < 20; ++i) EXPECT_EQ(walker.Move({0, 0.07f, 0.1f}) & kCollidedBelow, 0u) << i;
}

TEST_F(Walking, HoldsItselfOnALeaningLadder) {
    GameObject& ladder = Place({0, 0, 1});
    ladder.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -75));
    Add<BoxCollider>(ladder, {{"m_Size", {1, 0.1f, 10}}, {"m_Center", {0, -0.05f, 5}}});
    TransformOf(walker).SetPosition({0, 3, 0.5f});
    walker.Move({0, 0, 2});
    const Vector3f start = Position();
    for (int i = 0; i < 120; ++i) walker.Move({});
    EXPECT_THAT(Position(), IsNear(start, 0.01f)) << "after two seconds";
}

TEST_F(Walking, StandsStillInAPocketAtTheFootOfAHill) {
    const auto addSlope = [](float turn, float degrees) {
        GameObject& slope = Place({0, 1, 2});
        slope.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, turn) * TurnAbout({1, 0, 0}, -degrees));
        Add<BoxCollider>(slope, {{"m_Size", {40, 1, 40}}, {"m_Center", {0, -0.5f, 0}}});
    };
    addSlope(-90, 10);
    addSlope(-5, 60);
    addSlope(7, 60);
    for (float x = -1; x < 1; x += 0.1f) {
        TransformOf(walker).SetPosition({x, 2 + kStanding, 0});
        walker.Move({0, -5, 0});
        for (int i = 0; i < 300; ++i) walker.Move({0, -0.0027f, 0.083f});
        const Vector3f rest = Position();
        walker.Move({0, -0.0027f, 0.083f});
        EXPECT_THAT(Position(), IsNear(rest, 1e-3f)) << "it trembles, from " << x;
    }
}

TEST_F(Walking, DoesNotRunIntoTheTilesThatItWalksOn) {
    for (float z = 0; z < 22; ++z)
        for (float x = -1; x < 2; ++x) AddBlock({x, 0.5f, z}, {1, 1, 1});
    const auto feeler = AddFeeler();
    TransformOf(walker).SetPosition({0.1f, 1 + kStanding, 0});
    for (int i = 0; i < 240; ++i) walker.Move({0, -0.0027f, 0.0833f}); // 5 m/s at 60 frames a second
    for (const auto& hit : feeler->hits) EXPECT_LT(hit->moveDirection().y, -0.3f) << "at " << hit->point().z;
}

TEST_F(Walking, StandsOnAMeshOfSmallTriangles) {
    GameObject& carpet = Place({-0.5f, 1, -0.5f});
    carpet.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90));
    carpet.GetTransform()->SetLocalScale({0.05f, 0.05f, 0.05f});
    Add<MeshCollider>(carpet, {{"m_Mesh", &MakeGridMesh(21, 21)}});
    TransformOf(walker).SetPosition({0, 3, 0});
    walker.Move({0, -5, 0});
    EXPECT_THAT(Position(), IsNear({0, 1 + kStanding, 0}, 2e-3f));
}

TEST_F(Walking, KeepsItsFootingOnALongThinKerb) {
    AddBlock({20, 0.05f, 0}, {100, 0.3f, 0.2f});
    for (float x = 0; x < 20; ++x) {
        TransformOf(walker).SetPosition({x, 0.2f + kStanding, -0.09f});
        for (int i = 0; i < 4; ++i) EXPECT_EQ(Walk({0.05f, 0, 0.04f}), kCollidedBelow) << x;
        EXPECT_NEAR(Position().y, 0.2f + kStanding, 2e-3f) << x;
    }
}

TEST_F(Walking, WithoutStepsPassesCrestsAndGapsButNoKerb) {
    Set(walker, {{"m_StepOffset", 0}});
    GameObject& ramp = Place({0, 0, 1});
    ramp.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -30));
    Add<BoxCollider>(ramp, {{"m_Size", {4, 1, 2}}, {"m_Center", {0, -0.5f, 1}}});
    AddBlock({0, 0.5f, 3.73f}, {4, 1, 2});
    AddBlock({0, 0.5f, 4.75f + 5}, {4, 1, 10});
    AddBlock({0, 1.02f, 8}, {4, 0.04f, 2});
    Walk({0, 0, 9});
    EXPECT_THAT(Position(), IsNear({0, 1 + kStanding, 7 - 0.21f}, 0.02f));
}

TEST_F(Walking, GoesAlongANarrowDitchButNotUpAGully) {
    for (float degrees : {0.f, 10.f, 35.f}) {
        GameObject& ditch = Place({0, 0, 0});
        for (float side : {-1.f, 1.f}) { // two banks of 50 degrees, which meet at the bottom
            GameObject& bank = Place({0, 0, 0}, &ditch);
            bank.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, 50 * side));
            Add<BoxCollider>(bank, {{"m_Size", {9, 1, 30}}, {"m_Center", {4 * side, -0.5f, 0}}});
        }
        ditch.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -degrees));
        TransformOf(walker).SetPosition({0, 3, 0});
        for (int i = 0; i < 100; ++i) walker.Move({0, -0.05f, 0});
        const Vector3f rest = Position();
        walker.Move({0, -0.05f, 0});
        EXPECT_THAT(Position(), IsNear(rest, 1e-5f)) << "it trembles";
        const float start = Position().z;
        const uint32_t flags = Walk({0, 0, 4});
        EXPECT_NEAR(Position().z - start, degrees < 20 ? 4 : 0, 0.1f) << degrees;
        EXPECT_TRUE(degrees > 20 || flags == kCollidedBelow) << flags;
        DestroyObjectChecked(&ditch);
    }
}

TEST_F(Walking, RidesALiftAndIsPushedByADoorButNotThroughAWall) {
    BoxCollider& lift = AddBlock({0, 0, 0}, {4, 0, 4});
    for (int i = 1; i <= 100; ++i) {
        TransformOf(lift).SetPosition({0, 0.05f * float(i), 0});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_THAT(Position(), IsNear({0, 5 + kStanding, 0}, 2e-3f));

    AddBlock({0, 6, 1.5f}, {4, 4, 0.2f}); // leaves it room for 0.82 m
    BoxCollider& door = AddBlock({0, 6, -1}, {4, 2, 0});
    for (int i = 1; i <= 30; ++i) {
        TransformOf(door).SetPosition({0, 6, -1 + 0.05f * float(i)});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_THAT(Position(), IsNear({0, 5 + kStanding, 0.82f}, 2e-3f));
}

TEST_F(Walking, IsPushedByADoorEvenAgainstALooseThing) {
    BoxCollider& door = AddBlock({-1.1f, 1, 0}, {1, 2, 2});
    Add<Rigidbody>(*door.GetGameObject(), {{"m_IsKinematic", true}});
    GameObject& ball = Place({1.2f, 0.3f, 0});
    Add<SphereCollider>(ball, {{"m_Radius", 0.3f}});
    Add<Rigidbody>(ball, {{"m_Mass", 2}});
    for (int i = 0; i < 100; ++i) {
        TransformOf(door).SetPosition({-1.1f + 0.02f * float(i), 1, 0});
        Step();
        walker.Move({0, -0.02f, 0});
    }
    const float face = TransformOf(door).GetPosition().x + 0.5f;
    EXPECT_GT(Position().x, face + 0.5f);
}

TEST_F(Walking, IsPushedAlongAWallByADoorThatOpensTowardsIt) {
    AddBlock({2, 2, 0}, {1, 4, 20}); // the corridor's wall; the door's hinge is in the other one
    GameObject& hinge = Place({0, 0, 0});
    GameObject& leaf = Place({0, 1, 0.5f});
    leaf.GetTransform()->SetParent(hinge.GetTransform(), SetParentMode::KeepWorldPose);
    Add<BoxCollider>(leaf, {{"m_Size", {0.05f, 2, 1}}});
    Add<Rigidbody>(hinge, {{"m_IsKinematic", true}});
    walker.SetRadius(0.35f);
    TransformOf(walker).SetPosition({0.7f, kStanding, 0.6f});
    for (int degrees = 0; degrees <= 90; ++degrees) {
        hinge.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, float(degrees)));
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_LT(Position().z, -0.35f); // the door has come to stand along x
}

TEST_F(Walking, IsNotStoppedByCollidersThatItCarries) {
    Add<CapsuleCollider>(*walker.GetGameObject(), {{"m_Height", 2}});
    Add<BoxCollider>(Place({0, kStanding, 0.6f}, walker.GetGameObject()));
    EXPECT_EQ(Walk({0, 0, 2}), kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({0, kStanding, 2}, 5e-3f));
}

TEST_F(Walking, IsNotPushedByCollidersThatAScriptMovesAlong) {
    const BoxCollider &hitBox = AddBlock({}, {1, 1, 1}), &rucksack = AddBlock({}, {0.4f, 0.4f, 0.4f});
    for (int i = 0; i < 40; ++i) {
        TransformOf(hitBox).SetPosition(Position());
        TransformOf(rucksack).SetPosition(Position() - Vector3f{0, 0, 0.5f});
        walker.Move({0, -0.02f, 0.05f});
    }
    EXPECT_THAT(Position(), IsNear({0, kStanding, 2}, 5e-3f));
}

TEST_F(Walking, PassesTriggersAndIgnoredLayersButNotOtherControllers) {
    const auto feeler = AddFeeler();
    AddBlock({0, 1, 2}, {2, 2, 1}).SetIsTrigger(true);
    AddBlock({0, 1, 4}, {2, 2, 1}).GetGameObject()->SetLayer(3);
    Set(GetPhysicsManager(), {{"m_LayerCollisionMatrix", std::vector{~(1u << 3)}}});
    Add<CharacterController>(Place({0, kStanding, 8}), {{"m_Radius", 0.5f}});
    for (int i = 0; i < 100; ++i) {
        walker.Move({0, 0, 0.1f});
        Set(walker, {{"m_Height", 2 - 0.001f * float(i)}}); // as an animation does while it ducks
        Step();
    }
    EXPECT_NEAR(Position().z, 8 - 1.08f, 0.01f);
    EXPECT_EQ(feeler->triggers, 1);
    for (const auto& hit : feeler->hits) EXPECT_EQ(hit->collider()->GetInstanceID(), ground.GetInstanceID());
}

TEST_F(Walking, RunsIntoABallThatReachesUnderIt) {
    const auto feeler = AddFeeler();
    const auto& ball = Add<SphereCollider>(Place({0.05f, 0.25f, 1}), {{"m_Radius", 0.25f}});
    EXPECT_EQ(Walk({0, 0, 0.5f}), kCollidedSides | kCollidedBelow);
    const auto isBall = [&](const Feeler::Hit& hit) {
        return hit->collider()->GetInstanceID() == ball.GetInstanceID();
    };
    const auto hit = std::ranges::find_if(feeler->hits, isBall);
    ASSERT_NE(hit, feeler->hits.end());
    EXPECT_NEAR((*hit)->moveDirection().z, 1, 1e-3f);
    EXPECT_LT(feeler->hits.back()->moveDirection().y, -0.3f);
    EXPECT_NEAR(feeler->hits.back()->normal().y, 1, 1e-3f) << "scripts look for the ground in these hits, too";
    for (float stride : {0.2f, 0.6f}) {
        Walk({0, 0, 0.6f}, stride);
        EXPECT_NEAR(Position().y, kStanding, 0.01f) << "it stepped onto the ball, which is higher than its step offset";
    }
    Restart();
    feeler->hits.clear();
    walker.Move({0, -0.02f, 0.6f});
    EXPECT_EQ(std::ranges::count_if(feeler->hits, isBall), 1) << "a script would push it several times in a frame";
}

TEST_F(Walking, TellsScriptsOfHitsAndSurvivesAHandlerThatDisablesIt) {
    const BoxCollider& wall = AddBlock({2.5f, 2, 0}, {1, 4, 40});
    const auto feeler = AddFeeler();
    walker.Move({3, -1, 0});
    ASSERT_EQ(feeler->hits.size(), 2u);
    const auto& hit = feeler->hits[0];
    EXPECT_EQ(hit->controller()->GetInstanceID(), walker.GetInstanceID());
    EXPECT_EQ(hit->collider()->GetInstanceID(), wall.GetInstanceID());
    EXPECT_NEAR(hit->point().x, 2, 1e-3f);
    EXPECT_NEAR(hit->normal().x, -1, 1e-3f);
    EXPECT_NEAR(hit->moveDirection().x, 1, 1e-3f);
    EXPECT_NEAR(feeler->hits[1]->normal().y, 1, 1e-3f);

    Restart();
    feeler->react = [&] { walker.SetEnabled(false); };
    EXPECT_EQ(walker.Move({3, -1, 0}), kCollidedSides | kCollidedBelow);
    EXPECT_EQ(feeler->hits.size(), 3u);
    EXPECT_EQ(Position().x, 0);
    EXPECT_FALSE(IsImmediateDestroyDisallowed());
    EXPECT_EQ(walker.Move({1, 0, 0}), 0u);
}

TEST_F(Walking, RootMotionFallsFreelyAndLands) {
    Step();
    TransformOf(walker).SetPosition({0, 10, 0});
    auto animate = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            RootMotionData motion{{0.02f, 5, 0}, TurnAbout({1, 0, 0}, 90), 1};
            walker.GetGameObject()->SendMessage(kOnAnimatorMoveBuiltin(&motion));
            ASSERT_TRUE(motion.didApply);
        }
    };
    animate(50);
    EXPECT_THAT(Position(), IsNear({1, 10 - kGravity / 2, 0}, 0.11f));
    EXPECT_THAT(walker.GetVelocity(), IsNear({1, -kGravity, 0}, 0.01f));
    animate(50);
    EXPECT_THAT(Position(), IsNear({2, kStanding, 0}, 0.01f)) << "upright, although its transform lies";
}

TEST_F(Walking, FollowsScaleAndRefusesNonsense) {
    TransformOf(walker).SetLocalScale({1, 2, -3});
    EXPECT_THAT(walker.GetBounds().extent, IsNear({1.5f, 2, 1.5f}));
    EXPECT_NEAR(Cast({-10, kStanding, 0}, {1, 0, 0}).distance, 8.5f, 1e-3f);

    walker.SetIsTrigger(true);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("A Character Controller cannot be a trigger.")));
    EXPECT_EQ(walker.Move({kNotANumber, 0, kInfinite}), 0u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("NaN")));
    EXPECT_THAT(Position(), IsNear({0, kStanding, 0}));
    for (const StoredField& broken :
         StoredFields{{"m_SkinWidth", -1}, {"m_StepOffset", kNotANumber}, {"m_Height", kInfinite}}) {
        EXPECT_EQ(Add<CharacterController>(Place(), {broken}).Move({0, -1, 0}), 0u);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("was not created"))) << broken.path;
    }
}

TEST_F(Walking, ClimbsAStepExactlyAboveTheJointOfItsTwoSlabs) {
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

TEST_F(Walking, PassesPostsAtTheUpperEndOfARamp) {
    GameObject& ramp = Place({0, 0, 1});
    ramp.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -20));
    Add<BoxCollider>(ramp, {{"m_Size", {4, 1, 2.64f}}, {"m_Center", {0, -0.5f, 1.32f}}});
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

TEST_F(Walking, DoesNotClimbABookcase) {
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

TEST_F(Walking, RestsBeforeANarrowGapOnAFloorOfTiles) {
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

TEST_F(Walking, IsNotThrownUpByTheEdgeOfACrateThatItJumpsAt) {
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
        EXPECT_LT(highest, 1.14f) << "higher than it jumps, from " << start;
    }
}

TEST_F(Walking, IsNotOnTheGroundWhileItRisesBeforeAWall) {
    AddBlock({0, 1, 3}, {4, 2, 1});
    AddBlock({0, 2 + 2.2f + 0.5f, 3}, {4, 1, 1}); // with a window
    Set(walker, {{"m_Radius", 0.25f}, {"m_SkinWidth", 0.03f}});
    TransformOf(walker).SetPosition({0, 1.6f + 1.03f, 2});
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(walker.Move({0, 0.005f, 0.05f}) & kCollidedBelow, 0u) << Position().y - 1.03f;
}

TEST_F(Walking, ClimbsAStepBehindAJointAtTheUpperEndOfARamp) {
    GameObject& ramp = Place({0, 0, 1});
    ramp.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -30));
    Add<BoxCollider>(ramp, {{"m_Size", {4, 1, 2}}, {"m_Center", {0, -0.5f, 1}}});
    for (float joint : {0.f, 0.005f, 0.015f, 0.05f, 0.1f}) {
        BoxCollider& floor = AddBlock({0, 0.7f, 1 + 1.732f + joint + 5}, {4, 1, 10});
        Restart();
        Walk({0, 0, 5});
        EXPECT_NEAR(Position().z, 5, 0.1f) << joint;
        floor.SetEnabled(false);
    }
}

TEST_F(Walking, TakesAStepBesideAWallThatLeansTowardsIt) {
    for (float kerb : {0.05f, 0.15f, 0.25f})
        for (float degrees : {0.f, 1.f, 2.f, 5.f, 10.f, 20.f}) {
            BoxCollider& step = AddBlock({0, kerb / 2, 6}, {8, kerb, 10}); // from z = 1 on
            GameObject& wall = Place({1, 0, 0});
            wall.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, degrees));
            Add<BoxCollider>(wall, {{"m_Size", {0.4f, 8, 40}}, {"m_Center", {0.2f, 0, 0}}});
            Restart();
            Walk({-0.5f, 0, 0});
            Walk({2, 0, 4});
            EXPECT_NEAR(Position().z, 4, 0.1f) << "beside a wall that leans by " << degrees << ", onto " << kerb;
            step.SetEnabled(false);
            DestroyObjectChecked(&wall);
        }
}

TEST_F(Walking, ComesBackFromUnderALowEdgeWhileItPressesAgainstAWall) {
    const auto addSlope = [](float height, float thickness) -> GameObject& {
        GameObject& slope = Place({0, height, 1});
        slope.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -20));
        Add<BoxCollider>(slope, {{"m_Size", {4, std::abs(thickness), 4}}, {"m_Center", {0, thickness / 2, 2}}});
        return slope;
    };
    addSlope(0, -1);
    AddBlock({1.5f, 2, 0}, {1, 8, 40});
    for (float height = 2.1f; height < 2.5f; height += 0.02f) {
        GameObject& ceiling = addSlope(height, 0.2f);
        Restart();
        Walk({1, 0, 4});
        const float turningPoint = Position().z;
        Walk({1.5f, 0, -4});
        EXPECT_LT(Position().z, 0.7f) << "below a ceiling at " << height << ", from " << turningPoint;
        DestroyObjectChecked(&ceiling);
    }
}
