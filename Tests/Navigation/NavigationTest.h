/*
 * Drives the navigation manager directly, without the player, and reads the results back from it
 * and from transforms. Load installs a mesh through the settings slot, Add and AddCarver put
 * components on transforms placed through PhysicsWorld, and Run advances the manager in fixed
 * steps. The helpers share the global manager rather than fields of the fixture, so a change made
 * by one shows up in the next.
 */
#pragma once
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Navigation/NavMeshSettings.h"
#include "Runtime/Navigation/RegisterNavigation.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/TestNavMeshes.h"
#include <gmock/gmock.h>

struct Navigation : testing::Test {
    /// Loads a mesh as a level does: the new settings wake before the old ones are released.
    static NavMesh& Load(const std::vector<uint8_t>& bytes) {
        auto* asset = CreateObjectAsleep<NavMesh>();
        SetFields(asset, {{"m_MeshData", std::string(bytes.begin(), bytes.end())}});
        auto* settings = CreateObjectAsleep<NavMeshSettings>();
        PhysicsWorld::Set(*settings, {{"m_NavMesh", asset}});
        SetManagerInSlot(ManagerSlot::NavMeshSettings, settings);
        return *asset;
    }
    static NavMesh& LoadMap(const std::vector<std::string>& map) { return Load(WriteTileSet(PlanFromMap(map)).bytes); }
    template <class T> static T& Add(const Vector3f& position, const StoredFields& fields = {}) {
        return PhysicsWorld::Add<T>(PhysicsWorld::Place(position), fields);
    }
    static NavMeshObstacle& AddCarver(const Vector3f& position, float threshold = 0) {
        return Add<NavMeshObstacle>(position, {{"m_Carve", true}, {"m_MoveThreshold", threshold}});
    }
    static void Run(int frames) {
        for (int i = 0; i < frames; ++i) LookupNavMeshManager()->Update(0.02f);
    }
    // The search box reaches 1 up and down but 0.1 sideways, and the nearest point must lie within
    // 0.01 of the given one. Ground beside, above or below it therefore counts as none and gives
    // 0.
    static Nav::PolyHandle GroundAt(const Vector3f& point) {
        const auto ground =
            LookupNavMeshManager()->CrowdQuery()->findNearestPoly(point, {0.1f, 1, 0.1f}, Nav::QueryFilter());
        return Magnitude(ground.point - point) < 0.01f ? ground.handle : 0;
    }
    static bool IsAt(const Component& component, const Vector3f& point) {
        return Magnitude(TransformOf(component).GetPosition() - point) < 0.01f;
    }

    PhysicsWorld world{{RegisterNavigation}};
};
