/*
 * Passes the question whether a game object uses this asset on to a native engine function, and
 * registers the type under its engine name.
 */
#include "ScriptApi/Terrain/TerrainData.h"
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine {
namespace {
Native<bool(const TerrainData*, const Ref<GameObject>&)> hasUser{"UlmarEngine.TerrainData::HasUser"};
} // namespace

void TerrainData::Describe(Description<TerrainData>& type) { type.Class<Object>("UlmarEngine.TerrainData"); }
bool TerrainData::HasUser(const Ref<GameObject>& user) const { return hasUser(this, user); }

} // namespace UlmarEngine
