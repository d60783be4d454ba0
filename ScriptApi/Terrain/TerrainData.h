#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

class GameObject;

/// The heights, textures and trees of a terrain: an asset.
class TerrainData : public Object {
public:
    static void Describe(Description<TerrainData>& type);

    /// True if an enabled terrain on that game object shows this asset.
    bool HasUser(const Ref<GameObject>& user) const;
};

} // namespace UlmarEngine
