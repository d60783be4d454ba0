#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include <memory>

class OcclusionPortal;
class Renderer;
namespace Occlusion {
class Data;
}

/// A level's baked occlusion data (see Platform/Occlusion/Baker.h), and what its objects and gates stand for. The user
/// index of an object counts through the renderers; that of a gate goes on from there through the portals.
class SceneSettings : public LevelGameManager {
    ENGINE_CLASS(SceneSettings, LevelGameManager, 29)
public:
    SceneSettings();

    /// For tools that bake a level. Takes effect at the next AwakeAfterLoad.
    void SetOcclusion(std::span<const uint8_t> data, std::span<Renderer* const> renderers,
                      std::span<OcclusionPortal* const> portals);

    const Occlusion::Data* GetOcclusionData() const { return m_OcclusionData.get(); } // null when there is none
    bool HasPortals() const { return !m_PVSPortalsArray.empty(); }
    // Null for an index that names none, or one that is not loaded.
    Renderer* FindRenderer(uint32_t userIndex) const;
    OcclusionPortal* FindPortal(uint32_t userIndex) const;

    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

protected:
    ~SceneSettings() override;

private:
    void LoadOcclusionData();

    Vector<uint8_t, MemLabel::PVS> m_PVSData;
    Vector<PPtr<Renderer>, MemLabel::DynamicArray> m_PVSObjectsArray;
    Vector<PPtr<OcclusionPortal>, MemLabel::DynamicArray> m_PVSPortalsArray;
    std::unique_ptr<Occlusion::Data> m_OcclusionData;
};

/// The current level's settings; null between levels.
inline SceneSettings* GetSceneSettings() { return GetManagerInSlot<SceneSettings>(ManagerSlot::SceneSettings); }
