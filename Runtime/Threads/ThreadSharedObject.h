#pragma once
#include <atomic>

/// Base of what the main thread and the render thread may both hold. The last Release deletes it; see CountedRef.
class ThreadSharedObject {
public:
    void AddRef() const { m_ReferenceCount.fetch_add(1, std::memory_order_relaxed); }
    void Release() const {
        if (m_ReferenceCount.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

protected:
    ThreadSharedObject() = default;
    ThreadSharedObject(const ThreadSharedObject&) {} // a copy has holders of its own
    virtual ~ThreadSharedObject() = default;

private:
    mutable std::atomic<int> m_ReferenceCount = 1;
};
