#pragma once
#include "ScriptApi/Terrain/Terrain.h"

/// Tells terrains that lie side by side of each other, so that no seam shows between them.
class TerrainRow : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<TerrainRow>& type);

    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Terrain>> terrains; // along +x

private:
    void Start();
};
