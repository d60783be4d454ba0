#pragma once
#include "Runtime/Objects/Object.h"
#include <atomic>

/// The base of what scripts can wait for. It is counted, and made with one reference, which its maker releases. The
/// callbacks run on the main thread.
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
    virtual bool GetActivationAllowed() { return true; } // whether a loaded scene may take over
    virtual void SetActivationAllowed(bool) {}

    void Retain() { m_ReferenceCount.fetch_add(1); }
    void Release() {
        if (m_ReferenceCount.fetch_sub(1) == 1) delete this;
    }

    /// The completion callback is for the target: it is skipped when that is gone by then.
    void SetCompletionCallback(CompletionCallback callback, Object* target, void* userData, CleanupCallback cleanup);
    bool HasCompletionCallback() const { return m_CompletionCallback; }
    void InvokeCompletionCallbacks(); // both, once
    void CleanupCompletionCallback(); // the second alone: the operation was dropped

protected:
    virtual ~AsyncOperation() = default;

private:
    std::atomic<int> m_ReferenceCount = 1;
    CompletionCallback m_CompletionCallback = nullptr;
    CleanupCallback m_CleanupCallback = nullptr;
    void* m_UserData = nullptr;
    InstanceID m_Target = 0;
};
