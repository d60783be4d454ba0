#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Load/PreloadData.h"

void RegisterLoading() {
    AddClassRegistrationCallbacks(PreloadData::kClassID, ClassRegistry::AddClass<PreloadData>, nullptr, nullptr,
                                  [] { gLoadingCallbacks = {}; });
}
