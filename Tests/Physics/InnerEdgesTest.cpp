// Floors of many tiles or triangles, on which all moves as on one.
#include "Platform/Physics/Reports.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Tests/Physics/MechanicsTest.h"
#include "Tests/Physics/MeshColliderTest.h"
#include <type_traits>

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

/// Lays a track along x, 4 m wide, through the points of a profile. Each piece of this many rows is a mesh of its own.
static void AddTrack(const std::vector<Vector3f>& profile, size_t rowsOfPiece) {
    for (size_t first = 0; first + 1 < profile.size(); first += rowsOfPiece) {
        const size_t last = std::min(first + rowsOfPiece, profile.size() - 1);
        std::vector<Vector3f> corners;
        std::vector<uint32_t> triangles;
        for (size_t row = first; row <= last; ++row)
            for (float z : {-2.0f, 2.0f}) corners.push_back(profile[row] + Vector3f{0, 0, z});
        for (uint32_t i = 0; i < 2 * uint32_t(last - first); i += 2)
            for (uint32_t corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(i + corner);
        Mesh& piece = *CreateObject<Mesh>();
        piece.SetVertices(corners);
        piece.SetTriangles(triangles);
        MeshColliders::AddMesh(PhysicsWorld::Place(), piece);
    }
}

TEST_F(MeshColliders, ABallCrossesAHillyTrackOfPiecesAsOneMesh) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    std::vector<Vector3f> hills;
    for (int row = 0; row <= 64; ++row) hills.push_back({0.5f * float(row), 0.3f * std::sin(0.4f * float(row)), 0});
    const auto slide = [&](size_t rowsOfPiece, float speed) {
        AddTrack(hills, rowsOfPiece);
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

static std::vector<Vector3f> MakeStairs() {
    std::vector<Vector3f> profile;
    for (int step = 0; step < 20; ++step)
        for (int end : {0, 1}) profile.push_back({0.4f * float(step + end), -0.15f * float(step), 0});
    return profile;
}

TEST_F(MeshColliders, ABallThatFallsOnTheEdgeOfAStairDoesNotSinkIn) {
    AddTrack(MakeStairs(), 40);
    const Rigidbody& ball = AddBody<SphereCollider>({1.2f, 10, 0}); // the stair is at a height of -0.3
    for (int step = 0; step < 80; ++step) {
        Step();
        ASSERT_GT(ball.GetPosition().y, 0.19f) << step;
    }
}

TEST_F(MeshColliders, CratesSlideUpARampThatBeginsAtTheGround) {
    constexpr float kDegrees = 10;
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    for (bool isBox : {true, false}) {
        AddGround();
        const Quaternionf slope = TurnAbout({0, 0, 1}, kDegrees);
        GameObject& ramp = Place(RotateVector(slope, {2, -0.5f, 0})); // its upper edge is at x = 0
        ramp.GetTransform()->SetRotation(slope);
        ramp.GetTransform()->SetLocalScale({4, 1, 4});
        if (isBox)
            Add<BoxCollider>(ramp);
        else
            AddMesh(ramp, MakeCube(), true);
        for (float speed : {3.0f, 4.0f, 5.0f})
            for (int i = 0; i < 10; ++i) {
                Rigidbody& crate = AddBody<BoxCollider>({-1.5f - 0.007f * float(i), 0.5f, 0});
                crate.SetVelocity({speed, 0, 0});
                Run(1.5f / speed);
                EXPECT_GT(crate.GetVelocity().x, 0.9f * speed) << isBox << ", " << i;
                DestroyObjectChecked(crate.GetGameObject());
            }
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, ThingsSlideOverCubesThatAreJoinedIntoOneMesh) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    TransformOf(AddMesh(Place({0, -0.5f, 0}), MakeCube(8))).SetLocalScale({1, 1, 4});
    for (float height : {0.02f, 0.2f})
        for (int i = 0; i < 10; ++i) {
            Rigidbody& crate = AddBody<BoxCollider>({0.3f + 0.001f * float(i), height / 2, 0});
            TransformOf(crate).SetLocalScale({0.2f, height, 0.2f});
            crate.SetVelocity({1, 0, 0});
            Run(6);
            EXPECT_NEAR(crate.GetVelocity().x, 1, 0.01f) << height << ", " << i;
            DestroyObjectChecked(crate.GetGameObject());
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

TEST_F(Mechanics, ACrateThatIsPushedOverTilesTouchesEachOnce) {
    struct Counter final : PhysicsKit::ContactReport {
        void OnContactNotify(const PhysicsKit::ContactPair&, unsigned) override { ++touches; }
        int touches = 0;
    } report;
    GetPhysicsScene()->SetReports(nullptr, &report, nullptr);
    GetPhysicsScene()->SetActorGroupPairFlags(0, 0, PhysicsKit::kStartOfTouch);
    constexpr int kTiles = 40;
    for (int i = 0; i < kTiles; ++i) Add<BoxCollider>(Place({0, -0.5f, float(i)}));
    Rigidbody& crate = AddBody<BoxCollider>({0, 0.25f, 0});
    TransformOf(crate).SetLocalScale({0.5f, 0.5f, 0.5f});
    TransformOf(crate).SetRotation(TurnAbout({0, 1, 0}, 20));
    while (crate.GetPosition().z < kTiles - 1) {
        crate.SetVelocity({0, crate.GetVelocity().y, 2});
        Step();
    }
    EXPECT_EQ(report.touches, kTiles);
}

TEST_F(MeshColliders, ABallRollsAlongTheJointOfTwoRowsOfMeshes) {
    Mesh& cube = MakeCube();
    for (int i = 0; i < 24; ++i) AddMesh(Place({float(i / 2), -0.5f, float(i % 2) - 0.5f}), cube);
    ExpectBallsRollLevelAlongX(0.5f, 0.25f);
}

TEST_F(MeshColliders, ASmallConvexMeshSlidesLevelOverTilesOfItsKind) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    Mesh& cube = MakeCube();
    const auto add = [&](const Vector3f& place, float size) -> GameObject& {
        GameObject& object = Place(place);
        object.GetTransform()->SetLocalScale({size, size, size});
        AddMesh(object, cube, true);
        return object;
    };
    for (int i = 0; i < 8; ++i) add({0.2f * float(i), -0.1f, 0}, 0.2f);
    Rigidbody& crate = Add<Rigidbody>(add({0, 0.05f, 0}, 0.1f));
    Step(10);
    crate.SetVelocity({0.4f, 0, 0});
    for (int step = 0; step < 150; ++step) {
        Step();
        ASSERT_GT(crate.GetVelocity().y, -0.05f) << crate.GetPosition().x;
    }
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

TEST_F(MeshColliders, BodiesGlideOverInnerEdges) {
    AddFloor().SetMaterial(MakeIce());
    Rigidbody* bodies[] = {&AddBody<BoxCollider>({2, 0.5f, 3.3f}), &AddBody<SphereCollider>({2, 0.5f, 8.3f})};
    Run(1);
    for (Rigidbody* body : bodies) body->SetVelocity({5, 0, 1});
    Run(3);
    for (Rigidbody* body : bodies) EXPECT_THAT(body->GetVelocity(), IsNear({5, 0, 1}, 0.1f));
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
