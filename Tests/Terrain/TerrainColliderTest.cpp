/*
 * Checks the physics shapes of a terrain collider against the height data and trees of its terrain
 * asset. Each test fills in a plan, has the fixture turn it into an asset, attaches a collider
 * through Add, then casts rays, steps physics or edits the asset and reads the shapes again.
 * Positions in the asset are fractions of its size, while shapes and bodies use world units, so
 * the tests convert between them with the terrain's width of 128.
 */
#include "Runtime/Terrain/TerrainCollider.h"
#include "Platform/Physics/Shape.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics/Colliders/SphereCollider.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Tests/Support/TerrainWorld.h"
#include <gmock/gmock.h>

namespace {
struct TerrainColliders : testing::Test, TerrainWorld {
    // The object is placed before the collider is added, and the asset is passed as a field of the
    // new component, so no later setter call is needed.
    static TerrainCollider& Add(TerrainData& data, const Vector3f& position = {}) {
        return PhysicsWorld::Add<TerrainCollider>(PhysicsWorld::Place(position), {{"m_TerrainData", &data}});
    }
};
} // namespace

TEST_F(TerrainColliders, RaysHitTheSampledHeightWhateverTheRotationAndScale) {
    TerrainPlan plan = PlanHills(1);
    plan.size.z = 64;
    TerrainData& data = MakeData(plan);
    TerrainCollider& collider = Add(data);
    // The rays below allow for the position alone. They would miss the expected heights if the
    // rotation or the scale reached the shape.
    TransformOf(collider).SetRotation(TurnAbout({1, 0, 0}, 40));
    TransformOf(collider).SetLocalScale({3, 3, 3});
    TransformOf(collider).SetPosition({-50, 7, 20});
    Rand random(3);
    for (int ray = 0; ray < 200; ++ray) {
        const float u = random.NextFraction(), v = random.NextFraction();
        PhysicsKit::Hit hit;
        ASSERT_TRUE(collider.GetShape()->Raycast({128 * u - 50, 107, 64 * v + 20}, {0, -1, 0}, 200, hit));
        // The ray starts at 107 and the terrain lies at 7, so it starts 100 above the terrain's
        // zero. A hit after 88 units means a height of 12.
        EXPECT_NEAR(100 - hit.distance, data.GetHeightmap().InterpolatedHeightAt(u, v), 1e-3);
    }
}

TEST_F(TerrainColliders, ABallRollsIntoAValleyAndFallsWhenTheAssetGoes) {
    TerrainPlan plan = PlanHills(2);
    // A V-shaped valley with its floor at x = 64. At the ball's start, x = 58, the ground is 6 / 4
    // = 1.5 high.
    plan.height = [](float x, float) { return std::abs(x - 64) / 4; };
    TerrainData& data = MakeData(plan);
    TerrainCollider& collider = Add(data); // not a user of the asset, as there is no Terrain component
    const Transform& ball = TransformOf(PhysicsWorld::AddBody<SphereCollider>({58, 3, 31}, {{"m_Drag", 0.7}}));
    physics.Run(15);
    EXPECT_NEAR(ball.GetPosition().x, 64, 0.3);
    EXPECT_NEAR(ball.GetPosition().y, 0.5, 0.1);

    data.AwakeAfterLoad(kAwakeFromFile);
    // The shape must survive a reload and a change message, which shows that the null after the
    // deletion comes from the deletion itself.
    collider.OnTerrainChanged(257);
    EXPECT_NE(collider.GetShape(), nullptr);
    DeleteSingleObject(&data);
    EXPECT_EQ(collider.GetShape(), nullptr);
}

