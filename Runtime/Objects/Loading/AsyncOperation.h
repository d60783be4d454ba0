#pragma once
#include "Runtime/Objects/Object.h"
#include <atomic>

/// Base of the operations that scripts can wait for. Reference-counted: it starts with one reference, which its creator
/// releases. The callbacks run on the main thread.
class AsyncOperation {
public:
    using CompletionCallback = void (*)(Object* target, void* userData);
    using CleanupCallback = void (*)(void* userData);

    AsyncOperation() = default;
    AsyncOperation(const AsyncOperation&) = delete;
    AsyncOperation& operator=(const AsyncOperation&) = delete;

    virtual bool IsDone() = 0;
    virtual float GetProgress() = 0; // 0 to 1
    virtual int GetPriority() { return 0; }
    virtual void SetPriority(int) {}
    virtual bool GetActivationAllowed() { return true; } // false keeps a loaded level from starting
    virtual void SetActivationAllowed(bool) {}

    void Retain() { m_ReferenceCount.fetch_add(1); }
    void Release() {
        if (m_ReferenceCount.fetch_sub(1) == 1) delete this;
    }

    /// The completion callback is skipped if the target is null or destroyed by then; the cleanup callback always runs.
    void SetCompletionCallback(CompletionCallback callback, Object* target, void* userData, CleanupCallback cleanup);
    bool HasCompletionCallback() const { return m_CompletionCallback; }
    void InvokeCompletionCallbacks(); // runs both callbacks, once
    void CleanupCompletionCallback(); // runs only the cleanup callback, for an abandoned operation

protected:
    virtual ~AsyncOperation() = default;

private:
    std::atomic<int> m_ReferenceCount = 1;
    CompletionCallback m_CompletionCallback = nullptr;
    CleanupCallback m_CleanupCallback = nullptr;
    void* m_UserData = nullptr;
    InstanceID m_Target = 0;
};
