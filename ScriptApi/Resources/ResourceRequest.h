#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Resources/Resources.h"

namespace UlmarEngine {

/// An asset that is being loaded in the background.
class ResourceRequest : public AsyncOperation {
public:
    static void Describe(Description<ResourceRequest>& type) {
        type.Class<AsyncOperation>("UlmarEngine.ResourceRequest");
    }
    explicit ResourceRequest(void* operation = nullptr, String path = nullptr, const Type* type = nullptr)
        : AsyncOperation(operation),
          m_Path(std::move(path)),
          m_Type(type) {}
    Ref<Object> asset() const { return Resources::Load(m_Path, m_Type); }

private:
    String m_Path;
    const Type* m_Type;
};

} // namespace UlmarEngine
