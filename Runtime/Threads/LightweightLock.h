#pragma once
#include "Runtime/Threads/AutoLock.h"
#include "Runtime/Threads/Semaphore.h"
#include <atomic>
#include <cassert>

/// A lock for short sections that are seldom contended: without contention, locking and unlocking cost one atomic
/// operation each. Not recursive.
class LightweightLock {
public:
    void Lock() {
        if (m_Count.fetch_add(1) != 0) m_Semaphore.WaitForSignal();
    }
    void Unlock() {
        assert(m_Count > 0);
        if (m_Count.fetch_sub(1) != 1) m_Semaphore.Signal();
    }

private:
    std::atomic<int> m_Count = 0; // the holder and all waiting threads
    Semaphore m_Semaphore;
};
