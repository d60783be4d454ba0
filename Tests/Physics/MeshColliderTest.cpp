#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Platform/Physics/HeightField.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Tests/Physics/PhysicsTest.h"
#include "Tests/Support/TestMeshes.h"
#include <thread>

namespace {
struct MeshColliders : PhysicsTest {
    static MeshCollider& AddMesh(GameObject& to, Mesh& mesh, bool convex = false) {
        return Add<MeshCollider>(to, {{"m_Mesh", &mesh}, {"m_Convex", convex}});
    }
    /// Nothing rubs against it, whatever its own friction is.
    static PhysicMaterial* MakeIce() {
        return MakeMaterial({{"dynamicFriction", 0}, {"staticFriction", 0}, {"frictionCombine", 1}});
    }
    static const PhysicsKit::CookedMesh* CookedOf(const MeshCollider& collider) {
        return std::get<PhysicsKit::MeshGeometry>(collider.GetShape()->GetDesc().geometry).mesh;
    }
    /// The corners of a box of size (1, 2, 3), each three times; its triangles don't matter to a hull.
    static Mesh& MakeCorners() {
        std::vector<Vector3f> corners;
        for (int i = 0; i < 24; ++i)
            corners.push_back({i & 1 ? 0.5f : -0.5f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.5f : -1.5f});
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetVertices(corners);
        mesh.SetTriangles(std::vector<uint32_t>{8, 17, 2});
        return mesh;
    }
    static Mesh& MakeCube() {
        std::vector<Vector3f> corners;
        for (int i = 0; i < 8; ++i)
            corners.push_back({float(i & 1) - 0.5f, float(i >> 1 & 1) - 0.5f, float(i >> 2) - 0.5f});
        Mesh& cube = *CreateObject<Mesh>();
        cube.SetVertices(corners);
        cube.SetTriangles(std::vector<uint32_t>{2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4, 0, 2, 3, 0, 3, 1,
                                                4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5});
        return cube;
    }
    /// The wall stands at x = 0.
    static Mesh& MakeFloorAndWall() {
        std::vector<Vector3f> corners;
        for (const Vector3f& p : {Vector3f{-20, 0, 0}, Vector3f{}, Vector3f{0, 3, 0}})
            for (float z : {-50.0f, 50.0f}) corners.push_back({p.x, p.y, z});
        Mesh& room = *CreateObject<Mesh>();
        room.SetVertices(corners);
        room.SetTriangles(std::vector<uint32_t>{0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5});
        return room;
    }
    /// A floor of 2 by 2 m between two walls, open towards x.
    static Mesh& MakeTrackPiece() {
        std::vector<Vector3f> corners;
        for (float x : {0.0f, 2.0f})
            for (const Vector3f& p : {Vector3f{x, 1, -1}, Vector3f{x, 0, -1}, Vector3f{x, 0, 1}, Vector3f{x, 1, 1}})
                corners.push_back(p);
        Mesh& piece = *CreateObject<Mesh>();
        piece.SetVertices(corners);
        piece.SetTriangles(std::vector<uint32_t>{0, 1, 4, 4, 1, 5, 1, 2, 5, 5, 2, 6, 2, 3, 6, 6, 3, 7});
        return piece;
    }
    /// Lies along x, with 32 corners on each rim.
    static Mesh& MakeBarrel(float radius) {
        std::vector<Vector3f> rims;
        for (int i = 0; i < 64; ++i) {
            const float angle = ToKitAngle(360 * float(i / 2) / 32);
            rims.push_back({i % 2 ? radius : -radius, radius * std::sin(angle), radius * std::cos(angle)});
        }
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetVertices(rims);
        mesh.SetTriangles(std::vector<uint32_t>{0, 21, 42});
        return mesh;
    }
    /// Adds a body that lies along x and rolls along z.
    static Rigidbody& AddRollingBody(GameObject& to, float radius, float speed) {
        Rigidbody& body = Add<Rigidbody>(to);
        body.SetVelocity({0, 0, speed});
        body.SetAngularVelocity({speed / radius, 0, 0});
        return body;
    }
    /// 20 by 20 cells from the origin along x and z, facing up.
    static MeshCollider& AddFloor() {
        GameObject& floor = Place();
        floor.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90));
        return AddMesh(floor, MakeGridMesh(21, 21));
    }
    /// Lays a row of meshes along z = 0, and one of boxes along z = 1, with their tops at 0.
    static void AddTiles(int count) {
        Mesh& cube = MakeCube();
        for (int i = 0; i < count; ++i) {
            AddMesh(Place({float(i), -0.5f, 0}), cube);
            Add<BoxCollider>(Place({float(i), -0.5f, 1}));
        }
    }
};
} // namespace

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

