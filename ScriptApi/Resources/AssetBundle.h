#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Assets that were downloaded together. They can be loaded until the bundle is unloaded.
class AssetBundle : public Object {
public:
    static void Describe(Description<AssetBundle>& type);

    /// The first asset of that name and type, or a game object's component of that type; null if there is none.
    Ref<Object> Load(const String& name, const Type* type) const;
    Ref<Object> mainAsset() const;
    void Unload(bool unloadAllLoadedObjects); ///< false keeps the objects that were loaded from the bundle
};

} // namespace UlmarEngine
