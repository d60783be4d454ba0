#include "Runtime/Bindings/Terrain/BindTerrain.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainCollider.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainInstance.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Physics/TerrainCollider.h"
#include "ScriptApi/Terrain/Terrain.h"

namespace {
namespace Api = UlmarEngine;
using Script::Ref;

ASSERT_SAME_FIELD(TreeInstance, position, Api::TreeInstance, m_Position);
ASSERT_SAME_FIELD(TreeInstance, widthScale, Api::TreeInstance, m_WidthScale);
ASSERT_SAME_FIELD(TreeInstance, heightScale, Api::TreeInstance, m_HeightScale);
ASSERT_SAME_FIELD(TreeInstance, color, Api::TreeInstance, m_Color);
ASSERT_SAME_FIELD(TreeInstance, lightmapColor, Api::TreeInstance, m_LightmapColor);
ASSERT_SAME_FIELD(TreeInstance, index, Api::TreeInstance, m_Index);
ASSERT_SAME_VALUE(TerrainChanged::kHeightmap, Api::TerrainChangedFlags::Heightmap);
ASSERT_SAME_VALUE(TerrainChanged::kTreeInstances, Api::TerrainChangedFlags::TreeInstances);
ASSERT_SAME_VALUE(TerrainChanged::kDelayedHeightmapUpdate, Api::TerrainChangedFlags::DelayedHeightmapUpdate);
ASSERT_SAME_VALUE(TerrainChanged::kFlushEverythingImmediately, Api::TerrainChangedFlags::FlushEverythingImmediately);
ASSERT_SAME_VALUE(TerrainChanged::kRemoveDirtyDetailsImmediately,
                  Api::TerrainChangedFlags::RemoveDirtyDetailsImmediately);
ASSERT_SAME_VALUE(TerrainChanged::kWillBeDestroyed, Api::TerrainChangedFlags::WillBeDestroyed);
ASSERT_SAME_VALUE(kTerrainHeightmap, Api::TerrainRenderFlags::heightmap);
ASSERT_SAME_VALUE(kTerrainTrees, Api::TerrainRenderFlags::trees);
ASSERT_SAME_VALUE(kTerrainDetails, Api::TerrainRenderFlags::details);

TerrainInstance& Self(void* instance) { return *static_cast<TerrainInstance*>(instance); }

// ---- Life

void* Construct(const Api::Terrain* self) {
    GameObject* gameObject = Unwrap<Component>(self).GetGameObject();
    if (!gameObject) throw Api::NullReferenceException();
    return &GetTerrainManager()->CreateTerrain(*gameObject);
}

void Cleanup(void* instance) {
    if (TerrainManager* manager = GetTerrainManager()) manager->DestroyTerrain(static_cast<TerrainInstance*>(instance));
}

Ref<Api::Terrain> FindComponentOf(const TerrainInstance* terrain) {
    const Ref<Api::GameObject> gameObject = Wrap<Api::GameObject>(terrain ? terrain->GetGameObject() : nullptr);
    return gameObject ? gameObject->GetComponent<Api::Terrain>() : nullptr;
}

Ref<Api::Terrain> GetActiveTerrain() { return FindComponentOf(GetTerrainManager()->GetActiveTerrain()); }

Api::Array<Ref<Api::Terrain>> GetActiveTerrains() {
    Api::Array<Ref<Api::Terrain>> components;
    for (const TerrainInstance* terrain : GetTerrainManager()->GetActiveTerrains())
        components.push_back(FindComponentOf(terrain));
    return components;
}

template <auto method> void Call(void* instance) { (Self(instance).*method)(); }

void OnTerrainChanged(void* instance, Api::TerrainChangedFlags flags) { Self(instance).OnTerrainChanged(int(flags)); }

// ---- Settings

template <auto field> void BindSetting(Script::NativeBinder& binder, const char* getter, const char* setter) {
    using Value = std::remove_reference_t<decltype(TerrainSettings().*field)>;
    binder.Bind(
        getter, +[](void* instance) { return Self(instance).settings.*field; });
    binder.Bind(
        setter, +[](void* instance, Value value) { Self(instance).settings.*field = value; });
}

Ref<Api::TerrainData> GetData(void* instance) { return Wrap<Api::TerrainData>(Self(instance).GetTerrainData()); }
void SetData(void* instance, Ref<Api::TerrainData> data) { Self(instance).SetTerrainData(Unwrap<TerrainData>(data)); }

Ref<Api::Material> GetTemplate(void* instance) {
    return Wrap<Api::Material>(Self(instance).settings.materialTemplate.Deref());
}
void SetTemplate(void* instance, Ref<Api::Material> material) {
    Self(instance).settings.materialTemplate = Unwrap<Material>(material);
}

float GetDensity(void* instance) { return Self(instance).GetDetailObjectDensity(); }
void SetDensity(void* instance, float density) { Self(instance).SetDetailObjectDensity(density); }
int32_t GetLightmapIndex(void* instance) { return Self(instance).GetLightmapIndex(); }
void SetLightmapIndex(void* instance, int32_t index) { Self(instance).SetLightmapIndex(index); }
int32_t GetLightmapSize(void*) { return TerrainInstance::kLightmapSize; }
void SetLightmapSize(void*, int32_t) {}

void BindSettingNatives(Script::NativeBinder& binder) {
    BindSetting<&TerrainSettings::treeDistance>(binder, "UlmarEngine.Terrain::Internal_GetTreeDistance",
                                                "UlmarEngine.Terrain::Internal_SetTreeDistance");
    BindSetting<&TerrainSettings::treeBillboardDistance>(binder,
                                                         "UlmarEngine.Terrain::Internal_GetTreeBillboardDistance",
                                                         "UlmarEngine.Terrain::Internal_SetTreeBillboardDistance");
    BindSetting<&TerrainSettings::treeCrossFadeLength>(binder, "UlmarEngine.Terrain::Internal_GetTreeCrossFadeLength",
                                                       "UlmarEngine.Terrain::Internal_SetTreeCrossFadeLength");
    BindSetting<&TerrainSettings::treeMaximumFullLODCount>(binder,
                                                           "UlmarEngine.Terrain::Internal_GetTreeMaximumFullLODCount",
                                                           "UlmarEngine.Terrain::Internal_SetTreeMaximumFullLODCount");
    BindSetting<&TerrainSettings::detailObjectDistance>(binder, "UlmarEngine.Terrain::Internal_GetDetailObjectDistance",
                                                        "UlmarEngine.Terrain::Internal_SetDetailObjectDistance");
    BindSetting<&TerrainSettings::heightmapPixelError>(binder, "UlmarEngine.Terrain::Internal_GetHeightmapPixelError",
                                                       "UlmarEngine.Terrain::Internal_SetHeightmapPixelError");
    BindSetting<&TerrainSettings::basemapDistance>(binder, "UlmarEngine.Terrain::Internal_GetBasemapDistance",
                                                   "UlmarEngine.Terrain::Internal_SetBasemapDistance");
    BindSetting<&TerrainSettings::heightmapMaximumLOD>(binder, "UlmarEngine.Terrain::Internal_GetHeightmapMaximumLOD",
                                                       "UlmarEngine.Terrain::Internal_SetHeightmapMaximumLOD");
    BindSetting<&TerrainSettings::castShadows>(binder, "UlmarEngine.Terrain::Internal_GetCastShadows",
                                               "UlmarEngine.Terrain::Internal_SetCastShadows");
    BindSetting<&TerrainSettings::drawTreesAndFoliage>(binder, "UlmarEngine.Terrain::Internal_GetDrawTreesAndFoliage",
                                                       "UlmarEngine.Terrain::Internal_SetDrawTreesAndFoliage");
    BindSetting<&TerrainSettings::collectDetailPatches>(binder, "UlmarEngine.Terrain::Internal_GetCollectDetailPatches",
                                                        "UlmarEngine.Terrain::Internal_SetCollectDetailPatches");
    BindSetting<&TerrainSettings::editorRenderFlags>(binder, "UlmarEngine.Terrain::GetEditorRenderFlags",
                                                     "UlmarEngine.Terrain::SetEditorRenderFlags");

    binder.Bind("UlmarEngine.Terrain::Internal_GetTerrainData", GetData);
    binder.Bind("UlmarEngine.Terrain::Internal_SetTerrainData", SetData);
    binder.Bind("UlmarEngine.Terrain::Internal_GetMaterialTemplate", GetTemplate);
    binder.Bind("UlmarEngine.Terrain::Internal_SetMaterialTemplate", SetTemplate);
    binder.Bind("UlmarEngine.Terrain::Internal_GetDetailObjectDensity", GetDensity);
    binder.Bind("UlmarEngine.Terrain::Internal_SetDetailObjectDensity", SetDensity);
    binder.Bind("UlmarEngine.Terrain::Internal_GetLightmapIndex", GetLightmapIndex);
    binder.Bind("UlmarEngine.Terrain::Internal_SetLightmapIndex", SetLightmapIndex);
    binder.Bind("UlmarEngine.Terrain::Internal_GetLightmapSize", GetLightmapSize);
    binder.Bind("UlmarEngine.Terrain::Internal_SetLightmapSize", SetLightmapSize);
}

// ---- Methods

Api::Vector3 GetPosition(void* instance) { return ToScript(Self(instance).GetPosition()); }
float SampleHeight(void* instance, const Api::Vector3& point) { return Self(instance).SampleHeight(ToEngine(point)); }

void AddTreeInstance(void* instance, const Api::TreeInstance& tree) {
    Self(instance).AddTreeInstance(std::bit_cast<TreeInstance>(tree));
}

void RemoveTrees(void* instance, const Api::Vector2& position, float radius, int32_t prototypeIndex) {
    Self(instance).RemoveTrees(ToEngine(position), radius, prototypeIndex);
}

void SetNeighbors(void* instance, void* left, void* top, void* right, void* bottom) {
    const auto orNull = [](void* neighbor) { return static_cast<TerrainInstance*>(neighbor); };
    Self(instance).SetNeighbors(orNull(left), orNull(top), orNull(right), orNull(bottom));
}

bool HasUser(const Api::TerrainData* self, const Ref<Api::GameObject>& user) {
    return Unwrap<TerrainData>(self).HasUser(Unwrap<GameObject>(user));
}

void SetColliderData(Api::TerrainCollider* self, const Ref<Api::TerrainData>& data) {
    Unwrap<TerrainCollider>(self).SetTerrainData(Unwrap<TerrainData>(data));
}

void BindTerrainNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Terrain::MakeSureObjectIsAlive", +[](const Api::Terrain*) {});
    binder.Bind("UlmarEngine.Terrain::Construct", Construct);
    binder.Bind("UlmarEngine.Terrain::Cleanup", Cleanup);
    binder.Bind("UlmarEngine.Terrain::get_activeTerrain", GetActiveTerrain);
    binder.Bind("UlmarEngine.Terrain::get_activeTerrains", GetActiveTerrains);
    binder.Bind("UlmarEngine.Terrain::Internal_OnEnable", Call<&TerrainInstance::OnEnable>);
    binder.Bind("UlmarEngine.Terrain::Internal_OnDisable", Call<&TerrainInstance::OnDisable>);
    binder.Bind("UlmarEngine.Terrain::Internal_OnTerrainChanged", OnTerrainChanged);
    binder.Bind("UlmarEngine.Terrain::Internal_Flush", Call<&TerrainInstance::Flush>);
    binder.Bind("UlmarEngine.Terrain::Internal_ApplyDelayedHeightmapModification",
                Call<&TerrainInstance::ApplyDelayedHeightmapModification>);
    binder.Bind("UlmarEngine.Terrain::Internal_GetPosition", GetPosition);
    binder.Bind("UlmarEngine.Terrain::Internal_SetNeighbors", SetNeighbors);
    binder.Bind("UlmarEngine.Terrain::INTERNAL_CALL_Internal_SampleHeight", SampleHeight);
    binder.Bind("UlmarEngine.Terrain::INTERNAL_CALL_Internal_AddTreeInstance", AddTreeInstance);
    binder.Bind("UlmarEngine.Terrain::INTERNAL_CALL_Internal_RemoveTrees", RemoveTrees);
    binder.Bind("UlmarEngine.TerrainData::HasUser", HasUser);
    binder.Bind("UlmarEngine.TerrainCollider::set_terrainData", SetColliderData);
}
} // namespace

void BindTerrain() {
    Script::RegisterTypes<Api::Terrain, Api::TerrainData, Api::TerrainCollider>();
    BindNatives(BindSettingNatives);
    BindNatives(BindTerrainNatives);
}