TEST_F(MeshColliders, ACrateSlidesOverTilesOfMeshes) {
    Mesh& cube = MakeCube();
    for (int i = 0; i < 3 * 6; ++i) AddMesh(Place({float(i / 3), -0.5f, float(i % 3 - 1)}), cube);
    Rigidbody& crate = AddBody<BoxCollider>({0, 0.5f, 0.21f}, {{"m_Constraints", 112}}); // doesn't turn
    Run(0.2f);
    for (int i = 0; i < 200; ++i) {
        crate.SetVelocity({1, crate.GetVelocity().y, 0});
        Step();
    }
    EXPECT_GT(crate.GetPosition().x, 3);
}

TEST_F(MeshColliders, WhatSkidsOverTilesOfMeshesIsNotThrownUp) {
    PhysicMaterial* ice = MakeIce();
    Mesh& cube = MakeCube();
    for (int i = 0; i < 60; ++i) {
        MeshCollider& tile = AddMesh(Place({2 * float(i / 3), -0.5f, 2 * float(i % 3)}), cube);
        TransformOf(tile).SetLocalScale({2, 1, 2});
        tile.SetMaterial(ice);
    }
    for (int i = 0; i < 20; ++i) {
        Rigidbody& crate = AddBody<BoxCollider>({0.1f * float(i), 0.15f, 0});
        TransformOf(crate).SetLocalScale({0.5f, 0.3f, 0.4f});
        crate.SetVelocity({3, 0, i < 10 ? 0 : 0.3f}); // along the tiles, and across them
        Run(10);
        EXPECT_NEAR(crate.GetVelocity().x, 3, 0.01f) << i;
        DestroyObjectChecked(crate.GetGameObject());
    }
}

TEST_F(MeshColliders, NothingTripsOverThePiecesOfATrack) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    Mesh& piece = MakeTrackPiece();
    for (float degrees : {0.0f, -15.0f}) {
        const Quaternionf slope = TurnAbout({0, 0, 1}, degrees);
        const Vector3f up = RotateVector(slope, {0, 1, 0});
        for (int i = 0; i < 12; ++i) {
            GameObject& object = Place(RotateVector(slope, {2 * float(i), 0, 0}));
            object.GetTransform()->SetRotation(slope);
            AddMesh(object, piece);
        }
        const auto slide = [&](Rigidbody& body, float speed) {
            TransformOf(body).SetRotation(slope);
            body.SetVelocity(RotateVector(slope, {speed, 0, 0}));
            float fastestRise = 0;
            for (int step = 0; step < 60; ++step) {
                Step();
                fastestRise = std::max(fastestRise, Dot(body.GetVelocity(), up));
            }
            EXPECT_LT(fastestRise, 0.2f) << degrees << ", " << speed;
            EXPECT_GT(Magnitude(body.GetVelocity()), 0.95f * speed) << degrees << ", " << speed;
            DestroyObjectChecked(body.GetGameObject());
        };
        for (float speed : {3.0f, 5.0f, 8.0f, 12.0f}) {
            slide(AddBody<SphereCollider>(RotateVector(slope, {0.7f, 0.5f, 0.1f})), speed);
            slide(AddBody<BoxCollider>(RotateVector(slope, {0.7f, 0.5f, 0.1f})), speed);
        }
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, ABallCrossesAHillyTrackOfPiecesAsOneMesh) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    const auto slide = [&](int rowsOfPiece, float speed) {
        for (int first = 0; first < 64; first += rowsOfPiece) {
            std::vector<Vector3f> corners;
            std::vector<uint32_t> triangles;
            for (int row = first; row <= first + rowsOfPiece; ++row) {
                const float x = 0.5f * float(row);
                for (float z : {-2.0f, 2.0f}) corners.push_back({x, 0.3f * std::sin(0.8f * x), z});
            }
            for (uint32_t i = 0; i < 2 * uint32_t(rowsOfPiece); i += 2)
                for (uint32_t corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(i + corner);
            Mesh& piece = *CreateObject<Mesh>();
            piece.SetVertices(corners);
            piece.SetTriangles(triangles);
            AddMesh(Place(), piece);
        }
        Rigidbody& ball = AddBody<SphereCollider>({2, 0.62f, 0});
        TransformOf(ball).SetLocalScale({0.6f, 0.6f, 0.6f});
        ball.SetVelocity({speed, 0, 0});
        Run(12 / speed);
        const float way = ball.GetPosition().x;
        DestroySceneObjects();
        return way;
    };
    for (float speed : {3.0f, 4.0f, 5.0f, 6.0f}) EXPECT_NEAR(slide(4, speed), slide(64, speed), 0.1f) << speed;
}

TEST_F(MeshColliders, ACrateDoesNotHopAtAHouseWithAnEdgeAlongTheGround) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    AddGround();
    AddMesh(Place({-3, -1, 0}), MakeGridMesh(7, 5)); // one of its rows is below the ground
    Rigidbody& crate = AddBody<BoxCollider>({0.1f, 0.5f, -1});
    crate.SetVelocity({0, 0, 5});
    for (int step = 0; step < 20; ++step) {
        Step();
        EXPECT_LT(crate.GetVelocity().y, 0.1f) << step;
    }
}

