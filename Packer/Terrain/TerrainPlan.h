#pragma once
#include "Packer/StoredFields.h"
#include "ScriptApi/Object/Transform.h"
#include <functional>

/// Describes a terrain's asset, by functions over the ground:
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
        PackedObject texture; // with sides that are powers of two; it is set to repeat
        float tileSize = 15;
        Field weight = [](float, float) { return 1.f; }; // relative to the other splats' weights
    };

    /// Grass, flowers or pebbles.
    struct Detail {
        enum Look { kBillboard, kStill, kWaving }; // a billboard needs a texture
        Look look = kBillboard;
        // Set one of the two. A prefab has one textured material, and one mesh, which needs texture coordinates.
        PackedObject texture = {}, prefab = {};
        UlmarEngine::Vector2 dryScale = {1, 1}, lushScale = {2, 2}; // width and height
        UlmarEngine::Color dryColor = UlmarEngine::Color::white(), lushColor = UlmarEngine::Color::white();
        float noiseSpread = 0.1f;                         // noise cells between dry and lush per world unit
        Field density = [](float, float) { return 1.f; }; // instances per square unit
    };

    struct TreeKind {
        PackedObject prefab; // a mesh with a Soft Occlusion shader; a capsule collider makes its trees solid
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
    // The wind in the grass: the pace of its gusts, how far they push the tips (0.3 world units at 1, which is too much
    // for a lawn), and how closely they follow each other.
    float waveStrength = 0.5f, waveAmount = 0.5f, waveSpeed = 0.5f;
    UlmarEngine::Color waveTint = {0.5f, 0.5f, 0.5f}; // colours the grass in a gust; the default grey changes nothing

    std::vector<TreeKind> treeKinds;
    std::vector<PlantedTree> trees;
};

/// Null, with a report, when there are too many levels or details, or when a detail has no texture.
PackedObject MakeTerrainData(const char* name, const TerrainPlan& plan);

/// Adds a game object with a Terrain, which gets the fields, such as {{"m_TreeDistance", 300}}, and a TerrainCollider.
Script::Ref<UlmarEngine::Transform> PlaceTerrain(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                 const UlmarEngine::Vector3& position, PackedObject data,
                                                 const StoredFields& fields = {});
