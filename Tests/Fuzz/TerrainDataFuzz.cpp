// Whatever the bytes are, the terrain that is read from them is drawn from near and far, collides and ends. The first
// byte chooses whether it wakes as after a threaded load.
#include "Runtime/Terrain/TerrainCollider.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/TerrainWorld.h"

namespace {
// Upper bound for both splat map resolutions. Smaller values stay as they were read.
constexpr int kSmallResolution = 64; // a large map is slow without being wrong

/// The first objects of every run, so that the seeds' references find them.
struct Stage : TerrainWorld {
    Texture2D* texture = MakeTexture({255, 0, 0, 255});
    GameObject* prefab = MakeTreePrefab();
};

// The stage is built once and kept for the whole process, so its texture and prefab keep their
// places as the first objects. Recording is switched off at each call, as the device is shared by
// all runs.
Stage& GetStage() {
    static Stage s_Stage;
    s_Stage.device.isRecording = false;
    return s_Stage;
}
} // namespace

// The first byte is taken off as the mode, and the rest is the object. An empty input has no mode
// byte and ends here.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    if (size == 0) return 0;
    Stage& stage = GetStage();
    TerrainData& data = *CreateObjectAsleep<TerrainData>();
    ReadObjectFromVector(data, {bytes + 1, size - 1});
    data.CheckConsistency();
    SplatDatabase& splats = data.GetSplatDatabase();
    // Lowers the resolutions before waking, which may build maps from them: 1024 becomes 64, while
    // 16 stays 16. CheckConsistency has run by then, so the limit applies to values it has let
    // through.
    for (int* resolution : {&splats.alphamapResolution, &splats.baseMapResolution})
        *resolution = std::min(*resolution, kSmallResolution);
    // The lowest bit decides, so 3 means a threaded load just as 1 does. That path has an extra
    // step, which must come before AwakeAfterLoad.
    const bool isThreaded = bytes[0] & 1;
    if (isThreaded) data.AwakeAfterThreadedLoad();
    data.AwakeAfterLoad(isThreaded ? kAwakeFromFileThreaded : kAwakeFromFile);

    TerrainInstance& terrain = stage.AddTerrain(data);
    GameObject* object = terrain.GetGameObject();
    object->AddComponent<TerrainCollider>()->SetTerrainData(&data);
    // The terrain is its own neighbour on all four sides, which exercises the code for neighbours
    // without a second terrain.
    terrain.SetNeighbors(&terrain, &terrain, &terrain, &terrain);
    for (const Vector3f& eye : {Vector3f{10, 25, 10}, Vector3f{300, 25, -300}}) {
        stage.MoveCamera(eye);
        stage.Draw();
        terrain.SampleHeight(eye);
        terrain.ApplyDelayedHeightmapModification();
    }

    // The instance goes before the game object that it belongs to, and the data that both used
    // goes last.
    GetTerrainManager()->DestroyTerrain(&terrain);
    DestroyObjectChecked(object);
    // Deletes the alphamaps made for this data, known by their names. The stage's own texture may
    // be in the same list and has to survive for later runs. The list lies inside the data, so
    // this comes before the data is deleted.
    for (Texture2D* alphamap : splats.alphaTextures)
        if (alphamap && std::string_view(alphamap->GetName()).starts_with("SplatAlpha")) DeleteSingleObject(alphamap);
    DeleteSingleObject(&data);
    FreeDestroyedObjects();
    return 0;
}

// Writes a small terrain with splats, details and trees twice, once for each way of loading.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    Stage& stage = GetStage();
    const TerrainPlan::Field sparse = [](float, float) { return 0.001f; };
    TerrainPlan plan = stage.PlanHills();
    plan.splats.assign(5, {stage.texture});
    plan.details = {{.texture = stage.texture, .density = sparse},
                    {.look = TerrainPlan::Detail::kStill, .prefab = stage.prefab, .density = sparse}};
    plan.detailPatchCount = plan.detailPatchSamples = 2;
    plan.treeKinds = {{stage.prefab}};
    plan.trees = {{0, 10, 10}, {0, 50, 30}, {0, 120, 100}};

    std::vector<FuzzSeed> seeds;
    for (uint8_t levels : {0, 1}) {
        plan.levels = levels;
        TerrainData& data = stage.MakeData(plan);
        // Puts the stage's texture in place of the alphamaps, since a reference to it can still be
        // resolved in another run.
        std::ranges::fill(data.GetSplatDatabase().alphaTextures, stage.texture);
        SerializedBytes bytes;
        WriteObjectToVector(data, bytes);
        seeds.push_back(ToSeed(bytes));
        // The same number serves as the mode byte: the data with level 0 is loaded plainly, and
        // that with level 1 as after a threaded load.
        seeds.back().insert(seeds.back().begin(), levels);
    }
    return seeds;
}