TEST_F(MeshColliders, WhatSlidesIntoAWallOfTheSameMeshBouncesBack) {
    PhysicMaterial* rubber = MakeIce();
    Set(*rubber, {{"bounciness", 0.5}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", rubber}});
    AddMesh(Place(), MakeFloorAndWall());
    for (float speed : {4.0f, 8.0f, 16.0f})
        for (int i = 0; i < 5; ++i) {
            Rigidbody* bodies[] = {&AddBody<BoxCollider>({-2 - 0.053f * float(i), 0.498f, -2}),
                                   &AddBody<SphereCollider>({-2 - 0.053f * float(i), 0.498f, 2})};
            for (Rigidbody* body : bodies) body->SetVelocity({speed, 0, 0});
            Run(2.5f / speed);
            for (Rigidbody* body : bodies) {
                EXPECT_THAT(body->GetVelocity(), IsNear({-speed / 2, 0, 0}, 0.3f)) << speed;
                EXPECT_LT(body->GetPosition().x, -0.49f);
                DestroyObjectChecked(body->GetGameObject());
            }
        }
}

TEST_F(MeshColliders, WhatSlidesAlongAWallOfTheSameMeshStaysOnTheGround) {
    AddMesh(Place(), MakeFloorAndWall());
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 20; ++i) {
        crates.push_back(&AddBody<BoxCollider>({-1.5f - 0.053f * float(i), 0.498f, 4 * float(i - 10)}));
        TransformOf(*crates.back()).SetRotation(TurnAbout({0, 1, 0}, 11.5f));
        crates.back()->SetVelocity({5, 0, 5});
    }
    for (int step = 0; step < 50; ++step) {
        Step();
        for (const Rigidbody* crate : crates) ASSERT_GT(crate->GetPosition().y, 0.46f);
    }
}

TEST_F(MeshColliders, CratesBounceOffALowStepOfTheSameMesh) {
    auto* rubber = CreateObject<PhysicMaterial>();
    Set(*rubber, {{"dynamicFriction", 0}, {"staticFriction", 0}, {"bounciness", 0.5}, {"frictionCombine", 1}});
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", rubber}});
    std::vector<Vector3f> corners; // of the floor, the step's front and its top
    for (const Vector3f& p : {Vector3f{-20, 0, 0}, Vector3f{}, Vector3f{0, 0.25f, 0}, Vector3f{20, 0.25f, 0}})
        for (float z : {-90.0f, 90.0f}) corners.push_back({p.x, p.y, z});
    Mesh& step = *CreateObject<Mesh>();
    step.SetVertices(corners);
    step.SetTriangles(std::vector<uint32_t>{0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5, 4, 5, 6, 6, 5, 7});
    AddMesh(Place(), step);
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 40; ++i) {
        const float size = 0.5f + 0.005f * float(i);
        crates.push_back(&AddBody<BoxCollider>({-2 - 0.037f * float(i % 10), size / 2, 4 * float(i - 20)}));
        TransformOf(*crates.back()).SetLocalScale({size, size, size});
        crates.back()->SetVelocity({i % 2 ? 8.0f : 16.0f, 0, 0});
    }
    Run(1);
    for (const Rigidbody* crate : crates) EXPECT_LT(crate->GetVelocity().x, 0) << TransformOf(*crate).GetLocalScale().x;
}

TEST_F(MeshColliders, CratesThatFallFlatStayFlat) {
    AddFloor();
    for (int i = 0; i < 24; ++i) {
        Rigidbody& crate = AddBody<BoxCollider>({8 + 0.13f * float(i), 8, 8 + 0.31f * float(i % 5)});
        TransformOf(crate).SetLocalScale({0.4f, 0.4f, 0.4f});
        Run(2);
        EXPECT_GT(RotateVector(crate.GetRotation(), {0, 1, 0}).y, 0.99f) << i;
        DestroyObjectChecked(crate.GetGameObject());
    }
}

TEST_F(MeshColliders, WhatLandsHalfOverTheRimOfAPlatformStaysThere) {
    TransformOf(AddMesh(Place({0, -0.5f, 0}), MakeCube())).SetLocalScale({4, 1, 4});
    GameObject& hull = Place({-1.9f, 1.5f, 0});
    AddMesh(hull, MakeCube(), true);
    Rigidbody* crates[] = {&AddBody<BoxCollider>({1.9f, 1.5f, 0}), &Add<Rigidbody>(hull)};
    Run(2);
    for (Rigidbody* crate : crates) EXPECT_NEAR(crate->GetPosition().y, 0.5f, 0.02f);
}

