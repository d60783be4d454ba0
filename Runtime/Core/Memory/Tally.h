#pragma once
#include <atomic>

/// A counter that one thread at a time changes and any thread reads. It costs no more than a plain number.
template <class T> class Tally {
public:
    constexpr Tally() = default;
    operator T() const { return m_Value.load(std::memory_order_relaxed); }
    void operator=(T value) { m_Value.store(value, std::memory_order_relaxed); }
    void operator+=(T value) { *this = *this + value; }
    void operator-=(T value) { *this = *this - value; }

private:
    std::atomic<T> m_Value = 0;
};
