#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Waitable.h"

namespace UlmarEngine {

/// Something that the engine does in the background, such as loading. A coroutine can wait for it: co_yield operation;
class AsyncOperation : public Waitable {
public:
    static void Describe(Description<AsyncOperation>& type);
    /// Takes over one reference to the engine's operation.
    explicit AsyncOperation(void* operation = nullptr) : m_Ptr(operation) {}
    AsyncOperation(const AsyncOperation&) = delete;
    ~AsyncOperation() override;
    Answer WhenDone(std::function<void()> resume) override;

    void* m_Ptr; ///< the engine object behind this one
};

} // namespace UlmarEngine
