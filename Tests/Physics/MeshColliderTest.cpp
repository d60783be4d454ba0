#include "Tests/Physics/MeshColliderTest.h"
#include "Platform/Physics/HeightField.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include <thread>

TEST_F(MeshColliders, AHeroWhoCannotTurnRubsAlongTheWallOfHisFloorsMesh) {
    AddMesh(Place(), MakeFloorAndWall());
    Rigidbody& hero = AddBody<BoxCollider>({-0.5f, 0.5f, 0}, {{"m_Constraints", 112}});
    for (int step = 0; step < 150; ++step) {
        hero.SetVelocity({3, hero.GetVelocity().y, 3});
        Step();
        ASSERT_THAT(hero.GetPosition() - Vector3f(0, 0, hero.GetPosition().z), IsNear({-0.4975f, 0.4975f, 0}, 1e-3f));
    }
}

TEST_F(MeshColliders, RaysNameFaceAndBarycentricCoordinatesOfFrontFaces) {
    Mesh& mesh = MakeGridMesh(4, 3);
    GameObject& object = Place();
    AddMesh(object, mesh);
    const auto findOnMesh = [&](const RaycastHitRecord& hit) {
        const auto corner = [&](int i) { return mesh.GetPositions()[mesh.GetIndexBuffer()[3 * hit.faceID + i]]; };
        return corner(0) * (1 - hit.uv.x - hit.uv.y) + corner(1) * hit.uv.x + corner(2) * hit.uv.y;
    };
    const RaycastHitRecord hit = Cast({2.2f, 1.3f, -4}, {0, 0, 1});
    ASSERT_TRUE(hit.collider);
    EXPECT_THAT(hit.point, IsNear({2.2f, 1.3f, 0}));
    EXPECT_THAT(findOnMesh(hit), IsNear(hit.point));
    EXPECT_TRUE(Cast({1, 1, -4}, {0, 0, 1}).collider); // on an edge between triangles
    EXPECT_FALSE(Cast({2.2f, 1.3f, 4}, {0, 0, -1}).collider);

    object.GetTransform()->SetLocalScale({-2, 1, 1}); // mirrored, it still faces the same way
    const RaycastHitRecord mirrored = Cast({-4.4f, 1.3f, -4}, {0, 0, 1});
    EXPECT_THAT(mirrored.normal, IsNear({0, 0, -1}));
    EXPECT_THAT(findOnMesh(mirrored), IsNear({2.2f, 1.3f, 0}));
}

TEST_F(MeshColliders, ShareWhileUnscaledAndLeakNothing) {
    auto play = [] {
        Mesh& mesh = MakeGridMesh(3, 3);
        MeshCollider& first = AddMesh(Place(), mesh);
        MeshCollider& second = AddMesh(Place(), mesh);
        EXPECT_EQ(CookedOf(first), CookedOf(second));
        TransformOf(second).SetLocalScale({1, 2, 1});
        EXPECT_NE(CookedOf(first), CookedOf(second));
        EXPECT_THAT(second.GetBounds().extent, IsNear({1, 2, 0}));

        TransformOf(second).SetPosition({2e12f, 0, 0}); // cooks, but the kit refuses a shape so far out
        second.ForceRecreate();
        EXPECT_FALSE(second.GetShape());
        EXPECT_FALSE(TakeReports().empty());
        DestroyObjectChecked(&mesh);
        EXPECT_FALSE(first.GetShape());
        DestroySceneObjects();
    };
    play();
    const long blocks = CountBlocks(MemLabel::Physics);
    play();
    EXPECT_EQ(CountBlocks(MemLabel::Physics), blocks);
}

TEST_F(MeshColliders, AHullHasTheInertiaOfItsSolidAndRestsOnAMesh) {
    AddFloor();
    GameObject& object = Place({10, 2, 10});
    Rigidbody& body = Add<Rigidbody>(object, {{"m_Mass", 12}});
    AddMesh(object, MakeCorners(), true);
    EXPECT_THAT(FromKit(body.GetActor()->SaveBodyToDesc().inertia), IsNear({13, 10, 5}, 0.001f));
    EXPECT_NEAR(Cast({0, 2, 10}, {1, 0, 0}).distance, 9.5f, 0.001f);
    Run(4);
    EXPECT_NEAR(body.GetPosition().y, 1, 0.01f);
    EXPECT_TRUE(body.IsSleeping());
}

TEST_F(MeshColliders, LetBodiesThroughFromBehind) {
    AddFloor();
    Rigidbody* bodies[] = {&AddBody<BoxCollider>({3, -2, 3}), &AddBody<SphereCollider>({8.3f, -2, 8.3f})};
    for (Rigidbody* body : bodies) body->SetVelocity({0, 9, 0});
    Run(4);
    for (Rigidbody* body : bodies) EXPECT_NEAR(body->GetPosition().y, 0.5f, 0.02f);
}

