#pragma once
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Threads/AutoLock.h"
#include <atomic>
#include <mutex>

/// A recursive mutex for long work in small steps. Between two steps its holder lets waiting threads in, so that they
/// wait for one step and not for all.
class SteppedMutex {
public:
    void Lock();
    bool TryLock();
    void Unlock();
    bool IsHeldHere() const { return m_Holder.load(std::memory_order_relaxed) == CurrentThreadID(); }
    /// Releases all levels, and takes them again when no thread waits any more. The guarded data may have changed.
    void LetOthersIn() {
        if (m_Waiting.load(std::memory_order_relaxed)) [[unlikely]]
            MakeWay();
    }

private:
    void MakeWay();

    std::mutex m_Mutex;
    std::atomic<ThreadID> m_Holder = 0;
    std::atomic<int> m_Waiting = 0;
    int m_Depth = 0;
};
