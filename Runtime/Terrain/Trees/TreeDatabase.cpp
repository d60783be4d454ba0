#include "Runtime/Terrain/Trees/TreeDatabase.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainFlags.h"
#include "Runtime/Terrain/TerrainShaders.h"
#include <set>

static constinit StaticPropertyName s_HalfOverCutoff("_HalfOverCutoff");

static void WarnAboutPrefab(const GameObject& prefab, const char* complaint) {
    ReportFormatted(__FILE__, __LINE__, kReportWarning, prefab.GetInstanceID(), "The tree %s %s", prefab.GetName(),
                    complaint);
}

bool TreePrototypeData::SetupMaterial(Part& part, Material& material) {
    if (material.HasProperty(TerrainProperty::color)) part.baseColor = material.GetColor(TerrainProperty::color);
    if (material.HasProperty(TerrainProperty::cutoff))
        part.halfOverCutoff = 0.5f / material.GetFloat(TerrainProperty::cutoff);
    part.material.Reset(Material::CreateMaterialCopy(material, kHideAndDontSave));
    Material* billboard = Material::CreateMaterialCopy(material, kHideAndDontSave);
    part.billboardMaterial.Reset(billboard);

    Shader* shader = billboard->GetShader();
    Shader* billboardShader = shader ? shader->GetDependency("BillboardShader") : nullptr;
    if (!billboardShader) return false;
    billboard->SetShader(billboardShader);
    billboard->SetColor(TerrainProperty::color, part.baseColor);
    billboard->SetFloat(s_HalfOverCutoff, part.halfOverCutoff);
    billboard->SetMatrix(TerrainProperty::bendTree, {});
    return true;
}

void TreePrototypeData::Set(const TreePrototype& source, const TerrainData& owner) {
    const GameObject* prefab = source.prefab;
    if (!prefab)
        return ReportErrorAbout(owner.GetInstanceID(),
                                "A tree couldn't be loaded because the prefab is missing.\nPlease select any instance "
                                "of the %s asset in a scene and make it reference only tree prefabs that exist.",
                                owner.GetName());
    const MeshFilter* filter = prefab->FindComponent<MeshFilter>();
    const Renderer* renderer = prefab->FindComponent<Renderer>();
    if (!filter || !filter->GetMeshPPtr() || !renderer)
        return WarnAboutPrefab(*prefab, "couldn't be instanced because the prefab contains no valid mesh renderer");
    mesh = filter->GetMeshPPtr();

    for (int i = 0; i < renderer->GetMaterialCount(); ++i)
        if (!renderer->GetMaterial(i))
            return WarnAboutPrefab(*prefab, "couldn't be instanced because one of the materials is missing");
    parts.resize(size_t(renderer->GetMaterialCount()));
    for (size_t i = 0; i < parts.size(); ++i)
        if (!SetupMaterial(parts[i], *renderer->GetMaterial(int(i))))
            WarnAboutPrefab(*prefab, "must use the Nature/Soft Occlusion shader. Otherwise billboarding/lighting will "
                                     "not work correctly.");

    constexpr float kWidthPerReach = 1.9f;
    bounds = mesh->GetBounds();
    const Vector3f reach = Max(Abs(bounds.GetMin()), Abs(bounds.GetMax()));
    height = 2 * bounds.extent.y;
    top = bounds.GetMax().y;
    width = kWidthPerReach * std::max(reach.x, reach.z);
    aspect = width / height;
    bendFactor = source.bendFactor;
}

TreeDatabase::TreeDatabase(TerrainData& owner) : m_Owner(owner) {}

void TreeDatabase::ReleasePrototypeData() { m_PrototypeData.clear(); }

void TreeDatabase::RefreshPrototypes() {
    ReleasePrototypeData();
    m_PrototypeData.resize(prototypes.size());
    for (size_t i = 0; i < prototypes.size(); ++i) m_PrototypeData[i].Set(prototypes[i], m_Owner);
    m_Owner.UpdateUsers(TerrainChanged::kFlushEverythingImmediately);
}

// ---- Instances

void TreeDatabase::ValidateTrees() {
    std::set<int> invalid;
    for (TreeInstance& tree : instances) {
        for (int axis = 0; axis < 3; ++axis) // NaN becomes 0
            tree.position[axis] = tree.position[axis] > 0 ? std::min(tree.position[axis], 1.f) : 0;
        if (!HasPrototype(tree.index)) invalid.insert(tree.index);
    }
    std::erase_if(instances, [this](const TreeInstance& tree) { return !HasPrototype(tree.index); });
    for (int index : invalid) ReportError("Tree removed: invalid prototype index %d", index);
}

void TreeDatabase::TreesChanged() {
    ValidateTrees();
    m_Owner.UpdateUsers(TerrainChanged::kTreeInstances);
}

void TreeDatabase::PutOnGround(TreeInstance& tree) const {
    const Heightmap& heightmap = m_Owner.GetHeightmap();
    tree.position.y = heightmap.InterpolatedHeightAt(tree.position.x, tree.position.z) / heightmap.TerrainSize().y;
}

bool TreeDatabase::AddTree(TreeInstance tree) {
    if (!HasPrototype(tree.index)) {
        ReportError("Cannot add tree instance: invalid prototype index %d", tree.index);
        return false;
    }
    PutOnGround(tree);
    instances.push_back(tree);
    TreesChanged();
    return true;
}

int TreeDatabase::RemoveTrees(const Vector2f& position, float radius, int prototypeIndex) {
    const size_t removed = std::erase_if(instances, [&](const TreeInstance& tree) {
        const Vector2f offset = Vector2f{tree.position.x, tree.position.z} - position;
        return (prototypeIndex == kAnyPrototype || tree.index == prototypeIndex) &&
               SqrMagnitude(offset) <= radius * radius;
    });
    if (removed) TreesChanged();
    return int(removed);
}

void TreeDatabase::RecalculateTreeHeights() {
    for (TreeInstance& tree : instances) PutOnGround(tree);
    TreesChanged();
}
