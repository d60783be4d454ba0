#include "Runtime/Serialize/Persistent/SteppedMutex.h"
#include <cassert>
#include <utility>

void SteppedMutex::Lock() {
    if (!IsHeldHere()) {
        if (!m_Mutex.try_lock()) {
            ++m_Waiting;
            m_Mutex.lock();
            if (--m_Waiting == 0) m_Waiting.notify_all();
        }
        m_Holder = CurrentThreadID();
    }
    ++m_Depth;
}

bool SteppedMutex::TryLock() {
    if (!IsHeldHere()) {
        if (!m_Mutex.try_lock()) return false;
        m_Holder = CurrentThreadID();
    }
    ++m_Depth;
    return true;
}

void SteppedMutex::Unlock() {
    assert(IsHeldHere());
    if (--m_Depth) return;
    m_Holder = 0;
    m_Mutex.unlock();
}

void SteppedMutex::MakeWay() {
    assert(IsHeldHere());
    const int depth = std::exchange(m_Depth, 0);
    m_Holder = 0;
    m_Mutex.unlock();
    while (int waiting = m_Waiting) m_Waiting.wait(waiting);
    m_Mutex.lock();
    m_Holder = CurrentThreadID();
    m_Depth = depth;
}
