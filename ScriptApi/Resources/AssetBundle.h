#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Assets that were downloaded together. They are there until the bundle is unloaded.
class AssetBundle : public Object {
public:
    static void Describe(Description<AssetBundle>& type);

    /// The first asset of that name and type, or of a game object its component of the type; null when there is none.
    Ref<Object> Load(const String& name, const Type* type) const;
    Ref<Object> mainAsset() const;
    void Unload(bool unloadAllLoadedObjects); ///< false: what was loaded from it stays
};

} // namespace UlmarEngine
