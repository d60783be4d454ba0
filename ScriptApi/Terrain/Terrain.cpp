/*
 * Lets scripts work with a terrain that the engine keeps in an instance of its own. The component
 * stores the settings, and InstanceObject makes the instance on first need and sends it all of
 * them. From then on a setting's getter returns the stored field and corrects the instance if it
 * differs, while its setter writes both. The table in Terrain::Settings drives this, along with
 * the registration of stored fields in Describe. OnDestroy or the destructor gives the instance
 * back.
 */
#include "ScriptApi/Terrain/Terrain.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Physics/TerrainCollider.h"

namespace UlmarEngine {
namespace {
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
// The pointers are this instance, then left, top, right and bottom. All have the same type, so a
// wrong order would still compile.
Native<void(void*, void*, void*, void*, void*)> setNeighbors{"UlmarEngine.Terrain::Internal_SetNeighbors"};
Native<Ref<Terrain>()> getActiveTerrain{"UlmarEngine.Terrain::get_activeTerrain"};
Native<Array<Ref<Terrain>>()> getActiveTerrains{"UlmarEngine.Terrain::get_activeTerrains"};
Native<int32_t(void*)> getEditorRenderFlags{"UlmarEngine.Terrain::GetEditorRenderFlags"};
Native<void(void*, int32_t)> setEditorRenderFlags{"UlmarEngine.Terrain::SetEditorRenderFlags"};
} // namespace

/// The values that both the component's stored fields and the engine's instance hold.
struct Terrain::Settings {
    // Ties one stored field to its native getter and setter. The field is a pointer to member, so
    // one Setting serves all terrains and holds no terrain's value itself.
    template <class T> struct Setting {
        Setting(const char* name, T Terrain::*theField, const char* getter, const char* setter)
            : storedName(name),
              field(theField),
              get(getter),
              set(setter) {}

        /// Brings the instance into line with the field.
        T Read(const Terrain& terrain) const {
            // Fetched first, since this makes the instance if there is none; the comparison below
            // needs one to ask.
            void* instance = terrain.InstanceObject();
            const T& value = terrain.*field;
            // The field wins: if it holds 500 and the instance 300, the instance is set to 500 and
            // 500 is returned. When both agree, the native setter is spared. A NaN equals nothing,
            // so it would be sent again at each read.
            if (!(get(instance) == value)) set(instance, value);
            return value;
        }
        void Write(Terrain& terrain, const T& value) const {
            // Asking for the instance before changing the field means that a first write sends the
            // old value, then the new one: with 80 stored and 120 written, the setter gets 80 and
            // then 120. If the check for a live object stops the call, the field is still
            // unchanged.
            void* instance = terrain.InstanceObject();
            terrain.*field = value;
            set(instance, value);
        }

        // Describe registers the field for storage under this name, so a change would part it from
        // values stored earlier.
        const char* storedName;
        T Terrain::*field;
        Native<T(void* instance)> get;
        Native<void(void* instance, T value)> set;
    };