TEST_F(MeshColliders, CookOnAnotherThreadAndRefuseBrokenMeshes) {
    Mesh& mesh = MakeCorners();
    CollisionMeshData data;
    ASSERT_TRUE(ExtractCollisionMeshData(mesh, data));
    EXPECT_EQ(data.positions.size(), 8u);
    EXPECT_THAT(data.indices, ElementsAre(0, 1, 2));

    auto yieldsMesh = [&] {
        MemoryStream* stream;
        std::jthread([&] { stream = GetIPhysics()->CreateCookedStreamFromMesh(mesh, false); }).join();
        PhysicsKit::CookedMesh* cooked = GetIPhysics()->CreateNxMeshFromNxStream(false, *stream);
        GetIPhysics()->ReleaseCookedStream(stream);
        if (cooked) GetIPhysics()->ReleaseNxTriangleMesh(cooked);
        return cooked != nullptr;
    };
    EXPECT_TRUE(yieldsMesh());
    mesh.GetSubMeshIndexData(0)[1] = 24;
    EXPECT_FALSE(yieldsMesh());
    mesh.SetTriangles(std::vector<uint32_t>{0, 1}, 0, kPrimitiveLines);
    EXPECT_FALSE(yieldsMesh());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("don't fit its 24 vertices"),
                                           "Failed to extract collision data: non-triangle mesh."));
}

TEST_F(MeshColliders, AHeightFieldCarriesBodiesExceptAtItsHoles) {
    // A terrace 1 m high up to x = 20, then rising by 0.5 for each cell of 2 m; with a hole at x and z from 4 to 8.
    constexpr int kRows = 33, kColumns = 17;
    std::vector<PhysicsKit::HeightFieldSample> samples;
    for (int row = 0; row < kRows; ++row)
        for (int column = 0; column < kColumns; ++column) {
            const uint8_t material = row / 2 == 1 && column / 2 == 1;
            samples.push_back({int16_t(100 + 50 * std::max(row - 10, 0)), material, uint8_t(row % 2), material, 0});
        }
    PhysicsKit::HeightField* field = GetIPhysics()->CreateHeightField({kRows, kColumns, samples});
    PhysicsKit::ShapeDesc desc;
    desc.geometry = PhysicsKit::HeightFieldGeometry{field, 0.01f, 2, 2, 0, kHoleMaterialIndex};
    PhysicsKit::Actor* terrain = GetPhysicsScene()->CreateActor({});
    terrain->CreateShape(desc);
    GetIPhysics()->ReleaseHeightField(field); // the shape has a reference of its own

    EXPECT_THAT(Cast({-100, 6, 11}, {1, 0, 0}).point, IsNear({40, 6, 11}, 0.001f));
    EXPECT_THAT(Cast({31, 50, 7}, {0, -1, 0}).normal, IsNear(Normalize(Vector3f{-1, 4, 0})));
    EXPECT_EQ(Cast({5, 50, 7}, {0, -1, 0}).distance, 0);
    Rigidbody& onTerrace = AddBody<BoxCollider>({14, 3, 14});
    Rigidbody& overHole = AddBody<SphereCollider>({6, 3, 6});
    Run(3);
    EXPECT_NEAR(onTerrace.GetPosition().y, 1.5f, 0.01f);
    EXPECT_LT(overHole.GetPosition().y, -10);
}

TEST_F(MeshColliders, StopABallThatSinksOntoTheirRim) {
    AddFloor();
    const float sinking = ToKitAngle(0.5f);
    const float lean = ToKitAngle(2); // from its lowest point to where it touches the rim
    const Vector3f direction{0, -std::sin(sinking), std::cos(sinking)};
    const Vector3f start = Vector3f{10, std::cos(lean), -std::sin(lean)} - direction * 2;
    PhysicsKit::Hit hit;
    ASSERT_TRUE(GetPhysicsScene()->SweepClosestShape({ToKit(start), ToKit(start), 1}, ToKit(direction), 9, {}, hit));
    EXPECT_NEAR(hit.distance, 2, 0.005f);
    EXPECT_THAT(FromKit(hit.normal), IsNear({0, 1, 0})); // as at any other edge of a triangle
}

TEST_F(MeshColliders, StopTumblingContinuousBodies) {
    AddFloor();
    for (int shot = 0; shot < 300; ++shot) {
        Rigidbody& bullet = AddBody<BoxCollider>({10.3f, 5, 10.1f}, {{"m_CollisionDetection", 1}});
        TransformOf(bullet).SetLocalScale({0.2f, 0.2f, 0.2f + 0.1f * float(shot % 4)});
        TransformOf(bullet).SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 17.0f * float(shot)));
        bullet.SetVelocity({0, -20 - float(shot), 0});
        for (int step = 0; step < 30; ++step) {
            Step();
            const Vector3f position = bullet.GetPosition();
            if (std::min(position.x, position.z) < 0 || std::max(position.x, position.z) > 20)
                break; // it has left the floor
            ASSERT_GT(position.y, -0.1f) << shot;
        }
        DestroyObjectChecked(bullet.GetGameObject());
    }
}
