#pragma once
#include <atomic>
#include <cstdint>
#include <utility>

namespace Script::Inside {

/// An intrusive counted pointer. T has an atomic `references` that starts at 1, and a static Free for the last release.
template <class T> class Shared {
public:
    Shared() = default;
    explicit Shared(T* made) : m_Object(made) {}
    Shared(const Shared& other) : m_Object(other.m_Object) {
        if (m_Object) m_Object->references.fetch_add(1, std::memory_order_relaxed);
    }
    Shared(Shared&& other) noexcept : m_Object(std::exchange(other.m_Object, nullptr)) {}
    Shared& operator=(Shared other) noexcept {
        std::swap(m_Object, other.m_Object);
        return *this;
    }
    ~Shared() {
        if (m_Object && m_Object->references.fetch_sub(1, std::memory_order_acq_rel) == 1) T::Free(m_Object);
    }

    T* operator->() const { return m_Object; }
    T& operator*() const { return *m_Object; }
    explicit operator bool() const { return m_Object; }
    bool operator==(const Shared& other) const = default;

private:
    T* m_Object = nullptr;
};

} // namespace Script::Inside