TEST_F(MeshColliders, AHeroWhoRunsAgainstADoorpostSlipsPast) {
    AddMesh(Place(), MakeCube());
    for (float overlap : {0.3f, 0.4f}) { // his middle is beside the post
        Rigidbody& hero =
            AddBody<CapsuleCollider>({-2, 0, 1 - overlap}, {{"m_Constraints", 112}, {"m_UseGravity", false}});
        hero.GetGameObject()->FindComponent<CapsuleCollider>()->SetMaterial(MakeIce());
        for (int i = 0; i < 150; ++i) {
            hero.SetVelocity({2, 0, 0});
            Step();
        }
        EXPECT_GT(hero.GetPosition().x, 1) << overlap;
        DestroyObjectChecked(hero.GetGameObject());
    }
}

TEST_F(MeshColliders, PlanksComeToRestOnStairs) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    std::vector<Vector3f> corners; // of each step's front and top
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i < 30; ++i) {
        const float x = 0.3f * float(i / 2), y = 0.2f * float((i + 1) / 2);
        corners.insert(corners.end(), {{x, y, 0}, {x, y, 50}});
        if (i > 0) triangles.insert(triangles.end(), {2 * i - 2, 2 * i - 1, 2 * i, 2 * i, 2 * i - 1, 2 * i + 1});
    }
    Mesh& stairs = *CreateObject<Mesh>();
    stairs.SetVertices(corners);
    stairs.SetTriangles(triangles);
    AddMesh(Place(), stairs);
    std::vector<Rigidbody*> planks;
    for (int i = 0; i < 30; ++i) {
        planks.push_back(&AddBody<BoxCollider>({2, 2, 3 + 1.5f * float(i)}));
        TransformOf(*planks.back()).SetLocalScale({0.8f + 0.02f * float(i), 0.08f, 0.2f});
        TransformOf(*planks.back()).SetRotation(TurnAbout({0, 1, 0}, 5 * float(i)));
    }
    Run(6);
    EXPECT_LE(std::ranges::count_if(planks, [](Rigidbody* plank) { return !plank->IsSleeping(); }), 1);
}

TEST_F(MeshColliders, CratesDoNotSinkIntoTheSidesOfADitch) {
    const float sine = std::sin(ToKitAngle(35)), cosine = std::cos(ToKitAngle(35)); // of its slopes
    const float x = 10 * cosine, y = 10 * sine;
    Mesh& ditch = *CreateObject<Mesh>();
    ditch.SetVertices(std::vector<Vector3f>{{-x, y, 0}, {0, 0, 0}, {x, y, 0}, {-x, y, 100}, {0, 0, 100}, {x, y, 100}});
    ditch.SetTriangles(std::vector<uint32_t>{0, 3, 1, 1, 3, 4, 1, 4, 2, 2, 4, 5});
    AddMesh(Place(), ditch);
    Rand random(0);
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 60; ++i) {
        crates.push_back(&AddBody<BoxCollider>({random.NextFraction() - 0.5f, 2, 3 + 1.5f * float(i)}));
        TransformOf(*crates.back()).SetLocalScale({0.5f, 0.5f, 0.5f});
        const Vector3f axis{random.NextFraction() - 0.5f, random.NextFraction() - 0.5f, random.NextFraction() - 0.5f};
        TransformOf(*crates.back()).SetRotation(TurnAbout(Normalize(axis), 360 * random.NextFraction()));
        crates.back()->SetVelocity({4 * random.NextFraction() - 2, -5, 4 * random.NextFraction() - 2});
    }
    float least = 1; // height above the slopes
    for (int i = 0; i < 200; ++i) {
        Step();
        for (const Rigidbody* crate : crates)
            least = std::min(least, cosine * crate->GetPosition().y - sine * std::abs(crate->GetPosition().x));
    }
    EXPECT_GT(least, 0.15f);
}

TEST_F(MeshColliders, SmallBallsRollOverTilesAsOverOneFloor) {
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 300}});
    AddTiles(12);
    for (float radius : {0.01f, 0.02f, 0.1f})
        for (float speed : {0.5f, 3.0f})
            for (float z : {0.1f, 1.1f}) { // over meshes, and over boxes
                Rigidbody& ball = AddBody<SphereCollider>({0.2f, radius, z}, {{"m_AngularDrag", 0}});
                TransformOf(ball).SetLocalScale({2 * radius, 2 * radius, 2 * radius});
                ball.SetVelocity({speed, 0, 0});
                ball.SetAngularVelocity({0, 0, -speed / radius});
                float highest = 0;
                for (int i = 0; i < 150; ++i) {
                    Step();
                    highest = std::max(highest, ball.GetPosition().y);
                }
                EXPECT_GT(ball.GetVelocity().x, 0.97f * speed) << radius << " at " << z;
                EXPECT_LT(highest, radius + 0.001f) << radius << " at " << z;
                DestroyObjectChecked(ball.GetGameObject());
            }
}

