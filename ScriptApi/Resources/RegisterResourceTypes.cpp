#include "ScriptApi/Resources/RegisterResourceTypes.h"
#include "ScriptApi/Resources/AssetBundleCreateRequest.h"
#include "ScriptApi/Resources/AssetBundleRequest.h"
#include "ScriptApi/Resources/ResourceRequest.h"
#include "ScriptApi/Resources/TextAsset.h"

void UlmarEngine::RegisterResourceTypes() {
    RegisterTypes<TextAsset, AssetBundle, ResourceRequest, AssetBundleRequest, AssetBundleCreateRequest>();
}
