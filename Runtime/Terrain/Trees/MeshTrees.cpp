#include "Runtime/Terrain/Trees/MeshTrees.h"
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Terrain/VegetationMath.h"
#include <cassert>
#include <numbers>

namespace {
constinit StaticPropertyName s_Scale("_Scale"), s_SquashPlaneNormal("_SquashPlaneNormal"),
    s_SquashAmount("_SquashAmount");

/// From 1 for a tree with its full depth to 0 for one that is as flat as its billboard.
float GetFullness(const TreeInstance& tree, const MeshTrees::Frame& frame) {
    constexpr float kNoCrossFade = 1e-6f;
    if (frame.crossFadeLength < kNoCrossFade) return 1;
    const float end = frame.billboardDistance + frame.crossFadeLength;
    return EaseInAndOut((end - std::sqrt(tree.temporaryDistance)) / frame.crossFadeLength);
}

/// The tree leans away from the wind, and turbulence rocks it by noise that travels over the ground.
Matrix4x4f ComputeBend(const Vector3f& root, const Vector4f& wind, float bendFactor, float time) {
    constexpr float kLeanDegrees = 7; // in a wind of strength 1
    constexpr float kCalm = 1e-5f;
    constexpr float kGustsPerUnit = 0.22f, kNoiseRowsPerUnit = 9.005f;
    constexpr Vector3f kGustsPerSecond = {4.7f, 0, 4.3f}, kRockDegrees = {0.7f, 0, 0.5f};
    const float radians = bendFactor * (std::numbers::pi_v<float> / 180);

    const auto rockAbout = [&](int axis) {
        const float along = root[axis] * kGustsPerUnit - time * kGustsPerSecond[axis];
        return radians * wind.w * kRockDegrees[axis] * TerrainNoise(along, root[axis] * kNoiseRowsPerUnit);
    };
    Quaternionf lean;
    if (const float strength = std::sqrt(wind.x * wind.x + wind.z * wind.z); strength > kCalm) {
        const float halfAngle = radians * kLeanDegrees * strength / 2, sine = std::sin(halfAngle);
        lean = {wind.z / strength * sine, 0, -wind.x / strength * sine, std::cos(halfAngle)};
    }
    Matrix4x4f bend;
    QuaternionToMatrix4x4(EulerToQuaternion({rockAbout(0), 0, rockAbout(2)}) * lean, bend);
    return bend;
}
} // namespace

void MeshTrees::DeleteTreeRenderers() {
    m_Blocks.clear();
    m_Trees.clear();
}

void MeshTrees::CreateTreeRenderers(const Forest& forest) {
    const int tree = GetTreeCount();
    assert(tree < forest.GetTreeCount());
    const TreePrototypeData& prototype = forest.GetPrototype(tree);
    Mesh* mesh = prototype.mesh;
    const Entry entry = {m_Trees.empty() ? 0 : m_Trees.back().first + m_Trees.back().count,
                         mesh ? std::min(prototype.parts.size(), size_t(mesh->GetSubMeshCount())) : 0};
    m_Trees.push_back(entry);
    while (m_Blocks.size() * kPerBlock < entry.first + entry.count) m_Blocks.push_back(std::make_unique<Block>());

    // The shader scales the tree, so the matrix only places it.
    const Vector3f root = forest.GetRoot(tree);
    const AABB box = forest.GetBox(tree);
    IntermediateRenderer::Settings settings = {.localBounds = {box.center - root, box.extent}};
    settings.matrix.SetTranslate(root);
    for (size_t part = 0; part < entry.count; ++part) {
        settings.material = prototype.parts[part].material.GetPPtr();
        GetRenderer(entry.first + part).Initialize(settings, mesh, int(part));
    }
}

void MeshTrees::SetupTreeRenderer(const Forest& forest, int index, const Frame& frame) {
    constexpr float kLeastDepth = 0.04f; // keeps a squashed tree's faces apart in the depth buffer
    const TreeInstance& tree = forest.GetTree(index);
    const TreePrototypeData& prototype = forest.GetPrototype(index);
    const Vector3f root = forest.GetRoot(index);
    const float fullness = GetFullness(tree, frame);
    const Vector4f wind = ComputeWindForceAtPoint(GetWindZones(), {root, forest.GetBox(index).extent});
    const Matrix4x4f bend = ComputeBend(root, wind, fullness * prototype.bendFactor, frame.time);
    const ColorRGBAf tint = ModulateColor(tree.color, tree.lightmapColor).ToColorRGBAf();
    const float planeOffset = prototype.width * tree.widthScale / 2 * frame.billboardOffset;

    const Entry entry = m_Trees[size_t(index)];
    for (size_t part = 0; part < entry.count; ++part) {
        TreeMeshIntermediateRenderer& renderer = GetRenderer(entry.first + part);
        PropertyBlock& block = renderer.GetOrCreateCustomProperties();
        block.Clear();
        block.AddMatrix(TerrainProperty::bendTree, bend);
        block.AddColor(TerrainProperty::color, tint * prototype.parts[part].baseColor);
        block.AddFloat(TerrainProperty::cutoff, 0.5f / prototype.parts[part].halfOverCutoff);
        block.AddVector(s_Scale, WithW(tree.GetScale(), 1));
        block.AddVector(s_SquashPlaneNormal, WithW(frame.cameraForward, planeOffset));
        block.AddFloat(s_SquashAmount, fullness + (1 - fullness) * kLeastDepth);
        block.AddVector(TerrainProperty::wind, wind);
        renderer.UpdateCustomPropertiesHash();
        renderer.SetLayer(frame.layer);
        renderer.castShadows = renderer.receiveShadows = fullness >= 1;
        // The tint contains the baked light, so no lightmap is sampled.
        renderer.SetLightmapIndex(frame.lightmapIndex == -1 ? -1 : BaseRenderer::kNotBakedLightmap);
    }
}

void MeshTrees::Collect(int tree, DynamicArray<SceneNode>& nodes, DynamicArray<AABB>& bounds) {
    const Entry entry = m_Trees[size_t(tree)];
    for (size_t part = 0; part < entry.count; ++part) {
        TreeMeshIntermediateRenderer& renderer = GetRenderer(entry.first + part);
        nodes.PushBack({.renderer = &renderer, .layer = renderer.GetLayer()});
        bounds.PushBack(renderer.GetWorldAABB());
    }
}