TEST_F(MeshColliders, PencilsRollOverTilesToo) {
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 300}});
    AddTiles(6);
    for (float z : {0.0f, 1.0f}) { // over meshes, and over boxes
        GameObject& pencil = Place({0.2f, 0.01f, z});
        pencil.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, 90));
        Add<CapsuleCollider>(pencil, {{"m_Radius", 0.01f}, {"m_Height", 0.15f}});
        Rigidbody& body = Add<Rigidbody>(pencil, {{"m_AngularDrag", 0}});
        body.SetVelocity({1, 0, 0});
        Run(4);
        EXPECT_GT(body.GetVelocity().x, 0.6f) << z; // 2/3 of the speed are left once it rolls
    }
}

TEST_F(MeshColliders, SmallThingsRestOnTilesWhereTheyAreSeen) {
    Mesh &cube = MakeCube(), &barrel = MakeBarrel(0.01f);
    for (int i = 0; i < 6; ++i) {
        AddMesh(Place({float(i), -0.5f, 0}), cube);
        Add<BoxCollider>(Place({float(i), -0.5f, 1}));
    }
    for (float z : {0.1f, 1.1f}) { // on meshes, and on boxes
        auto add = [&](GameObject& thing, float height, float degrees = 0) {
            thing.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, degrees));
            return std::pair(&Add<Rigidbody>(thing), height);
        };
        GameObject &die = Place({0.2f, 0.03f, z}), &pill = Place({2.2f, 0.03f, z}), &pin = Place({3.2f, 0.02f, z});
        GameObject& domino = Place({1.5f, 0.024f, z}); // stands on the joint of two tiles
        Add<BoxCollider>(die, {{"m_Size", {0.016f, 0.016f, 0.016f}}});
        Add<BoxCollider>(domino, {{"m_Size", {0.0075f, 0.048f, 0.024f}}});
        Add<CapsuleCollider>(pill, {{"m_Radius", 0.005f}, {"m_Height", 0.025f}});
        AddMesh(pin, barrel, true);
        const std::pair<Rigidbody*, float> things[] = {add(die, 0.008f, 20), add(domino, 0.024f), add(pill, 0.005f, 70),
                                                       add(pin, 0.01f, 90)};
        Run(3);
        for (auto [body, height] : things) {
            EXPECT_NEAR(body->GetPosition().y, height, 0.0007f) << height << " at " << z;
            EXPECT_TRUE(body->IsSleeping()) << height << " at " << z;
        }
    }
}

TEST_F(MeshColliders, HeapsOfDiceComeToRest) {
    AddFloor();
    std::vector<Rigidbody*> dice;
    for (int i = 0; i < 40; ++i) {
        GameObject& die = Place({10 + 0.011f * float(i % 3), 0.02f + 0.018f * float(i), 10 + 0.007f * float(i % 5)});
        die.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, 17 * float(i)));
        Add<BoxCollider>(die, {{"m_Size", {0.016f, 0.016f, 0.016f}}});
        dice.push_back(&Add<Rigidbody>(die));
    }
    Run(12);
    EXPECT_TRUE(std::ranges::all_of(dice, [](Rigidbody* die) { return die->IsSleeping(); }));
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

TEST_F(MeshColliders, BodiesGlideOverInnerEdges) {
    AddFloor().SetMaterial(MakeIce());
    Rigidbody* bodies[] = {&AddBody<BoxCollider>({2, 0.5f, 3.3f}), &AddBody<SphereCollider>({2, 0.5f, 8.3f})};
    Run(1);
    for (Rigidbody* body : bodies) body->SetVelocity({5, 0, 1});
    Run(3);
    for (Rigidbody* body : bodies) EXPECT_THAT(body->GetVelocity(), IsNear({5, 0, 1}, 0.1f));
}

TEST_F(MeshColliders, ASledgeGlidesUpAHillWithARoundFoot) {
    constexpr int kColumns = 8, kRows = 12;
    constexpr float kRadius = 5;
    PhysicMaterial* ice = MakeIce();
    Mesh& hill = MakeGridMesh(kColumns + 1, kRows + 1);
    std::vector<Vector3f> corners;
    for (int i = 0; i < (kColumns + 1) * (kRows + 1); ++i) {
        const float angle = ToKitAngle(6 * float(i / (kColumns + 1)));
        corners.push_back(
            {4 * float(i % (kColumns + 1) - kColumns / 2), kRadius * (1 - std::cos(angle)), kRadius * std::sin(angle)});
    }
    hill.SetVertices(corners);
    for (float speed = 10; speed < 30; ++speed) {
        AddMesh(Place(), hill);
        Add<BoxCollider>(Place({0, -1, -10}), {{"m_Size", {40, 2, 20}}});
        GameObject& object = Place({0.3f, 0.4f, -4});
        Add<BoxCollider>(object, {{"m_Size", {1.8f, 0.8f, 4.2f}}, {"m_Material", ice}});
        Rigidbody& sledge = Add<Rigidbody>(object);
        sledge.SetVelocity({0, 0, speed});
        Run(6 / speed);
        EXPECT_GT(Magnitude(sledge.GetVelocity()), 0.6f * speed) << speed;
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, LetBallsRollOverInnerEdges) {
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 100}});
    AddFloor();
    Rigidbody* bodies[] = {&AddBody<SphereCollider>({2, 0.5f, 3.3f}, {{"m_AngularDrag", 0}}),
                           &AddBody<CapsuleCollider>({2, 0.5f, 8.3f}, {{"m_AngularDrag", 0}})};
    TransformOf(*bodies[1]).SetRotation(TurnAbout({1, 0, 0}, 90));
    for (Rigidbody* body : bodies) {
        body->SetVelocity({5, 0, 0});
        body->SetAngularVelocity({0, 0, -10});
    }
    Run(3);
    for (Rigidbody* body : bodies) EXPECT_THAT(body->GetVelocity(), IsNear({5, 0, 0}, 0.01f));
}

