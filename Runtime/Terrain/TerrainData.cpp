#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Terrain/TerrainFlags.h"
#include <algorithm>

static InstanceID GetUserID(const GameObject* user) { return user ? user->GetInstanceID() : 0; }

void TerrainData::AddUser(const GameObject* user) {
    if (!HasUser(user)) m_Users.insert(std::ranges::lower_bound(m_Users, GetUserID(user)), GetUserID(user));
}

void TerrainData::RemoveUser(const GameObject* user) { std::erase(m_Users, GetUserID(user)); }
bool TerrainData::HasUser(const GameObject* user) const { return std::ranges::binary_search(m_Users, GetUserID(user)); }

void TerrainData::UpdateUsers(int flags) {
    const TempVector<InstanceID> users(m_Users.begin(), m_Users.end()); // a handler may disable its terrain
    for (InstanceID id : users)
        if (GameObject* user = PPtr<GameObject>(id)) user->SendMessage(kOnTerrainChanged(flags));
}

void TerrainData::ReportDamage(const char* fault) const {
    ReportErrorAbout(GetInstanceID(), "The terrain data '%s' is damaged: %s. Pack the game again.", GetName(), fault);
}

void TerrainData::CheckConsistency() {
    m_Heightmap.CheckConsistency();
    m_SplatDatabase.CheckConsistency();
    m_DetailDatabase.CheckConsistency();
    m_TreeDatabase.ValidateTrees();
}

void TerrainData::AwakeAfterThreadedLoad() {
    m_SplatDatabase.RecalculateBaseMap(false);
    m_DetailDatabase.MarkDirty();
    m_DetailDatabase.BuildAtlasFromPreload();
}

void TerrainData::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    const bool wasThreaded = mode & kAwakeThreadedPartHasRun;
    if (!wasThreaded) m_SplatDatabase.CreateMissingAlphamaps();
    m_DetailDatabase.MarkDirty();
    if (wasThreaded) m_DetailDatabase.UpdateIfDirty();
    m_TreeDatabase.RefreshPrototypes();
    UpdateUsers(TerrainChanged::kFlushEverythingImmediately);
    if (IsDestroyed()) return;

    m_Heightmap.AfterLoad();
    if (wasThreaded)
        m_SplatDatabase.UploadBaseMap();
    else
        m_SplatDatabase.UpdateBaseMapIfDirty();
}

void TerrainData::ReleaseMainThreadResources() {
    UpdateUsers(TerrainChanged::kWillBeDestroyed);
    m_Users.clear();
    m_Heightmap.ReleaseHeightField();
    m_DetailDatabase.ReleaseAtlas();
    m_TreeDatabase.ReleasePrototypeData();
    m_SplatDatabase.ReleaseBaseMap();
}
