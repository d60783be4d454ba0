#pragma once
#include <atomic>
#include <cassert>

/// Base class of objects that several threads, such as the render thread, may hold references to. The last Release
/// deletes the object. Use CountedRef to hold it.
class ThreadSharedObject {
public:
    void AddRef() const { m_ReferenceCount.fetch_add(1, std::memory_order_relaxed); }
    void Release() const {
        assert(m_ReferenceCount > 0);
        if (m_ReferenceCount.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

protected:
    ThreadSharedObject() = default;
    ThreadSharedObject(const ThreadSharedObject&) {} // a copy has its own reference count
    virtual ~ThreadSharedObject() = default;

private:
    mutable std::atomic<int> m_ReferenceCount = 1;
};
