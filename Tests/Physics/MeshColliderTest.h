#pragma once
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Tests/Physics/PhysicsTest.h"
#include "Tests/Support/TestMeshes.h"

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
    /// Or a row of cubes along x, joined into one mesh with all sides between them.
    static Mesh& MakeCube(uint32_t count = 1) {
        std::vector<Vector3f> corners;
        std::vector<uint32_t> triangles;
        for (uint32_t i = 0; i < count; ++i) {
            for (uint32_t corner : {2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4, 0, 2, 3, 0, 3, 1,
                                    4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5})
                triangles.push_back(8 * i + corner);
            for (uint32_t j = 0; j < 8; ++j)
                corners.push_back({float(i + (j & 1)) - 0.5f, float(j >> 1 & 1) - 0.5f, float(j >> 2) - 0.5f});
        }
        Mesh& cubes = *CreateObject<Mesh>();
        cubes.SetVertices(corners);
        cubes.SetTriangles(triangles);
        return cubes;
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
    /// Lies along x, with this many corners on each rim.
    static Mesh& MakeBarrel(float radius, int corners = 32) {
        std::vector<Vector3f> rims;
        for (int i = 0; i < 2 * corners; ++i) {
            const float angle = ToKitAngle(360 * float(i / 2) / float(corners));
            rims.push_back({i % 2 ? radius : -radius, radius * std::sin(angle), radius * std::cos(angle)});
        }
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetVertices(rims);
        mesh.SetTriangles(std::vector<uint32_t>{0, 7, 14});
        return mesh;
    }
    /// Adds a body that lies along x and rolls along z.
    static Rigidbody& AddRollingBody(GameObject& to, float radius, float speed) {
        Rigidbody& body = Add<Rigidbody>(to);
        body.SetVelocity({0, 0, speed});
        body.SetAngularVelocity({speed / radius, 0, 0});
        return body;
    }
    /// From x = 0 over 10 m, at this height.
    void ExpectBallsRollLevelAlongX(float diameter, float height) {
        for (float speed : {2.0f, 4.0f, 6.0f, 8.0f}) {
            Rigidbody& ball = AddBody<SphereCollider>({0, height, 0});
            TransformOf(ball).SetLocalScale({diameter, diameter, diameter});
            ball.SetVelocity({speed, 0, 0});
            for (int step = 0; step < 500 / int(speed); ++step) {
                Step();
                ASSERT_LT(ball.GetVelocity().y, 0.1f) << speed << ", " << ball.GetPosition().x;
            }
            DestroyObjectChecked(ball.GetGameObject());
        }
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
