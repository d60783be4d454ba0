#pragma once
#include "Packer/StoredFields.h"
#include "ScriptApi/Object/Transform.h"
#include <functional>

/// A terrain's asset as its author describes it, by functions over the ground:
///
///     TerrainPlan plan;
///     plan.height = [](float x, float z) { return 5 + 4 * std::sin(x / 20) * std::cos(z / 15); };
///     plan.splats = {{.texture = grass}};
///     PlaceTerrain(scene, "Hills", {0, 0, 0}, MakeTerrainData("Hills", plan));
///
/// Places are in world units from the terrain's first corner. Textures and the meshes of details must stay readable.
struct TerrainPlan {
    using Field = std::function<float(float x, float z)>;

    struct Splat {
        PackedObject texture; // its sides are powers of two
        float tileSize = 15;
        Field weight = [](float, float) { return 1.f; }; // in proportion to the other splats'
    };

    /// Grass, flowers or pebbles.
    struct Detail {
        enum Look { kBillboard, kStill, kWaving }; // a billboard needs a texture
        Look look = kBillboard;
        PackedObject texture = {}, prefab = {}; // one of the two; a prefab has one mesh and one textured material
        UlmarEngine::Vector2 dryScale = {1, 1}, lushScale = {2, 2}; // width and height
        UlmarEngine::Color dryColor = UlmarEngine::Color::white(), lushColor = UlmarEngine::Color::white();
        float noiseSpread = 0.1f; // changes between dry and lush, for each unit of length
        Field density;            // how many stand on a square unit
    };

    struct TreeKind {
        PackedObject prefab; // a mesh with a Soft Occlusion shader; with a capsule collider its trees are solid
        float bendFactor = 1;
    };

    struct PlantedTree {
        int kind = 0;
        float x = 0, z = 0;
        float widthScale = 1, heightScale = 1;
        UlmarEngine::Color color = UlmarEngine::Color::white();
    };

    UlmarEngine::Vector3 size = {128, 32, 128};
    int levels = 3;                                  // each side has 16 * 2^levels cells
    Field height = [](float, float) { return 0.f; }; // from 0 to size.y
    PackedObject physicMaterial;

    std::vector<Splat> splats;
    int alphamapResolution = 128, baseMapResolution = 256; // powers of two

    std::vector<Detail> details;
    int detailPatchCount = 8, detailPatchSamples = 16; // along one side of the terrain, and of a patch
    float waveStrength = 0.5f, waveAmount = 0.5f, waveSpeed = 0.5f;
    UlmarEngine::Color waveTint = {0.5f, 0.5f, 0.5f}; // of grass in a gust; this grey changes nothing

    std::vector<TreeKind> treeKinds;
    std::vector<PlantedTree> trees;
};

PackedObject MakeTerrainData(const char* name, const TerrainPlan& plan);

/// A game object with a Terrain and a TerrainCollider. The fields are the former's: {{"m_TreeDistance", 300}}.
Script::Ref<UlmarEngine::Transform> PlaceTerrain(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                 const UlmarEngine::Vector3& position, PackedObject data,
                                                 const StoredFields& fields = {});
