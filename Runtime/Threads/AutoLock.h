#pragma once

/// Holds a lock until the end of the scope:
///     AutoLock lock(m_Mutex);
template <class Lockable> class [[nodiscard]] AutoLock {
public:
    explicit AutoLock(Lockable& lock) : m_Lock(lock) { m_Lock.Lock(); }
    ~AutoLock() { m_Lock.Unlock(); }
    AutoLock(const AutoLock&) = delete;
    AutoLock& operator=(const AutoLock&) = delete;

private:
    Lockable& m_Lock;
};
