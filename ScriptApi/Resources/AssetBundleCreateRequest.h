#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Resources/AssetBundle.h"

namespace UlmarEngine {

/// A bundle that is being made.
class AssetBundleCreateRequest : public AsyncOperation {
public:
    using AsyncOperation::AsyncOperation;
    static void Describe(Description<AssetBundleCreateRequest>& type);
    Ref<AssetBundle> assetBundle() const; ///< null until it is done, and when it failed
    void DisableCompatibilityChecks();    ///< before it is done
};

} // namespace UlmarEngine