    Setting<Ref<TerrainData>> terrainData{"m_TerrainData", &Terrain::m_TerrainData,
                                          "UlmarEngine.Terrain::Internal_GetTerrainData",
                                          "UlmarEngine.Terrain::Internal_SetTerrainData"};
    Setting<float> treeDistance{"m_TreeDistance", &Terrain::m_TreeDistance,
                                "UlmarEngine.Terrain::Internal_GetTreeDistance",
                                "UlmarEngine.Terrain::Internal_SetTreeDistance"};
    Setting<float> treeBillboardDistance{"m_TreeBillboardDistance", &Terrain::m_TreeBillboardDistance,
                                         "UlmarEngine.Terrain::Internal_GetTreeBillboardDistance",
                                         "UlmarEngine.Terrain::Internal_SetTreeBillboardDistance"};
    Setting<float> treeCrossFadeLength{"m_TreeCrossFadeLength", &Terrain::m_TreeCrossFadeLength,
                                       "UlmarEngine.Terrain::Internal_GetTreeCrossFadeLength",
                                       "UlmarEngine.Terrain::Internal_SetTreeCrossFadeLength"};
    Setting<int32_t> treeMaximumFullLODCount{"m_TreeMaximumFullLODCount", &Terrain::m_TreeMaximumFullLODCount,
                                             "UlmarEngine.Terrain::Internal_GetTreeMaximumFullLODCount",
                                             "UlmarEngine.Terrain::Internal_SetTreeMaximumFullLODCount"};
    Setting<float> detailObjectDistance{"m_DetailObjectDistance", &Terrain::m_DetailObjectDistance,
                                        "UlmarEngine.Terrain::Internal_GetDetailObjectDistance",
                                        "UlmarEngine.Terrain::Internal_SetDetailObjectDistance"};
    Setting<float> detailObjectDensity{"m_DetailObjectDensity", &Terrain::m_DetailObjectDensity,
                                       "UlmarEngine.Terrain::Internal_GetDetailObjectDensity",
                                       "UlmarEngine.Terrain::Internal_SetDetailObjectDensity"};
    Setting<float> heightmapPixelError{"m_HeightmapPixelError", &Terrain::m_HeightmapPixelError,
                                       "UlmarEngine.Terrain::Internal_GetHeightmapPixelError",
                                       "UlmarEngine.Terrain::Internal_SetHeightmapPixelError"};
    // One value with two names: the field and its stored name say splat map, the property and the
    // natives say basemap.
    Setting<float> basemapDistance{"m_SplatMapDistance", &Terrain::m_SplatMapDistance,
                                   "UlmarEngine.Terrain::Internal_GetBasemapDistance",
                                   "UlmarEngine.Terrain::Internal_SetBasemapDistance"};
    Setting<int32_t> heightmapMaximumLOD{"m_HeightmapMaximumLOD", &Terrain::m_HeightmapMaximumLOD,
                                         "UlmarEngine.Terrain::Internal_GetHeightmapMaximumLOD",
                                         "UlmarEngine.Terrain::Internal_SetHeightmapMaximumLOD"};
    Setting<bool> castShadows{"m_CastShadows", &Terrain::m_CastShadows, "UlmarEngine.Terrain::Internal_GetCastShadows",
                              "UlmarEngine.Terrain::Internal_SetCastShadows"};
    Setting<int32_t> lightmapIndex{"m_LightmapIndex", &Terrain::m_LightmapIndex,
                                   "UlmarEngine.Terrain::Internal_GetLightmapIndex",
                                   "UlmarEngine.Terrain::Internal_SetLightmapIndex"};
    Setting<int32_t> lightmapSize{"m_LightmapSize", &Terrain::m_LightmapSize,
                                  "UlmarEngine.Terrain::Internal_GetLightmapSize",
                                  "UlmarEngine.Terrain::Internal_SetLightmapSize"};
    Setting<bool> drawTreesAndFoliage{"m_DrawTreesAndFoliage", &Terrain::m_DrawTreesAndFoliage,
                                      "UlmarEngine.Terrain::Internal_GetDrawTreesAndFoliage",
                                      "UlmarEngine.Terrain::Internal_SetDrawTreesAndFoliage"};
    Setting<bool> collectDetailPatches{"m_CollectDetailPatches", &Terrain::m_CollectDetailPatches,
                                       "UlmarEngine.Terrain::Internal_GetCollectDetailPatches",
                                       "UlmarEngine.Terrain::Internal_SetCollectDetailPatches"};
    Setting<Ref<Material>> materialTemplate{"m_MaterialTemplate", &Terrain::m_MaterialTemplate,
                                            "UlmarEngine.Terrain::Internal_GetMaterialTemplate",
                                            "UlmarEngine.Terrain::Internal_SetMaterialTemplate"};

