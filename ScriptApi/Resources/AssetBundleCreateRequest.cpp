#include "ScriptApi/Resources/AssetBundleCreateRequest.h"

namespace UlmarEngine {
namespace {
Native<Ref<AssetBundle>(const AssetBundleCreateRequest*)> getAssetBundle{
    "UlmarEngine.AssetBundleCreateRequest::get_assetBundle"};
Native<void(AssetBundleCreateRequest*)> disableCompatibilityChecks{
    "UlmarEngine.AssetBundleCreateRequest::DisableCompatibilityChecks"};
} // namespace

void AssetBundleCreateRequest::Describe(Description<AssetBundleCreateRequest>& type) {
    type.Class<AsyncOperation>("UlmarEngine.AssetBundleCreateRequest");
    type.Property("assetBundle", &AssetBundleCreateRequest::assetBundle);
}
Ref<AssetBundle> AssetBundleCreateRequest::assetBundle() const { return getAssetBundle(this); }
void AssetBundleCreateRequest::DisableCompatibilityChecks() { disableCompatibilityChecks(this); }

} // namespace UlmarEngine
