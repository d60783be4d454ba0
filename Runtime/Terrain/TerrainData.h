#pragma once
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Terrain/Details/DetailDatabase.h"
#include "Runtime/Terrain/Ground/Heightmap.h"
#include "Runtime/Terrain/Ground/SplatDatabase.h"
#include "Runtime/Terrain/Trees/TreeDatabase.h"

class GameObject;

/// What a terrain is made of, as an asset: heights, ground textures, grass and trees. The game objects that show it
/// are its users, and get kOnTerrainChanged when it changes.
///
/// CheckConsistency reports and leaves out what a file got wrong, so all other code indexes without checks.
class TerrainData : public NamedObject {
    ENGINE_CLASS(TerrainData, NamedObject, 156)
public:
    Heightmap& GetHeightmap() { return m_Heightmap; }
    SplatDatabase& GetSplatDatabase() { return m_SplatDatabase; }
    DetailDatabase& GetDetailDatabase() { return m_DetailDatabase; }
    TreeDatabase& GetTreeDatabase() { return m_TreeDatabase; }

    // Null counts as the instance ID 0.
    void AddUser(const GameObject* user);
    void RemoveUser(const GameObject* user);
    bool HasUser(const GameObject* user) const;
    void UpdateUsers(int flags); // of TerrainChanged::Flags; scripts run, and may destroy anything

    /// Says that some stored data is left out, and why.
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
    TerrainVector<InstanceID> m_Users; // ascending
};
