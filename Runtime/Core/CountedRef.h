#pragma once
#include <cstddef>
#include <utility>

/// Holds one reference to an object that counts them itself, with AddRef and Release. Such an object is born with one
/// reference, which MakeCounted takes over.
template <class T> class CountedRef {
public:
    CountedRef() = default;
    CountedRef(std::nullptr_t) {}
    CountedRef(const CountedRef& other) : m_Object(other.m_Object) {
        if (m_Object) m_Object->AddRef();
    }
    CountedRef(CountedRef&& other) noexcept : m_Object(std::exchange(other.m_Object, nullptr)) {}
    CountedRef& operator=(CountedRef other) noexcept {
        std::swap(m_Object, other.m_Object);
        return *this;
    }
    ~CountedRef() {
        if (m_Object) m_Object->Release();
    }

    /// Takes over a reference that the caller holds.
    static CountedRef Adopt(T* object) {
        CountedRef ref;
        ref.m_Object = object;
        return ref;
    }

    T* get() const { return m_Object; }
    T* operator->() const { return m_Object; }
    T& operator*() const { return *m_Object; }
    explicit operator bool() const { return m_Object != nullptr; }

private:
    T* m_Object = nullptr;
};

template <class T, class... Arguments> CountedRef<T> MakeCounted(Arguments&&... arguments) {
    return CountedRef<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}
