/*
 * Puts terrains, trees and grass into a physics test world and renders them onto the recording
 * device. The constructor registers the object areas, loads the managers, and makes the shaders
 * and the camera. The Plan methods only describe a terrain; MakeData turns a plan into terrain
 * data, and AddTerrain places that in the world and enables it. Draw then renders one frame and
 * hands over its draws. The destructor disables what is still active while the device and the
 * physics exist.
 */
#include "Tests/Support/TerrainWorld.h"
#include "Runtime/Bindings/Terrain/BindTerrain.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Terrain/RegisterTerrain.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/TestShaders.h"

static void MakeShaders() {
    // The ending lands inside the shader's outer braces, after the SubShader, which is where a
    // Dependency line belongs.
    const auto make = [](const std::string& name, const std::string& ending = "") {
        MakeShader("Shader \"" + name + R"(" {
            Properties { _MainTex ("", 2D) = "white" {} _Control ("", 2D) = "red" {} _Splat0 ("", 2D) = "white" {} }
            SubShader { Tags { "SplatCount" = "4" } Pass { Color (1, 1, 1, 1) } })" +
                   ending + "}");
    };
    for (const char* name : {"Splatmap/Lightmap-AddPass", "Details/BillboardWavingDoublePass", "Details/Vertexlit",
                             "Details/WavingDoublePass", "BillboardTree"})
        make(std::string("Hidden/TerrainEngine/") + name);
    make("Diffuse");
    make("Nature/Terrain/Diffuse");
    make("Tree", R"(Dependency "BillboardShader" = "Diffuse")");
}

TerrainWorld::TerrainWorld()
    : physics(
          {RegisterTextures, RegisterShaders, RegisterCameras, RegisterMeshRenderers, RegisterTerrain, BindTerrain}) {
    PlayerLoadGlobalManagers("");
    gGraphicsCaps.hasRenderToTexture = gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBA8] = true;
    gGraphicsCaps.renderTextureMipMapFlag = true;
    gGraphicsCaps.maxRenderTextureSize = 2048;
    MakeShaders();
    GetRenderManager().SetWindowRect({0, 0, 512, 512});
    camera = &PhysicsWorld::Add<Camera>(PhysicsWorld::Place({0, 25, 0}),
                                        {{"orthographic", true}, {"orthographic size", 5000}, {"m_ClearFlags", 2}});
    TransformOf(*camera).SetRotation(TurnAbout({1, 0, 0}, 90));
}

// OnDisable takes a terrain off the active list, so the first one is picked until none is left;
// stepping an index through the shrinking list would skip some.
TerrainWorld::~TerrainWorld() {
    while (!GetTerrainManager()->GetActiveTerrains().empty()) GetTerrainManager()->GetActiveTerrains()[0]->OnDisable();
}

Texture2D* TerrainWorld::MakeTexture(ColorRGBA32 color) {
    auto* texture = CreateObjectAsleep<Texture2D>();
    texture->InitTexture(4, 4, RGBA32, Texture2D::kInitMipMaps);
    // Only the largest level is filled, 4 * 4 = 16 pixels; Apply makes the smaller ones from it.
    std::fill_n(reinterpret_cast<ColorRGBA32*>(texture->GetImageData()), 16, color);
    texture->Apply(true, false);
    return texture;
}

GameObject* TerrainWorld::MakeTreePrefab() {
    Mesh* mesh = CreateObject<Mesh>();
    mesh->SetVertices(std::vector<Vector3f>{{-2, 0, -1}, {0, 10, 0}, {2, 0, 1}});
    mesh->SetUv(0, std::vector<Vector2f>(3));
    mesh->SetTriangles(std::vector<uint32_t>{0, 1, 2});
    Material* material = Material::CreateMaterial(Shader::Find("Tree"), 0);
    material->SetTexture(FastPropertyName("_MainTex"), MakeTexture({255, 255, 255, 255}));
    GameObject& prefab = PhysicsWorld::Place();
    // Inactive, so that the prefab itself takes no part in the scene, only the trees made from it.
    prefab.SetActive(false);
    PhysicsWorld::Add<MeshFilter>(prefab, {{"m_Mesh", mesh}});
    PhysicsWorld::Add<MeshRenderer>(prefab, {{"m_Materials", {material}}});
    // Height 4 around a centre at 2 covers 0 to 4, so the capsule stands on the ground and ends
    // below the mesh's top at 10.
    PhysicsWorld::Add<CapsuleCollider>(prefab, {{"m_Radius", 0.5}, {"m_Height", 4}, {"m_Center", {0, 2, 0}}});
    return &prefab;
}

TerrainPlan TerrainWorld::PlanHills(int levels) {
    TerrainPlan plan;
    plan.levels = levels;
    plan.size.y = 20;
    // The waves add or take at most 5 + 1, so heights stay between 4 and 16, inside the range of 0
    // to 20 that size.y gives.
    plan.height = [](float x, float z) { return 10 + 5 * std::sin(x / 5) * std::cos(z / 7) + std::sin(x * z / 40); };
    plan.alphamapResolution = plan.baseMapResolution = 4;
    return plan;
}

TerrainPlan TerrainWorld::PlanMeadow(float density) {
    TerrainPlan plan = PlanHills(1);
    plan.details = {{.texture = MakeTexture({0, 255, 0, 255}), .density = [=](float, float) { return density; }}};
    plan.detailPatchCount = 4;
    plan.detailPatchSamples = 8;
    return plan;
}

TerrainPlan TerrainWorld::PlanWoods(int treeCount) {
    TerrainPlan plan = PlanHills(1);
    plan.treeKinds = {{MakeTreePrefab()}};
    // The fixed seed gives the same woods in each run. Braces evaluate from left to right, so x
    // takes the first number of each pair and z the second.
    Rand random(1);
    for (int i = 0; i < treeCount; ++i)
        plan.trees.push_back({0, plan.size.x * random.NextFraction(), plan.size.z * random.NextFraction()});
    return plan;
}

TerrainData& TerrainWorld::MakeData(const TerrainPlan& plan) {
    return *PPtr<TerrainData>(MakeTerrainData("Ground", plan).instanceID);
}

TerrainInstance& TerrainWorld::AddTerrain(TerrainData& data, const Vector3f& position) {
    TerrainInstance& terrain = GetTerrainManager()->CreateTerrain(PhysicsWorld::Place(position));
    terrain.SetTerrainData(&data);
    // Called by hand, and after SetTerrainData, so that the terrain has its data when it becomes
    // active.
    terrain.OnEnable();
    return terrain;
}

void TerrainWorld::MoveCamera(const Vector3f& position) { TransformOf(*camera).SetPosition(position); }

TerrainWorld::Draws TerrainWorld::Draw() {
    ++gPlayerFrameCounter;
    RenderManager::UpdateAllRenderers();
    GetRenderManager().RenderCameras();
    // The calls are dropped, so they don't pile up over many frames. The exchange empties the
    // draws, so the next frame's result holds none of these.
    device.TakeCalls();
    return std::exchange(device.draws, {});
}
