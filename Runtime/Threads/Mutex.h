#pragma once
#include "Runtime/Threads/AutoLock.h"
#include <mutex>

/// A recursive mutex: the thread that holds it may lock it again, and must unlock it as often.
class Mutex {
public:
    void Lock() { m_Mutex.lock(); }
    void Unlock() { m_Mutex.unlock(); }
    bool TryLock() { return m_Mutex.try_lock(); }

    /// Whether another thread holds the mutex. False if the calling thread holds it.
    bool IsLocked() {
        if (!TryLock()) return true;
        Unlock();
        return false;
    }

private:
    std::recursive_mutex m_Mutex;
};
