#pragma once
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Terrain/Details/DetailDatabase.h"
#include "Runtime/Terrain/Ground/Heightmap.h"
#include "Runtime/Terrain/Ground/SplatDatabase.h"
#include "Runtime/Terrain/Trees/TreeDatabase.h"

class GameObject;

/// The asset of a terrain: heights, ground textures, grass and trees. The game objects that show it are its users, and
/// get kOnTerrainChanged when it changes.
///
/// CheckConsistency reports and removes damaged data, so all other code indexes without checks.
class TerrainData : public NamedObject {
    ENGINE_CLASS(TerrainData, NamedObject, 156)
public:
    Heightmap& GetHeightmap() { return m_Heightmap; }
    SplatDatabase& GetSplatDatabase() { return m_SplatDatabase; }
    DetailDatabase& GetDetailDatabase() { return m_DetailDatabase; }
    TreeDatabase& GetTreeDatabase() { return m_TreeDatabase; }

    // A null user has the instance ID 0.
    void AddUser(const GameObject* user);
    void RemoveUser(const GameObject* user);
    bool HasUser(const GameObject* user) const;
    void UpdateUsers(int flags); // TerrainChanged::Flags; scripts run, and may destroy anything

    /// Reports that some stored data is ignored, and why.
    void ReportDamage(const char* fault) const;

    void CheckConsistency() override;
    void AwakeAfterThreadedLoad() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    SplatDatabase m_SplatDatabase{*this};
    TreeDatabase m_TreeDatabase{*this};
    DetailDatabase m_DetailDatabase{*this, m_TreeDatabase};
    Heightmap m_Heightmap{*this};
    TerrainVector<InstanceID> m_Users; // sorted
};
