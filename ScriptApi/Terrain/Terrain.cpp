#include "ScriptApi/Terrain/Terrain.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Physics/TerrainCollider.h"

namespace UlmarEngine {
namespace {
/// A value that both the component and the engine's instance hold.
template <class T> struct Setting {
    Setting(const char* getter, const char* setter) : get(getter), set(setter) {}

    /// Brings the instance into line with the field.
    T Read(void* instance, const T& field) const {
        if (!(get(instance) == field)) set(instance, field);
        return field;
    }

    Native<T(void* instance)> get;
    Native<void(void* instance, T value)> set;
};

Setting<Ref<TerrainData>> s_TerrainData{"UlmarEngine.Terrain::Internal_GetTerrainData",
                                        "UlmarEngine.Terrain::Internal_SetTerrainData"};
Setting<float> s_TreeDistance{"UlmarEngine.Terrain::Internal_GetTreeDistance",
                              "UlmarEngine.Terrain::Internal_SetTreeDistance"};
Setting<float> s_TreeBillboardDistance{"UlmarEngine.Terrain::Internal_GetTreeBillboardDistance",
                                       "UlmarEngine.Terrain::Internal_SetTreeBillboardDistance"};
Setting<float> s_TreeCrossFadeLength{"UlmarEngine.Terrain::Internal_GetTreeCrossFadeLength",
                                     "UlmarEngine.Terrain::Internal_SetTreeCrossFadeLength"};
Setting<int32_t> s_TreeMaximumFullLODCount{"UlmarEngine.Terrain::Internal_GetTreeMaximumFullLODCount",
                                           "UlmarEngine.Terrain::Internal_SetTreeMaximumFullLODCount"};
Setting<float> s_DetailObjectDistance{"UlmarEngine.Terrain::Internal_GetDetailObjectDistance",
                                      "UlmarEngine.Terrain::Internal_SetDetailObjectDistance"};
Setting<float> s_DetailObjectDensity{"UlmarEngine.Terrain::Internal_GetDetailObjectDensity",
                                     "UlmarEngine.Terrain::Internal_SetDetailObjectDensity"};
Setting<float> s_HeightmapPixelError{"UlmarEngine.Terrain::Internal_GetHeightmapPixelError",
                                     "UlmarEngine.Terrain::Internal_SetHeightmapPixelError"};
Setting<float> s_BasemapDistance{"UlmarEngine.Terrain::Internal_GetBasemapDistance",
                                 "UlmarEngine.Terrain::Internal_SetBasemapDistance"};
Setting<int32_t> s_HeightmapMaximumLOD{"UlmarEngine.Terrain::Internal_GetHeightmapMaximumLOD",
                                       "UlmarEngine.Terrain::Internal_SetHeightmapMaximumLOD"};
Setting<bool> s_CastShadows{"UlmarEngine.Terrain::Internal_GetCastShadows",
                            "UlmarEngine.Terrain::Internal_SetCastShadows"};
Setting<int32_t> s_LightmapIndex{"UlmarEngine.Terrain::Internal_GetLightmapIndex",
                                 "UlmarEngine.Terrain::Internal_SetLightmapIndex"};
Setting<int32_t> s_LightmapSize{"UlmarEngine.Terrain::Internal_GetLightmapSize",
                                "UlmarEngine.Terrain::Internal_SetLightmapSize"};
Setting<bool> s_DrawTreesAndFoliage{"UlmarEngine.Terrain::Internal_GetDrawTreesAndFoliage",
                                    "UlmarEngine.Terrain::Internal_SetDrawTreesAndFoliage"};
Setting<bool> s_CollectDetailPatches{"UlmarEngine.Terrain::Internal_GetCollectDetailPatches",
                                     "UlmarEngine.Terrain::Internal_SetCollectDetailPatches"};
Setting<Ref<Material>> s_MaterialTemplate{"UlmarEngine.Terrain::Internal_GetMaterialTemplate",
                                          "UlmarEngine.Terrain::Internal_SetMaterialTemplate"};
Setting<int32_t> s_EditorRenderFlags{"UlmarEngine.Terrain::GetEditorRenderFlags",
                                     "UlmarEngine.Terrain::SetEditorRenderFlags"};

Native<void(const Terrain*)> makeSureObjectIsAlive{"UlmarEngine.Terrain::MakeSureObjectIsAlive"};
Native<void*(const Terrain*)> construct{"UlmarEngine.Terrain::Construct"};
Native<void(void*)> cleanup{"UlmarEngine.Terrain::Cleanup"};
Native<void(void*)> onEnable{"UlmarEngine.Terrain::Internal_OnEnable"};
Native<void(void*)> onDisable{"UlmarEngine.Terrain::Internal_OnDisable"};
Native<void(void*, TerrainChangedFlags)> onTerrainChanged{"UlmarEngine.Terrain::Internal_OnTerrainChanged"};
Native<void(void*)> flush{"UlmarEngine.Terrain::Internal_Flush"};
Native<void(void*)> applyDelayedModification{"UlmarEngine.Terrain::Internal_ApplyDelayedHeightmapModification"};
Native<Vector3(void*)> getPosition{"UlmarEngine.Terrain::Internal_GetPosition"};
Native<float(void*, const Vector3&)> sampleHeight{"UlmarEngine.Terrain::INTERNAL_CALL_Internal_SampleHeight"};
Native<void(void*, const TreeInstance&)> addTreeInstance{"UlmarEngine.Terrain::INTERNAL_CALL_Internal_AddTreeInstance"};
Native<void(void*, const Vector2&, float, int32_t)> removeTrees{
    "UlmarEngine.Terrain::INTERNAL_CALL_Internal_RemoveTrees"};
Native<void(void*, void*, void*, void*, void*)> setNeighbors{"UlmarEngine.Terrain::Internal_SetNeighbors"};
Native<Ref<Terrain>()> getActiveTerrain{"UlmarEngine.Terrain::get_activeTerrain"};
Native<Array<Ref<Terrain>>()> getActiveTerrains{"UlmarEngine.Terrain::get_activeTerrains"};
} // namespace

void Terrain::Describe(Description<Terrain>& type) {
    type.Class<ScriptBehaviour>("UlmarEngine.Terrain", AddComponentMenu{""}, ExecuteInEditMode());
    type.Field("m_TerrainData", &Terrain::m_TerrainData, SerializeField());
    type.Field("m_TreeDistance", &Terrain::m_TreeDistance, SerializeField());
    type.Field("m_TreeBillboardDistance", &Terrain::m_TreeBillboardDistance, SerializeField());
    type.Field("m_TreeCrossFadeLength", &Terrain::m_TreeCrossFadeLength, SerializeField());
    type.Field("m_TreeMaximumFullLODCount", &Terrain::m_TreeMaximumFullLODCount, SerializeField());
    type.Field("m_DetailObjectDistance", &Terrain::m_DetailObjectDistance, SerializeField());
    type.Field("m_DetailObjectDensity", &Terrain::m_DetailObjectDensity, SerializeField());
    type.Field("m_HeightmapPixelError", &Terrain::m_HeightmapPixelError, SerializeField());
    type.Field("m_SplatMapDistance", &Terrain::m_SplatMapDistance, SerializeField());
    type.Field("m_HeightmapMaximumLOD", &Terrain::m_HeightmapMaximumLOD, SerializeField());
    type.Field("m_CastShadows", &Terrain::m_CastShadows, SerializeField());
    type.Field("m_LightmapIndex", &Terrain::m_LightmapIndex, SerializeField());
    type.Field("m_LightmapSize", &Terrain::m_LightmapSize, SerializeField());
    type.Field("m_DrawTreesAndFoliage", &Terrain::m_DrawTreesAndFoliage, SerializeField());
    type.Field("m_CollectDetailPatches", &Terrain::m_CollectDetailPatches, SerializeField());
    type.Field("m_MaterialTemplate", &Terrain::m_MaterialTemplate, SerializeField());

    type.Property("terrainData", &Terrain::terrainData, &Terrain::SetTerrainData);
    type.Property("treeDistance", &Terrain::treeDistance, &Terrain::SetTreeDistance);
    type.Property("treeBillboardDistance", &Terrain::treeBillboardDistance, &Terrain::SetTreeBillboardDistance);
    type.Property("treeCrossFadeLength", &Terrain::treeCrossFadeLength, &Terrain::SetTreeCrossFadeLength);
    type.Property("treeMaximumFullLODCount", &Terrain::treeMaximumFullLODCount, &Terrain::SetTreeMaximumFullLODCount);
    type.Property("detailObjectDistance", &Terrain::detailObjectDistance, &Terrain::SetDetailObjectDistance);
    type.Property("detailObjectDensity", &Terrain::detailObjectDensity, &Terrain::SetDetailObjectDensity);
    type.Property("heightmapPixelError", &Terrain::heightmapPixelError, &Terrain::SetHeightmapPixelError);
    type.Property("basemapDistance", &Terrain::basemapDistance, &Terrain::SetBasemapDistance);
    type.Property("heightmapMaximumLOD", &Terrain::heightmapMaximumLOD, &Terrain::SetHeightmapMaximumLOD);
    type.Property("castShadows", &Terrain::castShadows, &Terrain::SetCastShadows);
    type.Property("lightmapIndex", &Terrain::lightmapIndex, &Terrain::SetLightmapIndex);
    type.Property("lightmapSize", &Terrain::lightmapSize, &Terrain::SetLightmapSize);
    type.Property("drawTreesAndFoliage", &Terrain::drawTreesAndFoliage, &Terrain::SetDrawTreesAndFoliage);
    type.Property("collectDetailPatches", &Terrain::collectDetailPatches, &Terrain::SetCollectDetailPatches);
    type.Property("materialTemplate", &Terrain::materialTemplate, &Terrain::SetMaterialTemplate);
    type.Property("splatmapDistance", &Terrain::splatmapDistance, &Terrain::SetSplatmapDistance);
    type.Property("editorRenderFlags", &Terrain::editorRenderFlags, &Terrain::SetEditorRenderFlags);

    type.Method("OnEnable", &Terrain::OnEnable);
    type.Method("OnDisable", &Terrain::OnDisable);
    type.Method("OnDestroy", &Terrain::OnDestroy);
    type.Method("OnTerrainChanged", &Terrain::OnTerrainChanged);
    type.Method("SetNeighbors", &Terrain::SetNeighbors);
    type.Method("AddTreeInstance", &Terrain::AddTreeInstance);
    type.Method("RemoveTrees", &Terrain::RemoveTrees);
    type.Method("Flush", &Terrain::Flush);
    type.Method("ApplyDelayedHeightmapModification", &Terrain::ApplyDelayedHeightmapModification);
    type.Method("SetLightmapIndex", &Terrain::SetLightmapIndex);
    type.Method("ShiftLightmapIndex", &Terrain::ShiftLightmapIndex);
    type.Method("ReconnectTerrainData", &Terrain::ReconnectTerrainData);
}

// ---- The engine's instance

void* Terrain::InstanceObject() const {
    makeSureObjectIsAlive(this);
    if (m_TerrainInstance) return m_TerrainInstance;
    void* instance = m_TerrainInstance = construct(this);
    s_TerrainData.set(instance, m_TerrainData);
    s_TreeDistance.set(instance, m_TreeDistance);
    s_TreeBillboardDistance.set(instance, m_TreeBillboardDistance);
    s_TreeCrossFadeLength.set(instance, m_TreeCrossFadeLength);
    s_TreeMaximumFullLODCount.set(instance, m_TreeMaximumFullLODCount);
    s_DetailObjectDistance.set(instance, m_DetailObjectDistance);
    s_DetailObjectDensity.set(instance, m_DetailObjectDensity);
    s_HeightmapPixelError.set(instance, m_HeightmapPixelError);
    s_BasemapDistance.set(instance, m_SplatMapDistance);
    s_HeightmapMaximumLOD.set(instance, m_HeightmapMaximumLOD);
    s_CastShadows.set(instance, m_CastShadows);
    s_LightmapIndex.set(instance, m_LightmapIndex);
    s_LightmapSize.set(instance, m_LightmapSize);
    s_DrawTreesAndFoliage.set(instance, m_DrawTreesAndFoliage);
    s_CollectDetailPatches.set(instance, m_CollectDetailPatches);
    s_MaterialTemplate.set(instance, m_MaterialTemplate);
    return instance;
}

void Terrain::OnEnable() { onEnable(InstanceObject()); }
void Terrain::OnDisable() { onDisable(InstanceObject()); }
void Terrain::OnTerrainChanged(TerrainChangedFlags flags) { onTerrainChanged(InstanceObject(), flags); }

void Terrain::OnDestroy() {
    OnDisable();
    cleanup(std::exchange(m_TerrainInstance, nullptr));
}

// One that was never active gets no OnDestroy.
Terrain::~Terrain() {
    if (m_TerrainInstance && cleanup) cleanup(m_TerrainInstance);
}

// ---- Settings

Ref<TerrainData> Terrain::terrainData() const { return s_TerrainData.Read(InstanceObject(), m_TerrainData); }
void Terrain::SetTerrainData(const Ref<TerrainData>& value) {
    s_TerrainData.set(InstanceObject(), m_TerrainData = value);
}

float Terrain::treeDistance() const { return s_TreeDistance.Read(InstanceObject(), m_TreeDistance); }
void Terrain::SetTreeDistance(float value) { s_TreeDistance.set(InstanceObject(), m_TreeDistance = value); }

float Terrain::treeBillboardDistance() const {
    return s_TreeBillboardDistance.Read(InstanceObject(), m_TreeBillboardDistance);
}
void Terrain::SetTreeBillboardDistance(float value) {
    s_TreeBillboardDistance.set(InstanceObject(), m_TreeBillboardDistance = value);
}

float Terrain::treeCrossFadeLength() const {
    return s_TreeCrossFadeLength.Read(InstanceObject(), m_TreeCrossFadeLength);
}
void Terrain::SetTreeCrossFadeLength(float value) {
    s_TreeCrossFadeLength.set(InstanceObject(), m_TreeCrossFadeLength = value);
}

int32_t Terrain::treeMaximumFullLODCount() const {
    return s_TreeMaximumFullLODCount.Read(InstanceObject(), m_TreeMaximumFullLODCount);
}
void Terrain::SetTreeMaximumFullLODCount(int32_t value) {
    s_TreeMaximumFullLODCount.set(InstanceObject(), m_TreeMaximumFullLODCount = value);
}

float Terrain::detailObjectDistance() const {
    return s_DetailObjectDistance.Read(InstanceObject(), m_DetailObjectDistance);
}
void Terrain::SetDetailObjectDistance(float value) {
    s_DetailObjectDistance.set(InstanceObject(), m_DetailObjectDistance = value);
}

float Terrain::detailObjectDensity() const {
    return s_DetailObjectDensity.Read(InstanceObject(), m_DetailObjectDensity);
}
void Terrain::SetDetailObjectDensity(float value) {
    s_DetailObjectDensity.set(InstanceObject(), m_DetailObjectDensity = value);
}

float Terrain::heightmapPixelError() const {
    return s_HeightmapPixelError.Read(InstanceObject(), m_HeightmapPixelError);
}
void Terrain::SetHeightmapPixelError(float value) {
    s_HeightmapPixelError.set(InstanceObject(), m_HeightmapPixelError = value);
}

float Terrain::basemapDistance() const { return s_BasemapDistance.Read(InstanceObject(), m_SplatMapDistance); }
void Terrain::SetBasemapDistance(float value) { s_BasemapDistance.set(InstanceObject(), m_SplatMapDistance = value); }

int32_t Terrain::heightmapMaximumLOD() const {
    return s_HeightmapMaximumLOD.Read(InstanceObject(), m_HeightmapMaximumLOD);
}
void Terrain::SetHeightmapMaximumLOD(int32_t value) {
    s_HeightmapMaximumLOD.set(InstanceObject(), m_HeightmapMaximumLOD = value);
}

bool Terrain::castShadows() const { return s_CastShadows.Read(InstanceObject(), m_CastShadows); }
void Terrain::SetCastShadows(bool value) { s_CastShadows.set(InstanceObject(), m_CastShadows = value); }

int32_t Terrain::lightmapIndex() const { return s_LightmapIndex.Read(InstanceObject(), m_LightmapIndex); }
void Terrain::SetLightmapIndex(int32_t value) { s_LightmapIndex.set(InstanceObject(), m_LightmapIndex = value); }

int32_t Terrain::lightmapSize() const { return s_LightmapSize.Read(InstanceObject(), m_LightmapSize); }
void Terrain::SetLightmapSize(int32_t value) { s_LightmapSize.set(InstanceObject(), m_LightmapSize = value); }

bool Terrain::drawTreesAndFoliage() const {
    return s_DrawTreesAndFoliage.Read(InstanceObject(), m_DrawTreesAndFoliage);
}
void Terrain::SetDrawTreesAndFoliage(bool value) {
    s_DrawTreesAndFoliage.set(InstanceObject(), m_DrawTreesAndFoliage = value);
}

bool Terrain::collectDetailPatches() const {
    return s_CollectDetailPatches.Read(InstanceObject(), m_CollectDetailPatches);
}
void Terrain::SetCollectDetailPatches(bool value) {
    s_CollectDetailPatches.set(InstanceObject(), m_CollectDetailPatches = value);
}

Ref<Material> Terrain::materialTemplate() const {
    return s_MaterialTemplate.Read(InstanceObject(), m_MaterialTemplate);
}
void Terrain::SetMaterialTemplate(const Ref<Material>& value) {
    s_MaterialTemplate.set(InstanceObject(), m_MaterialTemplate = value);
}

TerrainRenderFlags Terrain::editorRenderFlags() const {
    return TerrainRenderFlags(s_EditorRenderFlags.get(InstanceObject()));
}
void Terrain::SetEditorRenderFlags(TerrainRenderFlags value) {
    s_EditorRenderFlags.set(InstanceObject(), int32_t(value));
}

void Terrain::ShiftLightmapIndex(int32_t offset) { SetLightmapIndex(lightmapIndex() + offset); }

// ---- Methods

Vector3 Terrain::GetPosition() const { return getPosition(InstanceObject()); }
float Terrain::SampleHeight(const Vector3& worldPosition) const {
    return sampleHeight(InstanceObject(), worldPosition);
}
void Terrain::AddTreeInstance(const TreeInstance& instance) { addTreeInstance(InstanceObject(), instance); }
void Terrain::ApplyDelayedHeightmapModification() { applyDelayedModification(InstanceObject()); }
void Terrain::Flush() { flush(InstanceObject()); }

void Terrain::RemoveTrees(const Vector2& position, float radius, int32_t prototypeIndex) {
    removeTrees(InstanceObject(), position, radius, prototypeIndex);
}

void Terrain::SetNeighbors(const Ref<Terrain>& left, const Ref<Terrain>& top, const Ref<Terrain>& right,
                           const Ref<Terrain>& bottom) {
    const auto instanceOf = [](const Ref<Terrain>& terrain) { return terrain ? terrain->InstanceObject() : nullptr; };
    setNeighbors(InstanceObject(), instanceOf(left), instanceOf(top), instanceOf(right), instanceOf(bottom));
}

Ref<Terrain> Terrain::activeTerrain() { return getActiveTerrain(); }
Array<Ref<Terrain>> Terrain::activeTerrains() { return getActiveTerrains(); }

Ref<GameObject> Terrain::CreateTerrainGameObject(const Ref<TerrainData>& assignTerrain) {
    const Ref<GameObject> object =
        New<GameObject>("Terrain", Array<const Type*>{&TypeOf<Terrain>(), &TypeOf<TerrainCollider>()});
    object->SetIsStatic(true);
    const Ref<Terrain> terrain = object->GetComponent<Terrain>();
    object->GetComponent<TerrainCollider>()->SetTerrainData(assignTerrain);
    terrain->SetTerrainData(assignTerrain);
    terrain->OnEnable();
    return object;
}

void Terrain::ReconnectTerrainData() {
    for (const Ref<Terrain>& terrain : activeTerrains()) {
        const Ref<TerrainData> data = terrain->terrainData();
        if (data && data->HasUser(terrain->gameObject())) continue;
        terrain->OnDisable();
        if (data) terrain->OnEnable();
    }
}

} // namespace UlmarEngine
