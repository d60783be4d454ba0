#pragma once
#include "Packer/Terrain/TerrainPlan.h"
#include "Runtime/Terrain/TerrainCameraRenderers.h"
#include "Runtime/Terrain/TerrainInstance.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/TestGfxDevice.h"

/// Terrains with physics and a camera, on a device that only remembers its draws:
///     TerrainWorld world;
///     world.AddTerrain(world.MakeData(world.PlanWoods(100)));
///     EXPECT_THAT(world.Draw(), ...);
/// Plain shaders stand in for the terrain's own. The camera looks straight down, and sees all that lies below it.
class TerrainWorld {
public:
    using Draws = std::vector<TestGfxDevice::Draw>;

    TerrainWorld();
    ~TerrainWorld();

    static Texture2D* MakeTexture(ColorRGBA32 color);
    static GameObject* MakeTreePrefab();          // 10 high, with a capsule
    static TerrainPlan PlanHills(int levels = 3); // 128 wide, and 20 high at most
    static TerrainPlan PlanMeadow(float density); // with billboard grass, in 4 x 4 patches
    static TerrainPlan PlanWoods(int treeCount);
    static TerrainData& MakeData(const TerrainPlan& plan);
    static TerrainInstance& AddTerrain(TerrainData& data, const Vector3f& position = {}); // enabled

    void MoveCamera(const Vector3f& position);
    Draws Draw(); // one frame

    TestGfxDevice device;
    PhysicsWorld physics;
    Camera* camera;
};