TEST_F(MeshColliders, BarrelsGainNoSpeedWhileTheyRollOnABox) {
    constexpr float kRadius = 0.15f, kSpeed = 0.2f;
    AddGround();
    Mesh& mesh = MakeBarrel(kRadius);
    GameObject &hull = Place({0, kRadius, 0}), &capsule = Place({2, kRadius, 0});
    AddMesh(hull, mesh, true);
    Add<CapsuleCollider>(capsule, {{"m_Radius", kRadius}, {"m_Height", 4 * kRadius}, {"m_Direction", 0}});
    for (GameObject* barrel : {&hull, &capsule}) {
        Rigidbody& body = AddRollingBody(*barrel, kRadius, kSpeed);
        Run(5);
        EXPECT_LT(Magnitude(body.GetVelocity()), 1.3f * kSpeed);
    }
}

TEST_F(MeshColliders, ABarrelIsNotFlungOffAWideFloor) {
    constexpr float kRadius = 0.15f, kSpeed = 1;
    Add<BoxCollider>(Place({0, -0.5f, 0}), {{"m_Size", {200, 1, 30}}});
    GameObject& barrel = Place({-97, kRadius, -8});
    AddMesh(barrel, MakeBarrel(kRadius), true);
    Rigidbody& body = AddRollingBody(barrel, kRadius, kSpeed);
    Run(0.6f);
    EXPECT_LT(Magnitude(body.GetVelocity()), 2 * kSpeed);
}

TEST_F(MeshColliders, SmallCapsulesDoNotRollThroughAThinFloor) {
    constexpr float kRadius = 0.05f, kSpeed = 0.6f;
    constexpr int kRow = 12;
    Add<BoxCollider>(Place({0, -0.05f, 0}), {{"m_Size", {20, 0.1f, 30}}});
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 25 * kRow; ++i) {
        const int row = i / kRow, column = i % kRow;
        GameObject& pill = Place({1.3f * float(column) - 8, kRadius, 0.8f * float(row) + 0.008f * float(column) - 12});
        Add<CapsuleCollider>(pill, {{"m_Radius", kRadius}, {"m_Height", 0.7f}, {"m_Direction", 0}});
        bodies.push_back(&AddRollingBody(pill, kRadius, kSpeed));
    }
    Run(3);
    for (Rigidbody* body : bodies) EXPECT_NEAR(body->GetPosition().y, kRadius, 0.01f);
}

TEST_F(MeshColliders, KeepAFastBallAndASledgeInALooping) {
    constexpr int kSegments = 48;
    constexpr float kTrackRadius = 2, kHeight = 0.15f, kSpeed = 11;
    std::vector<Vector3f> corners;
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i <= kSegments; ++i) {
        const float degrees = 360.0f * float(i) / kSegments;
        const Vector3f spoke = RotateVector(TurnAbout({1, 0, 0}, -degrees), {0, -kTrackRadius, 0});
        for (float x : {-1.5f, 1.5f}) corners.push_back({x, kTrackRadius + spoke.y, spoke.z});
        if (i < kSegments)
            for (uint32_t corner : {0, 2, 1, 1, 2, 3}) triangles.push_back(2 * i + corner);
    }
    Mesh& track = *CreateObject<Mesh>();
    track.SetVertices(corners);
    track.SetTriangles(triangles);
    AddMesh(Place(), track);

    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 100}});
    Rigidbody& ball = AddBody<SphereCollider>({-0.8f, kHeight, 0}, {{"m_AngularDrag", 0}});
    Rigidbody& sledge = AddBody<BoxCollider>({0.8f, kHeight, 0});
    TransformOf(ball).SetLocalScale({2 * kHeight, 2 * kHeight, 2 * kHeight});
    TransformOf(sledge).SetLocalScale({0.4f, 2 * kHeight, 0.5f});
    sledge.GetGameObject()->FindComponent<Collider>()->SetMaterial(MakeIce());
    ball.SetAngularVelocity({kSpeed / kHeight, 0, 0});
    ball.SetVelocity({0, 0, kSpeed});
    sledge.SetVelocity({0, 0, kSpeed});
    Run(0.4f);
    for (auto [body, gravityShare] : {std::pair{&ball, 5.0f / 7}, {&sledge, 1.0f}}) {
        const float climb = body->GetPosition().y - kHeight;
        EXPECT_GT(climb, 2.4f);
        EXPECT_NEAR(Magnitude(body->GetVelocity()), std::sqrt(kSpeed * kSpeed - 2 * kGravity * gravityShare * climb),
                    1.5f);
    }
}

