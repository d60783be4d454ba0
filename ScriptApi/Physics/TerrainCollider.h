#pragma once
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Terrain/TerrainData.h"

namespace UlmarEngine {

class TerrainCollider : public Collider {
public:
    static void Describe(Description<TerrainCollider>& type);
    void SetTerrainData(const Ref<TerrainData>& terrainData);
};

} // namespace UlmarEngine
