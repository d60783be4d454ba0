#include "ScriptApi/Resources/AssetBundle.h"

namespace UlmarEngine {
namespace {
Native<Ref<Object>(const AssetBundle*, const String&, const Type*)> loadFromBundle{"UlmarEngine.AssetBundle::Load"};
Native<Ref<Object>(const AssetBundle*)> getMainAsset{"UlmarEngine.AssetBundle::get_mainAsset"};
Native<void(AssetBundle*, bool)> unload{"UlmarEngine.AssetBundle::Unload"};
} // namespace

void AssetBundle::Describe(Description<AssetBundle>& type) {
    type.Class<Object>("UlmarEngine.AssetBundle");
    type.Property("mainAsset", &AssetBundle::mainAsset);
    type.Method("Unload", &AssetBundle::Unload);
}
Ref<Object> AssetBundle::Load(const String& name, const Type* type) const { return loadFromBundle(this, name, type); }
Ref<Object> AssetBundle::mainAsset() const { return getMainAsset(this); }
void AssetBundle::Unload(bool unloadAllLoadedObjects) { unload(this, unloadAllLoadedObjects); }

} // namespace UlmarEngine
