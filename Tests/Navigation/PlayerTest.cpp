// Navigation from packed files, in the real player.
#include "Packer/Navigation/LevelNavMesh.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "Samples/Components/SampleComponents.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TestNavMeshes.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

namespace {
constexpr int kHerd = 120; // enough agents for the crowd to use jobs
constexpr float kGroundHeight = 0.3f;

void PlaceWalker(const Ref<Transform>& scene, const char* name, const Vector3& from, const Vector3& to) {
    const Ref<Transform> walker = Place(scene, name, from);
    AddComponent(walker, "NavMeshAgent");
    AddComponent(walker, "Wanderer", {{"m_Stops", std::vector{to}}});
}

/// Two banks with two baked connectors between them; a link has switched the near one off.
void MakeRiver(const Ref<Transform>& scene) {
    // Four rows of five squares, 2 wide each: the gap covers x from 4 to 6, and the connectors
    // span it from 3.5 to 6.5.
    NavMeshPlan plan = PlanFromMap(std::vector<std::string>(4, "..#.."));
    plan.connectors = {{{3.5f, 0, 1}, {6.5f, 0, 1}}, {{3.5f, 0, 7}, {6.5f, 0, 7}}};
    const WrittenTileSet tiles = WriteTileSet(plan);
    SetLevelNavMesh(tiles);
    // The first handle belongs to the connector at z = 1, which is the direct way for the walker.
    // With it off, the walker has to go round by the one at z = 7.
    AddComponent(Place(scene, "Ford"), "OffMeshLink",
                 {{"m_DtPolyRef", tiles.connectorHandles[0]}, {"m_Activated", false}});
    AddComponent(Place(scene, "Rock", {0.5f, 0, 4}), "NavMeshObstacle", {{"m_Carve", true}});
    PlaceWalker(scene, "Walker", {1, 0, 1}, {9, 0, 1});
}

void MakeHillside(const Ref<Transform>& scene) {
    TerrainPlan terrain;
    terrain.size = {32, 1, 32};
    // The mesh lies at height 0 and the terrain at 0.3, so agents that end up at 0.3 have taken
    // their height from the terrain.
    terrain.height = [](float, float) { return kGroundHeight; };
    SetLevelNavMesh(WriteTileSet(PlanFromMap({16, std::string(16, '.')})), {{{}, MakeTerrainData("Hill", terrain)}});
    for (int i = 0; i < kHerd; ++i) {
        // Twelve walkers to a row make ten rows. The last starts at (24, 0, 20) and goes to (27,
        // 0, 23), still inside the 32 by 32 mesh.
        const Vector3 from(2 + 2.f * float(i % 12), 0, 2 + 2.f * float(i / 12));
        PlaceWalker(scene, ("Walker " + std::to_string(i)).c_str(), from, from + Vector3(3, 0, 3));
    }
}

Vector3 PositionOf(const std::string& name) { return GameObject::Find(name.c_str())->transform()->position(); }
} // namespace

TEST(NavigationInThePlayer, AgentsWalkInEachLevelAndOnTerrains) {
    PackedGame game({{"River", MakeRiver}, {"Hillside", MakeHillside}, {"Empty", [](auto&) {}}},
                    {.registerScripts = RegisterSampleComponents});
    // The second visit repeats the checks after the other levels have replaced the river's mesh.
    for (int visit = 0; visit < 2; ++visit) {
        float farthest = 0;
        for (int frame = 0; frame < 200; ++frame) {
            game.RunFrames(1, 0.04);
            farthest = std::max(farthest, PositionOf("Walker").z);
        }
        // The farthest z shows which connector was used: the near one would have kept the walker
        // close to z = 1.
        EXPECT_NEAR(farthest, 7, 0.3f);
        EXPECT_LT(Vector3::Distance(PositionOf("Walker"), {9, 0, 1}), 0.01f);

        game.LoadLevel("Hillside");
        game.RunFrames(40);
        for (int i = 0; i < kHerd; ++i) ASSERT_NEAR(PositionOf("Walker " + std::to_string(i)).y, kGroundHeight, 0.01f);
        game.LoadLevel("Empty");
        game.LoadLevel("River");
    }
}