    /// Calls visit(setting) for each one, in the order of the stored fields.
    template <class Visit> void ForEach(const Visit& visit) const {
        // The settings differ in type, hence the generic lambda. The comma fold runs from left to
        // right, which fixes the order.
        const auto visitAll = [&](const auto&... settings) { (visit(settings), ...); };
        // A setting left out of this list would still work through its getter and setter, but its
        // field would be neither registered for storage nor sent to a new instance.
        visitAll(terrainData, treeDistance, treeBillboardDistance, treeCrossFadeLength, treeMaximumFullLODCount,
                 detailObjectDistance, detailObjectDensity, heightmapPixelError, basemapDistance, heightmapMaximumLOD,
                 castShadows, lightmapIndex, lightmapSize, drawTreesAndFoliage, collectDetailPatches, materialTemplate);
    }
};
Terrain::Settings Terrain::s_Settings;

void Terrain::Describe(Description<Terrain>& type) {
    type.Class<ScriptBehaviour>("UlmarEngine.Terrain", AddComponentMenu{""}, ExecuteInEditMode());
    // The same list fills a new instance in InstanceObject, so each field registered for storage
    // here also reaches the engine.
    s_Settings.ForEach([&](const auto& setting) { type.Field(setting.storedName, setting.field, SerializeField()); });

    // Properties go through the accessors, not the fields, so that a read or write also reaches
    // the instance.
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
    // The check comes before the early return, so it also covers calls that find an instance
    // already there.
    makeSureObjectIsAlive(this);
    if (m_TerrainInstance) return m_TerrainInstance;
    // The pointer is stored before the settings are sent. If a native setter asked this terrain
    // for its instance meanwhile, it would get this one instead of making a second.
    void* instance = m_TerrainInstance = construct(this);
    // Sends every listed field without comparing first. Without this, a setting would reach the
    // new instance only when its own getter or setter was next called.
    s_Settings.ForEach([&](const auto& setting) { setting.set(instance, this->*setting.field); });
    return instance;
}

// Makes the instance if needed, so enabling a terrain for the first time also sends its settings
// before the native call.
void Terrain::OnEnable() { onEnable(InstanceObject()); }
void Terrain::OnDisable() { onDisable(InstanceObject()); }
void Terrain::OnTerrainChanged(TerrainChangedFlags flags) { onTerrainChanged(InstanceObject(), flags); }

void Terrain::OnDestroy() {
    // Disabling comes first, as it needs the instance that cleanup frees. If none was ever made,
    // this makes one, and the next line frees it again.
    OnDisable();
    // The field is null before cleanup runs, so the destructor finds nothing left to free a second
    // time.
    cleanup(std::exchange(m_TerrainInstance, nullptr));
}

// A terrain that was never active gets no OnDestroy, but may have an instance.
Terrain::~Terrain() {
    // Uses the field and not InstanceObject, which would run the check for a live object and could
    // make a new instance during destruction.
    if (m_TerrainInstance && cleanup) cleanup(m_TerrainInstance);
}

// ---- Settings

Ref<TerrainData> Terrain::terrainData() const { return s_Settings.terrainData.Read(*this); }
// Sets the terrain's data only. A TerrainCollider on the same object isn't touched here, which is
// why CreateTerrainGameObject sets both.
void Terrain::SetTerrainData(const Ref<TerrainData>& value) { s_Settings.terrainData.Write(*this, value); }

// Though const, it may call the native setter, because Read corrects the instance. The getters
// down to materialTemplate work alike.
float Terrain::treeDistance() const { return s_Settings.treeDistance.Read(*this); }
void Terrain::SetTreeDistance(float value) { s_Settings.treeDistance.Write(*this, value); }

float Terrain::treeBillboardDistance() const { return s_Settings.treeBillboardDistance.Read(*this); }
void Terrain::SetTreeBillboardDistance(float value) { s_Settings.treeBillboardDistance.Write(*this, value); }

float Terrain::treeCrossFadeLength() const { return s_Settings.treeCrossFadeLength.Read(*this); }
void Terrain::SetTreeCrossFadeLength(float value) { s_Settings.treeCrossFadeLength.Write(*this, value); }

int32_t Terrain::treeMaximumFullLODCount() const { return s_Settings.treeMaximumFullLODCount.Read(*this); }
void Terrain::SetTreeMaximumFullLODCount(int32_t value) { s_Settings.treeMaximumFullLODCount.Write(*this, value); }

float Terrain::detailObjectDistance() const { return s_Settings.detailObjectDistance.Read(*this); }
void Terrain::SetDetailObjectDistance(float value) { s_Settings.detailObjectDistance.Write(*this, value); }

float Terrain::detailObjectDensity() const { return s_Settings.detailObjectDensity.Read(*this); }
// The value goes on as given. Should the engine keep another one, the getter would still return
// the value written here and send it again.
void Terrain::SetDetailObjectDensity(float value) { s_Settings.detailObjectDensity.Write(*this, value); }

float Terrain::heightmapPixelError() const { return s_Settings.heightmapPixelError.Read(*this); }
void Terrain::SetHeightmapPixelError(float value) { s_Settings.heightmapPixelError.Write(*this, value); }

float Terrain::basemapDistance() const { return s_Settings.basemapDistance.Read(*this); }
void Terrain::SetBasemapDistance(float value) { s_Settings.basemapDistance.Write(*this, value); }

int32_t Terrain::heightmapMaximumLOD() const { return s_Settings.heightmapMaximumLOD.Read(*this); }
void Terrain::SetHeightmapMaximumLOD(int32_t value) { s_Settings.heightmapMaximumLOD.Write(*this, value); }

bool Terrain::castShadows() const { return s_Settings.castShadows.Read(*this); }
void Terrain::SetCastShadows(bool value) { s_Settings.castShadows.Write(*this, value); }

int32_t Terrain::lightmapIndex() const { return s_Settings.lightmapIndex.Read(*this); }
void Terrain::SetLightmapIndex(int32_t value) { s_Settings.lightmapIndex.Write(*this, value); }

int32_t Terrain::lightmapSize() const { return s_Settings.lightmapSize.Read(*this); }
void Terrain::SetLightmapSize(int32_t value) { s_Settings.lightmapSize.Write(*this, value); }

bool Terrain::drawTreesAndFoliage() const { return s_Settings.drawTreesAndFoliage.Read(*this); }
void Terrain::SetDrawTreesAndFoliage(bool value) { s_Settings.drawTreesAndFoliage.Write(*this, value); }

bool Terrain::collectDetailPatches() const { return s_Settings.collectDetailPatches.Read(*this); }
void Terrain::SetCollectDetailPatches(bool value) { s_Settings.collectDetailPatches.Write(*this, value); }

Ref<Material> Terrain::materialTemplate() const { return s_Settings.materialTemplate.Read(*this); }
void Terrain::SetMaterialTemplate(const Ref<Material>& value) { s_Settings.materialTemplate.Write(*this, value); }

// Asks the engine each time, unlike the settings above: the flags have no stored field, so they
// aren't sent again when a new instance is made.
TerrainRenderFlags Terrain::editorRenderFlags() const {
    return TerrainRenderFlags(getEditorRenderFlags(InstanceObject()));
}
void Terrain::SetEditorRenderFlags(TerrainRenderFlags value) { setEditorRenderFlags(InstanceObject(), int32_t(value)); }

// Reads and writes through the accessors, so field and instance both get the sum: index 3 with
// offset 2 becomes 5, with offset -2 it becomes 1.
void Terrain::ShiftLightmapIndex(int32_t offset) { SetLightmapIndex(lightmapIndex() + offset); }

// ---- Methods

Vector3 Terrain::GetPosition() const { return getPosition(InstanceObject()); }
// InstanceObject has sent the stored terrain data by the time the native runs, even if this is the
// first call on the terrain.
float Terrain::SampleHeight(const Vector3& worldPosition) const {
    return sampleHeight(InstanceObject(), worldPosition);
}
// Goes to the instance only; none of the component's settings records the tree.
void Terrain::AddTreeInstance(const TreeInstance& instance) { addTreeInstance(InstanceObject(), instance); }
void Terrain::ApplyDelayedHeightmapModification() { applyDelayedModification(InstanceObject()); }
void Terrain::Flush() { flush(InstanceObject()); }

void Terrain::RemoveTrees(const Vector2& position, float radius, int32_t prototypeIndex) {
    removeTrees(InstanceObject(), position, radius, prototypeIndex);
}

void Terrain::SetNeighbors(const Ref<Terrain>& left, const Ref<Terrain>& top, const Ref<Terrain>& right,
                           const Ref<Terrain>& bottom) {
    // A null neighbour becomes a null pointer, for a side with no terrain. Any other is asked for
    // its instance, which makes one if needed, even if that terrain was never active.
    const auto instanceOf = [](const Ref<Terrain>& terrain) { return terrain ? terrain->InstanceObject() : nullptr; };
    // One native call, for this terrain; the neighbours' own SetNeighbors isn't called from here.
    setNeighbors(InstanceObject(), instanceOf(left), instanceOf(top), instanceOf(right), instanceOf(bottom));
}

Ref<Terrain> Terrain::activeTerrain() { return getActiveTerrain(); }
Array<Ref<Terrain>> Terrain::activeTerrains() { return getActiveTerrains(); }

Ref<GameObject> Terrain::CreateTerrainGameObject(const Ref<TerrainData>& assignTerrain) {
    // Both components are named here so that the GetComponent calls below find them.
    const Ref<GameObject> object =
        New<GameObject>("Terrain", Array<const Type*>{&TypeOf<Terrain>(), &TypeOf<TerrainCollider>()});
    object->SetIsStatic(true);
    const Ref<Terrain> terrain = object->GetComponent<Terrain>();
    // Collider and terrain get the same data, so that what is hit matches what is drawn.
    object->GetComponent<TerrainCollider>()->SetTerrainData(assignTerrain);
    terrain->SetTerrainData(assignTerrain);
    // Called by hand because the component was added before it had data; this enables the instance
    // with the data in place.
    terrain->OnEnable();
    return object;
}

// Looks for active terrains whose data doesn't count their GameObject among its users, and turns
// their instances off and on. It uses no state of the terrain it is called on.
void Terrain::ReconnectTerrainData() {
    for (const Ref<Terrain>& terrain : activeTerrains()) {
        const Ref<TerrainData> data = terrain->terrainData();
        // Data is tested before HasUser because it may be null. A terrain that is already listed
        // is left alone, which spares it the round trip.
        if (data && data->HasUser(terrain->gameObject())) continue;
        terrain->OnDisable();
        // Without data the instance stays disabled; with data it is enabled again.
        if (data) terrain->OnEnable();
    }
}

} // namespace UlmarEngine
