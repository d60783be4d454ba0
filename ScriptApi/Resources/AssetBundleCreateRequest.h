#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Resources/AssetBundle.h"

namespace UlmarEngine {

/// An asset bundle that is being created in the background.
class AssetBundleCreateRequest : public AsyncOperation {
public:
    using AsyncOperation::AsyncOperation;
    static void Describe(Description<AssetBundleCreateRequest>& type);
    Ref<AssetBundle> assetBundle() const; ///< null until it is done, and when it failed
    void DisableCompatibilityChecks();    ///< call it before the request is done
};

} // namespace UlmarEngine
