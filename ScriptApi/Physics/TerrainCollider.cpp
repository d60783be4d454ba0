#include "ScriptApi/Physics/TerrainCollider.h"

namespace UlmarEngine {
namespace {
Native<void(TerrainCollider*, const Ref<TerrainData>&)> setTerrainData{"UlmarEngine.TerrainCollider::set_terrainData"};
} // namespace

void TerrainCollider::Describe(Description<TerrainCollider>& type) {
    type.Class<Collider>("UlmarEngine.TerrainCollider");
    type.Property("terrainData", nullptr, &TerrainCollider::SetTerrainData);
}
void TerrainCollider::SetTerrainData(const Ref<TerrainData>& terrainData) { setTerrainData(this, terrainData); }

} // namespace UlmarEngine
