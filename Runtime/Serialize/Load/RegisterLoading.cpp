#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Load/PreloadData.h"
#include "Runtime/Serialize/Load/ResourceManager.h"

void RegisterLoading() {
    ClassRegistry::AddClass<AssetBundle>();
    ClassRegistry::AddClass<PreloadData>();
    AddClassRegistrationCallbacks(ResourceManager::kClassID, ClassRegistry::AddClass<ResourceManager>, nullptr, nullptr,
                                  [] {
                                      GetBuiltinResourceTable().Clear();
                                      gLoadingCallbacks = {};
                                  });
}
