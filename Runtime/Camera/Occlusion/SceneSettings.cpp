#include "Runtime/Camera/Occlusion/SceneSettings.h"
#include "Platform/Occlusion/Data.h"
#include "Runtime/Camera/Occlusion/OcclusionPortal.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"

SceneSettings::SceneSettings() = default;
SceneSettings::~SceneSettings() = default;

template <class Kind> void SceneSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_PVSData, "m_PVSData");
    transfer.Align();
    transfer.Transfer(m_PVSObjectsArray, "m_PVSObjectsArray");
    transfer.Transfer(m_PVSPortalsArray, "m_PVSPortalsArray");
}
IMPLEMENT_TRANSFER(SceneSettings)

void SceneSettings::SetOcclusion(std::span<const uint8_t> data, std::span<Renderer* const> renderers,
                                 std::span<OcclusionPortal* const> portals) {
    m_PVSData.assign(data.begin(), data.end());
    m_PVSObjectsArray.assign(renderers.begin(), renderers.end());
    m_PVSPortalsArray.assign(portals.begin(), portals.end());
}

void SceneSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    GetRendererScene().InvalidateOcclusion(); // the scene may be using the old data
    LoadOcclusionData();
}

void SceneSettings::LoadOcclusionData() {
    m_OcclusionData = Occlusion::Data::Load(m_PVSData);
    if (m_OcclusionData || m_PVSData.empty()) return;
    if (Occlusion::Data::IsDeprecated(m_PVSData))
        ReportWarning(
            "Loading deprecated Occlusion Culling is not supported. Please rebake the occlusion culling data.");
    else
        ReportWarning(
            "The level's occlusion culling data is damaged or of another engine, and is not used. Bake it again.");
    m_PVSData.clear();
}

void SceneSettings::ReleaseMainThreadResources() {
    if (m_OcclusionData && GetRendererScene().GetOcclusionData() == m_OcclusionData.get())
        GetRendererScene().InvalidateOcclusion();
    m_OcclusionData.reset();
    Super::ReleaseMainThreadResources();
}

template <class T> static T* FindLoaded(std::span<const PPtr<T>> objects, size_t index) {
    return index < objects.size() ? DynamicCast<T>(InstanceIDMap::Find(objects[index].GetInstanceID())) : nullptr;
}

Renderer* SceneSettings::FindRenderer(uint32_t userIndex) const {
    return FindLoaded<Renderer>(m_PVSObjectsArray, userIndex);
}

OcclusionPortal* SceneSettings::FindPortal(uint32_t userIndex) const {
    if (userIndex < m_PVSObjectsArray.size()) return nullptr;
    return FindLoaded<OcclusionPortal>(m_PVSPortalsArray, userIndex - m_PVSObjectsArray.size());
}
