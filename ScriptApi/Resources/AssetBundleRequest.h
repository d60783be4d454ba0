#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Resources/AssetBundle.h"

namespace UlmarEngine {

/// An asset of a bundle that is being loaded in the background.
class AssetBundleRequest : public AsyncOperation {
public:
    static void Describe(Description<AssetBundleRequest>& type) {
        type.Class<AsyncOperation>("UlmarEngine.AssetBundleRequest");
    }
    explicit AssetBundleRequest(void* operation = nullptr, Ref<AssetBundle> bundle = nullptr, String path = nullptr,
                                const Type* type = nullptr)
        : AsyncOperation(operation),
          m_AssetBundle(std::move(bundle)),
          m_Path(std::move(path)),
          m_Type(type) {}
    Ref<Object> asset() const { return m_AssetBundle->Load(m_Path, m_Type); }

private:
    Ref<AssetBundle> m_AssetBundle;
    String m_Path;
    const Type* m_Type;
};

} // namespace UlmarEngine
