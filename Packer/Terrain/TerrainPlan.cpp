/*
 * Samples the functions of a terrain plan into the heights, splat weights, details and trees of a
 * TerrainData, and places such data below a parent. MakeTerrainData refuses an unfit plan before
 * it creates anything, then fills the four parts and wakes the asset last. Trees come after the
 * heights, as they are planted at height 0 and have it recalculated. The helpers work with
 * fractions from 0 to 1 across the terrain, which Evaluate turns into the lengths that the plan's
 * functions expect.
 */
#include "Packer/Terrain/TerrainPlan.h"
#include "Packer/Authoring.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Terrain/Terrain.h"

namespace {
// A detail's look is stored as its number, so both enumerations have to agree.
static_assert(int(TerrainPlan::Detail::kBillboard) == kDetailBillboard &&
              int(TerrainPlan::Detail::kStill) == kDetailVertexLit &&
              int(TerrainPlan::Detail::kWaving) == kDetailWaving);

/// The field's value at (u, v), which run from 0 to 1 across the terrain.
float Evaluate(const TerrainPlan::Field& field, const TerrainPlan& plan, float u, float v) {
    return field(u * plan.size.x, v * plan.size.z);
}

// Of four cells the first has its centre at 0.125 and the last at 0.875, so the border itself is
// never met.
float GetCellCenter(int cell, int cellCount) { return (float(cell) + 0.5f) / float(cellCount); }

/// The outermost texels are weighed on the border itself, so that adjoining terrains show no seam.
float GetAlphamapPlace(int texel, int side) {
    // With four texels the places are 0, 0.375, 0.625 and 1. A single texel can't lie on both
    // borders and takes the centre.
    if (side > 1 && (texel == 0 || texel == side - 1)) return texel == 0 ? 0.f : 1.f;
    return GetCellCenter(texel, side);
}

/// The game object of a prefab, which may be given by any of its components.
GameObject* FindGameObject(PackedObject prefab) { return GameObjectOf(PPtrToObject(prefab.instanceID)); }

void FillHeights(Heightmap& heightmap, const TerrainPlan& plan) {
    const int side = Heightmap::GetSamplesPerSide(plan.levels);
    // Samples stand at the corners of cells, so there is one cell fewer than samples and the
    // outermost samples lie on the border.
    const float cells = float(side - 1);
    std::vector<int16_t> samples;
    // The samples of one x follow each other: the one at (x, z) has the index x * side + z.
    for (int x = 0; x < side; ++x)
        for (int z = 0; z < side; ++z) {
            const float fraction = Evaluate(plan.height, plan, float(x) / cells, float(z) / cells) / plan.size.y;
            // Heights below 0 or above size.y are held at the limits, as they could not be stored
            // in a sample. The half rounds to the nearest step.
            samples.push_back(FloatToInt<int16_t>(std::clamp(fraction, 0.f, 1.f) * Heightmap::kFullSample + 0.5f));
        }
    // The scale is the extent of one cell in x and z, but the full height in y.
    heightmap.SetHeights(plan.levels, {plan.size.x / cells, plan.size.y, plan.size.z / cells}, samples);
    heightmap.SetDefaultPhysicMaterial(PPtr<PhysicMaterial>(plan.physicMaterial.instanceID));
    TerrainVector<int> measured;
    heightmap.RefreshStalePatches(measured);
}

/// Rounds running sums, so that the weights always add up to 255.
void WeighSplats(const TerrainPlan& plan, float u, float v, std::span<uint8_t> bytes) {
    TempVector<float> sums;
    // Negative weights count as 0, so the sums never fall and no share below is negative.
    for (const TerrainPlan::Splat& splat : plan.splats)
        sums.push_back((sums.empty() ? 0 : sums.back()) + std::max(Evaluate(splat.weight, plan, u, v), 0.f));
    int given = 0;
    for (size_t i = 0; i < sums.size(); ++i) {
        // Two equal weights have the sums 1 and 2, which become 128 and 255, so the bytes are 128
        // and 127. Rounding each weight by itself would give 128 twice. Where all weights are 0,
        // each sum counts as 255, and the first splat gets everything.
        const int due = sums.back() > 0 ? FloatToInt(255 * sums[i] / sums.back() + 0.5f) : 255;
        bytes[i] = uint8_t(due - std::exchange(given, due));
    }
}

void FillAlphamaps(std::span<Texture2D* const> alphamaps, const TerrainPlan& plan) {
    constexpr size_t kTexelBytes = SplatDatabase::kSplatsPerAlphamap;
    const int side = plan.alphamapResolution;
    // Holds one texel of all alphamaps in a row. With four splats to a map, the one at index 5
    // goes into byte 1 of the second map. Bytes beyond the last splat stay 0.
    std::vector<uint8_t> weights(alphamaps.size() * kTexelBytes);
    for (int texel = 0; texel < side * side; ++texel) {
        // Texels are stored in rows along x, so the remainder gives u and the quotient gives v.
        WeighSplats(plan, GetAlphamapPlace(texel % side, side), GetAlphamapPlace(texel / side, side), weights);
        for (size_t i = 0; i < alphamaps.size(); ++i)
            memcpy(alphamaps[i]->GetImageData() + size_t(texel) * kTexelBytes, &weights[i * kTexelBytes], kTexelBytes);
    }
}

void FillSplats(SplatDatabase& database, const TerrainPlan& plan) {
    const int side = plan.alphamapResolution;
    database.alphamapResolution = side;
    database.baseMapResolution = plan.baseMapResolution;
    for (const TerrainPlan::Splat& splat : plan.splats) {
        const PPtr<Texture2D> texture(splat.texture.instanceID);
        if (texture) texture->SetWrapMode(kTexWrapRepeat); // a picture from a file is clamped
        database.splats.push_back({texture, {}, {splat.tileSize, splat.tileSize}, {}});
    }

    // Asked for only now that the splats are listed: WeighSplats writes a byte for each of them,
    // and the maps must have room for all.
    std::vector<Texture2D*> alphamaps(size_t(database.GetNeededAlphamapCount()));
    for (Texture2D*& alphamap : alphamaps) {
        alphamap = CreateObjectAsleep<Texture2D>();
        alphamap->SetName("Alphamap");
        if (!alphamap->InitTexture(side, side, RGBA32, Texture2D::kInitMipMaps)) return;
        database.alphaTextures.push_back(alphamap);
    }
    FillAlphamaps(alphamaps, plan);
    for (Texture2D* alphamap : alphamaps) {
        // Has to follow the filling, which writes the largest mip level only; the smaller ones are
        // made from it here.
        alphamap->Apply(true, false);
        // Repeating would blend the weights of the opposite border into the edge.
        alphamap->SetWrapMode(kTexWrapClamp);
        alphamap->SetAnisoLevel(0); // never anisotropic, as weights change too slowly to gain from it
    }
}

// Whether the detail is a mesh depends on the prefab's ID alone; the texture is stored in either
// case. The dry scale gives the lower bounds of the size and the lush scale the upper ones.
DetailPrototype MakeDetailPrototype(const TerrainPlan::Detail& detail) {
    return {.prototype = FindGameObject(detail.prefab),
            .prototypeTexture = PPtr<Texture2D>(detail.texture.instanceID),
            .minWidth = detail.dryScale.x,
            .maxWidth = detail.lushScale.x,
            .minHeight = detail.dryScale.y,
            .maxHeight = detail.lushScale.y,
            .noiseSpread = detail.noiseSpread,
            .healthyColor = ToEngine(detail.lushColor),
            .dryColor = ToEngine(detail.dryColor),
            .renderMode = detail.look,
            .usePrototypeMesh = detail.prefab.instanceID != 0};
}

// A prefab takes precedence over the detail's own texture. Null when the prefab lacks a renderer
// or a material, or when the main texture is no Texture2D.
Texture2D* FindTexture(const DetailPrototype& prototype) {
    const GameObject* prefab = prototype.prototype;
    if (!prefab) return prototype.prototypeTexture;
    const Renderer* renderer = prefab->FindComponent<Renderer>();
    const Material* material = renderer && renderer->GetMaterialCount() ? renderer->GetMaterial(0).Deref() : nullptr;
    return material ? DynamicCast<Texture2D>(material->GetTexture(TerrainProperty::mainTex)) : nullptr;
}

/// Chance decides about fractions of an instance. An even pattern would stand in rows.
DetailPatch MakeDetailPatch(const TerrainPlan& plan, int patchX, int patchZ) {
    const int side = plan.detailPatchSamples, samplesAcross = side * plan.detailPatchCount;
    // Densities are per unit of area. A terrain of 100 by 100 with 4 patches of 25 samples a side
    // has 100 samples across, each of which stands for an area of 1.
    const float sampleArea = plan.size.x * plan.size.z / float(samplesAcross * samplesAcross);
    DetailPatch patch;
    // The patch's own index is the seed, so packing the same plan again gives the same plants,
    // whatever the other patches draw.
    Rand random(uint32_t(patchX + patchZ * plan.detailPatchCount));
    for (size_t layer = 0; layer < plan.details.size(); ++layer) {
        std::vector<uint8_t> counts;
        for (int sample = 0; sample < side * side; ++sample) {
            const float u = GetCellCenter(patchX * side + sample % side, samplesAcross);
            const float v = GetCellCenter(patchZ * side + sample / side, samplesAcross);
            const float wanted = std::max(Evaluate(plan.details[layer].density, plan, u, v), 0.f) * sampleArea;
            // For 2.3 wanted instances, a fraction below 0.3 gives 3 and a larger one gives 2,
            // which is 2.3 on average. Where none are wanted the result is 0.
            counts.push_back(FloatToInt<uint8_t>(std::ceil(wanted - random.NextFraction())));
        }
        // The maximum needs at least one count, which is why MakeTerrainData insists on a sample
        // per patch. A layer without instances here takes up no space in the patch.
        if (std::ranges::max(counts) == 0) continue;
        patch.layerIndices.push_back(uint8_t(layer));
        // Each layer adds side * side counts, in the same order as layerIndices, which is how a
        // count is matched to its layer.
        patch.numberOfObjects.insert(patch.numberOfObjects.end(), counts.begin(), counts.end());
    }
    return patch;
}

void FillDetails(DetailDatabase& database, const TerrainPlan& plan) {
    if (plan.details.empty()) return;
    for (const TerrainPlan::Detail& detail : plan.details) {
        database.prototypes.push_back(MakeDetailPrototype(detail));
        // Runs parallel to the prototypes. No entry is null, because MakeTerrainData has put the
        // same question to each detail beforehand.
        database.preloadTextures.push_back(FindTexture(database.prototypes.back()));
    }
    database.patchCount = plan.detailPatchCount;
    database.patchSamples = plan.detailPatchSamples;
    // Patches are stored in rows along x, so that patch (x, z) has the index x + z * patchCount,
    // the number that also seeds it.
    for (int z = 0; z < plan.detailPatchCount; ++z)
        for (int x = 0; x < plan.detailPatchCount; ++x) database.patches.push_back(MakeDetailPatch(plan, x, z));
    database.wavingGrassStrength = plan.waveStrength;
    database.wavingGrassAmount = plan.waveAmount;
    database.wavingGrassSpeed = plan.waveSpeed;
    database.wavingGrassTint = ToEngine(plan.waveTint);
}

void FillTrees(TreeDatabase& database, const TerrainPlan& plan) {
    for (const TerrainPlan::TreeKind& kind : plan.treeKinds)
        database.prototypes.push_back({FindGameObject(kind.prefab), kind.bendFactor});
    // Positions are fractions of the terrain's size, and a tree's kind is an index into the
    // prototypes, which therefore keep the plan's order. The height of 0 is only a placeholder
    // until the recalculation below.
    for (const TerrainPlan::PlantedTree& tree : plan.trees)
        database.instances.push_back({.position = {tree.x / plan.size.x, 0, tree.z / plan.size.z},
                                      .widthScale = tree.widthScale,
                                      .heightScale = tree.heightScale,
                                      .color = ColorRGBA32::FromColorRGBAf(ToEngine(tree.color)),
                                      .lightmapColor = {255, 255, 255, 255},
                                      .index = tree.kind});
    database.RecalculateTreeHeights();
}
} // namespace

