#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class TerrainData;

class TerrainCollider : public Collider {
public:
    static void Describe(Description<TerrainCollider>& type);
    void SetTerrainData(const Ref<TerrainData>& terrainData);
};

} // namespace UlmarEngine