TEST_F(MeshColliders, StopMarblesThatFallOnThem) {
    AddFloor();
    std::vector<Rigidbody*> marbles;
    for (int i = 0; i < 20; ++i) {
        marbles.push_back(&AddBody<SphereCollider>({0.55f + 0.4f * float(i), 1 + 0.01f * float(i), 3.3f}));
        TransformOf(*marbles.back()).SetLocalScale({0.1f, 0.1f, 0.1f});
    }
    Run(2);
    for (Rigidbody* marble : marbles) EXPECT_NEAR(marble->GetPosition().y, 0.05f, 0.01f);
}

TEST_F(MeshColliders, HoldPlanksAndCoinsThatTumbleOntoThem) {
    Mesh& coin = MakeBarrel(0.02f);
    for (const std::string_view ground : {"mesh", "table", "table that physics moves"}) {
        SCOPED_TRACE(ground);
        GameObject& table = Place({10, -0.02f, 10});
        if (ground == "mesh")
            AddFloor();
        else
            Add<BoxCollider>(table, {{"m_Size", {20, 0.04, 20}}});
        if (ground == "table that physics moves") Add<Rigidbody>(table, {{"m_Constraints", 126}});
        std::vector<Rigidbody*> bodies;
        for (int i = 0; i < 100; ++i) {
            GameObject& object = Place({2 + 1.5f * float(i % 10), 0.5f, 2 + 1.5f * float(i / 10)});
            object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 17 * float(i)));
            if (i % 2)
                AddMesh(object, coin, true).GetGameObject()->GetTransform()->SetLocalScale({1, 5, 5});
            else
                Add<BoxCollider>(object, {{"m_Size", {0.5, 0.04, 0.15}}});
            bodies.push_back(&Add<Rigidbody>(object));
            bodies.back()->SetVelocity({0, -float(i % 8), 0});
        }
        Run(1);
        for (Rigidbody* body : bodies) EXPECT_GT(body->GetPosition().y, 0);
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, HoldAHeapOfTiles) {
    AddFloor();
    std::vector<Rigidbody*> tiles;
    for (int i = 0; i < 50; ++i) {
        tiles.push_back(&AddBody<BoxCollider>({10 + 0.01f * float(i % 7), 1, 10 + 0.01f * float(i % 5)}));
        TransformOf(*tiles.back()).SetLocalScale({0.2f, 0.01f, 0.2f});
        tiles.back()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 11 * float(i)));
        Step(5);
    }
    Run(5);
    for (Rigidbody* tile : tiles) EXPECT_GT(tile->GetPosition().y, 0);
}

TEST_F(MeshColliders, LetPilesOfCoinsComeToRest) {
    Mesh& coin = MakeBarrel(0.1f);
    for (const bool isMesh : {false, true}) {
        SCOPED_TRACE(isMesh ? "on a mesh" : "on a box");
        if (isMesh)
            AddFloor();
        else
            AddGround();
        std::vector<Rigidbody*> coins;
        for (int i = 0; i < 120; ++i) {
            const Vector3f pile{3 + 3 * float(i % 5), 0, 5 + 8 * float(i / 5 % 2)};
            const int layer = i / 10;
            GameObject& object = Place(pile + Vector3f{0.03f * float(i % 7), 0.2f + 0.15f * float(layer), 0});
            object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
            AddMesh(object, coin, true).GetGameObject()->GetTransform()->SetLocalScale({0.1f, 1, 1});
            coins.push_back(&Add<Rigidbody>(object));
        }
        Run(10);
        EXPECT_GT(std::ranges::count_if(coins, &Rigidbody::IsSleeping), 80);
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, HullsAndBallsDoNotSinkIntoWhatTheyLandOn) {
    AddGround();
    GameObject& crate = Place({0, 6.8f, 0});
    AddMesh(crate, MakeCube(), true);
    Rigidbody* bodies[] = {&Add<Rigidbody>(crate), &AddBody<SphereCollider>({3, 6.8f, 0})};
    for (int i = 0; i < 80; ++i) {
        Step();
        for (Rigidbody* body : bodies) EXPECT_GT(body->GetPosition().y, 0.49f) << i;
    }
}

TEST_F(MeshColliders, HoldLidsThatAreNotQuiteFlat) {
    AddGround();
    std::vector<Vector3f> corners;
    for (int i = 0; i < 48; ++i) {
        const float angle = ToKitAngle(360 * float(i / 2) / 24), height = 0.05f + 3e-5f * float(i * i % 7);
        corners.push_back({0.5f * std::sin(angle), i % 2 ? height : -height, 0.5f * std::cos(angle)});
    }
    Mesh& lid = *CreateObject<Mesh>();
    lid.SetVertices(corners);
    lid.SetTriangles(std::vector<uint32_t>{0, 16, 32});
    std::vector<Rigidbody*> lids;
    for (int i = 0; i < 10; ++i) {
        GameObject& object = Place({2 * float(i), 0.8f, 0});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, lid, true);
        lids.push_back(&Add<Rigidbody>(object));
    }
    Run(4);
    for (Rigidbody* body : lids) EXPECT_GT(body->GetPosition().y, 0.04f);
}