PackedObject MakeTerrainData(const char* name, const TerrainPlan& plan) {
    constexpr size_t kMaxDetails = 256; // patches store a detail's index as a byte
    if (plan.levels < 0 || plan.levels > Heightmap::kMaxLevels || plan.details.size() > kMaxDetails ||
        plan.detailPatchSamples < 1) {
        ReportError(
            "The terrain '%s' can't be made: it may have 0 to %d levels and %zu details, and its detail patches "
            "need a sample.",
            name, Heightmap::kMaxLevels, kMaxDetails);
        return {};
    }
    // Builds a passing prototype, so that the check follows the same rules as FillDetails.
    const auto hasTexture = [](const auto& detail) { return FindTexture(MakeDetailPrototype(detail)) != nullptr; };
    if (!std::ranges::all_of(plan.details, hasTexture)) {
        ReportError("The terrain '%s' can't be made: each detail needs a texture, its own or one in its prefab's "
                    "material, whose colour isn't used.",
                    name);
        return {};
    }
    // Created asleep, so that it wakes only once, with all its parts filled and checked.
    auto* data = CreateObjectAsleep<TerrainData>();
    data->SetName(name);
    FillHeights(data->GetHeightmap(), plan);
    FillSplats(data->GetSplatDatabase(), plan);
    FillDetails(data->GetDetailDatabase(), plan);
    FillTrees(data->GetTreeDatabase(), plan);
    data->CheckConsistency();
    data->AwakeAfterLoad(kAwakeCreated); // reports damaged data already when packing
    return data;
}

Script::Ref<UlmarEngine::Transform> PlaceTerrain(const Script::Ref<UlmarEngine::Transform>& parent, const char* name,
                                                 const UlmarEngine::Vector3& position, PackedObject data,
                                                 const StoredFields& fields) {
    const Script::Ref<UlmarEngine::Transform> place = Place(parent, name, position);
    StoredFields all = fields;
    // Goes last because fields are set in order: this data wins over an m_TerrainData among the
    // caller's fields.
    all.push_back({"m_TerrainData", data});
    SetFields(place->gameObject()->AddComponent<UlmarEngine::Terrain>(), all);
    // The collider refers to the same data as the terrain, so that what is seen and what is
    // touched agree.
    AddComponent(place, "TerrainCollider", {{"m_TerrainData", data}});
    return place;
}
