#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

class GameObject;

/// The heights, textures and trees of a terrain: an asset.
class TerrainData : public Object {
public:
    static void Describe(Description<TerrainData>& type);

    bool HasUser(const Ref<GameObject>& user) const; ///< whether an enabled terrain on it shows this asset
};

} // namespace UlmarEngine