TEST_F(MeshColliders, DoNotThrowUpWhatFallsOnAWideHull) {
    Mesh& cube = MakeCube();
    TransformOf(AddMesh(Place({0, -1, 0}), cube, true)).SetLocalScale({180, 2, 180});
    std::vector<Rigidbody*> stones;
    for (int i = 0; i < 400; ++i) {
        GameObject& object = Place({4 * float(i % 20) - 40, 1, 4 * float(i / 20) - 40});
        object.GetTransform()->SetLocalScale({0.1f, 0.07f, 0.05f});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, cube, true);
        stones.push_back(&Add<Rigidbody>(object));
        stones.back()->SetAngularVelocity({float(i % 7), 0, float(i % 5)});
    }
    Run(1);
    for (Rigidbody* stone : stones) EXPECT_LT(stone->GetPosition().y, 0.2f);
}

TEST_F(MeshColliders, HullsDoNotSinkIntoAWideFloor) {
    Add<BoxCollider>(Place({0, -1, 0}), {{"m_Size", {500, 2, 500}}});
    std::vector<Rigidbody*> stones;
    for (int i = 0; i < 400; ++i) {
        GameObject& object = Place({4 * float(i % 20) - 40, 1.5f, 4 * float(i / 20) - 40});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, MakeCube(), true);
        stones.push_back(&Add<Rigidbody>(object));
    }
    for (int step = 0; step < 100; ++step) {
        Step();
        for (const Rigidbody* stone : stones) ASSERT_GT(stone->GetPosition().y, 0.45f) << step;
    }
}

TEST_F(MeshColliders, HoldBooksOnWhichDoorsFall) {
    AddFloor();
    std::vector<Rigidbody*> books;
    for (int i = 0; i < 25; ++i) {
        const Vector3f place{2 + 4 * float(i % 5), 0.015f, 2 + 4 * float(i / 5)};
        books.push_back(&AddBody<BoxCollider>(place));
        TransformOf(*books.back()).SetLocalScale({0.2f, 0.03f, 0.3f});
        Rigidbody& door = AddBody<BoxCollider>(place + Vector3f{0, 1.5f, 0}, {{"m_Mass", 20}});
        TransformOf(door).SetLocalScale({1, 0.05f, 2});
        door.SetRotation(TurnAbout({0, 0, 1}, 10 * float(i % 9)));
        door.SetVelocity({0, -10, 0});
    }
    Run(1);
    for (Rigidbody* book : books) EXPECT_GT(book->GetPosition().y, 0);
}

TEST_F(MeshColliders, HoldWhatIsPressedOntoThem) {
    AddFloor();
    Rigidbody& die = AddBody<BoxCollider>({10.2f, 0.05f, 10.3f});
    TransformOf(die).SetLocalScale({0.1f, 0.1f, 0.1f});
    Rigidbody& press = AddBody<BoxCollider>({10, 1.5f, 10}, {{"m_IsKinematic", true}});
    for (int step = -25; step <= 25; ++step) { // down and up again
        press.GetActor()->MoveGlobalPosition({10, 0.48f + 0.04f * float(std::abs(step)), 10});
        Step();
    }
    EXPECT_GT(die.GetPosition().y, 0);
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

TEST_F(MeshColliders, HoldALightBoxUnderAHeavyOneAndStopItAtAKerb) {
    AddFloor();
    Rigidbody& light = AddBody<BoxCollider>({5, 1, 5});
    AddBody<BoxCollider>({5.3f, 2.2f, 5.3f}, {{"m_Mass", 50}});

    // A kerb 0.3 m high, from z = 12 on: its top face, and its side.
    for (float degrees : {90.0f, 0.0f}) {
        GameObject& face = Place({0, degrees == 0 ? -3.7f : 0.3f, 12});
        face.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, degrees));
        AddMesh(face, MakeGridMesh(21, 5));
    }
    Rigidbody& pushed = AddBody<BoxCollider>({15.2f, 0.5f, 11}, {{"m_Constraints", 0x70}});
    for (int step = 0; step < 200; ++step) {
        pushed.AddForce({0, 0, 10}, Rigidbody::ForceMode::Force);
        Step();
    }
    EXPECT_NEAR(light.GetPosition().y, 0.5f, 0.02f);
    EXPECT_THAT(pushed.GetPosition(), IsNear({15.2f, 0.5f, 11.5f}, 0.03f));
}
