#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// The heights, textures and trees of a terrain: an asset.
class TerrainData : public Object {
public:
    static void Describe(Description<TerrainData>& type) { type.Class<Object>("UlmarEngine.TerrainData"); }
};

} // namespace UlmarEngine