TEST_F(TerrainColliders, ABallDoesNotHopWhereTwoTerrainsMeet) {
    for (float x : {0.0f, 16.0f}) {
        TerrainPlan plan;
        plan.size = {16, 20, 16};
        plan.levels = 0;
        // Adding the terrain's own x makes both surfaces parts of one world-space wave, so heights
        // agree at the seam. There, at x = 16, the slope is 0.12 * cos(6.4), or about 0.119, close
        // to its steepest.
        plan.height = [x](float along, float) { return 5 + 0.3f * std::sin(0.4f * (x + along)); };
        Add(MakeData(plan), {x, 0, 0});
    }
    for (float speed : {5.0f, 7.0f, 9.0f}) {
        Rigidbody& ball = PhysicsWorld::AddBody<SphereCollider>({13, 5 + 0.3f * std::sin(0.4f * 13) + 0.55f, 8});
        ball.SetVelocity({speed, 0, 0});
        float fastestRise = 0;
        // Enough steps to travel about 5 units, from x = 13 across the seam at 16 to about 18,
        // whatever the speed.
        for (int step = 0; step < int(5 / speed / PhysicsWorld::kStep); ++step) {
            physics.Step();
            fastestRise = std::max(fastestRise, ball.GetVelocity().y);
        }
        EXPECT_LT(fastestRise, 0.15f * speed) << speed; // the steepest slope is 0.12
        // The next ball starts at the same place and must not meet this one.
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(TerrainColliders, ThinThingsThatFallFastDoNotPassTheGround) {
    TerrainData& data = MakeData(PlanHills());
    Add(data);
    Rand random(9);
    std::vector<Rigidbody*> planks;
    for (int i = 0; i < 60; ++i) {
        planks.push_back(&PhysicsWorld::AddBody<BoxCollider>(
            {32 + 64 * random.NextFraction(), 20, 32 + 64 * random.NextFraction()}, {{"m_Drag", 0.2}}));
        // The scale is set after the body exists, so the box shape has to follow it. The plank is
        // then only 0.06 thick while it falls at 20.
        TransformOf(*planks.back()).SetLocalScale({0.3f, 0.06f, 0.3f});
        planks.back()->SetVelocity({0, -20, 20 * (random.NextFraction() - 0.5f)});
    }
    physics.Run(4);
    for (Rigidbody* plank : planks) {
        const Vector3f place = plank->GetPosition();
        // The plank's centre is compared with the ground right below it, with 0.01 allowed for
        // contact depth.
        EXPECT_GT(place.y, data.GetHeightmap().InterpolatedHeightAt(place.x / 128, place.z / 128) - 0.01f);
    }
}

TEST_F(TerrainColliders, CapsulesFollowFelledPlantedAndMovedTrees) {
    TerrainPlan plan = PlanWoods(0);
    plan.trees = {{0, 32, 64}, {0, 64, 64}, {0, 96, 64}};
    TerrainData& data = MakeData(plan);
    TerrainCollider& collider = Add(data);
    // Tree edits reach the collider through the asset's users, and without a Terrain component
    // nothing else registers this object.
    data.AddUser(collider.GetGameObject());
    const auto getPlaces = [&] {
        std::vector<float> places;
        for (const PhysicsKit::Shape* shape : collider.GetTreeShapes())
            places.push_back(shape->GetGlobalPose().position.x);
        return places;
    };
    const PhysicsKit::Shape* last = collider.GetTreeShapes()[2];
    data.GetTreeDatabase().RemoveTrees({0.5f, 0.5f}, 0.01f, TreeDatabase::kAnyPrototype);
    EXPECT_THAT(getPlaces(), testing::ElementsAre(32, 96));
    // The third tree's shape moves from index 2 to 1 but remains the same object. Felling one tree
    // does not rebuild the others.
    EXPECT_EQ(collider.GetTreeShapes()[1], last);
    data.GetTreeDatabase().AddTree({{0.125f, 0, 0}, 1, 1, {}, {}, 0});
    // A new tree goes to the end, at 0.125 * 128 = 16, so the shapes are in the order of the
    // instances and not sorted by place.
    EXPECT_THAT(getPlaces(), testing::ElementsAre(32, 96, 16));
    TransformOf(collider).SetPosition({100, 0, 0});
    EXPECT_THAT(getPlaces(), testing::ElementsAre(132, 196, 116));
}

TEST_F(TerrainColliders, TreesGetScaledCapsules) {
    TerrainPlan plan = PlanWoods(0);
    plan.trees = {{0, 0, 0, 2, 1.5f}, {0, 64, 64, 9, 1}};
    TerrainCollider& collider = Add(MakeData(plan), {5, 0, 0});
    ASSERT_EQ(collider.GetTreeShapes().size(), 2);
    const auto capsule = [&](size_t tree) {
        return std::get<PhysicsKit::CapsuleGeometry>(collider.GetTreeShapes()[tree]->GetDesc().geometry);
    };
    EXPECT_EQ(capsule(0).radius, 1);
    EXPECT_EQ(capsule(0).height, 4);
    // A tree scaled 9 wide and 1 high would have caps taller than the whole capsule. The height of
    // the middle part then stays at a tiny positive value instead of going negative.
    EXPECT_EQ(capsule(1).height, 1e-5f);
    EXPECT_EQ(collider.GetTreeShapes()[0]->GetGlobalPose().position.x, 5);
    EXPECT_EQ(collider.GetTreeShapes()[0]->GetGlobalPose().position.y, 13);
    EXPECT_EQ(GetColliderOf(*collider.GetTreeShapes()[0]), &collider);

    collider.SetEnabled(false);
    // A disabled collider accepts new data but must not build shapes from it.
    collider.SetTerrainData(&MakeData(plan));
    EXPECT_EQ(collider.GetShape(), nullptr);
    EXPECT_TRUE(collider.GetTreeShapes().empty());
}
