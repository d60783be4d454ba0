#pragma once
#include "Runtime/Transfer/StoredForms.h"
#include <new>

namespace kinetra::memory {
/// Gives memory to structures that own nothing and go as a whole. A transfer carries it, and takes from it what lies
/// behind an OffsetPtr.
class Allocator {
public:
    virtual void* Allocate(size_t size, size_t alignment) = 0; // null when there is none
    virtual void Deallocate(void* memory) = 0;

protected:
    ~Allocator() = default;
};
} // namespace kinetra::memory

/// Holds the way from itself to its target. Memory whose parts refer to each other by these can be copied elsewhere, as
/// a whole and byte by byte, and holds together there.
template <class T> class OffsetPtr {
public:
    OffsetPtr(T* target = nullptr) { *this = target; }
    OffsetPtr(const OffsetPtr& other) { *this = other.Get(); }
    OffsetPtr& operator=(const OffsetPtr& other) { return *this = other.Get(); }
    OffsetPtr& operator=(T* target) {
        m_Offset = target ? reinterpret_cast<intptr_t>(target) - reinterpret_cast<intptr_t>(this) : 0;
        return *this;
    }
    T* Get() const { return m_Offset ? reinterpret_cast<T*>(reinterpret_cast<intptr_t>(this) + m_Offset) : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return m_Offset; }

    /// New elements with their defaults, or null where there is no memory or nothing asked for.
    T* Create(kinetra::memory::Allocator* allocator, size_t count = 1) {
        void* memory = allocator && count ? allocator->Allocate(count * sizeof(T), alignof(T)) : nullptr;
        for (size_t i = 0; memory && i < count; ++i) ::new (static_cast<T*>(memory) + i) T();
        return (*this = static_cast<T*>(memory)).Get();
    }

private:
    int64_t m_Offset;
};

/// The elements behind an OffsetPtr, whose count lies beside it. For a transfer:
///     transfer.Transfer(CountedArray(m_NodeCount, m_Node), "m_Node");
template <class T> struct CountedArray {
    using value_type = T;
    uint32_t& count;
    OffsetPtr<T>& first;
    CountedArray(uint32_t& c, OffsetPtr<T>& f) : count(c), first(f) {}
    T* begin() const { return first.Get(); }
    T* end() const { return first.Get() + count; }
    T* data() const { return first.Get(); }
    size_t size() const { return count; }
};

// In a stream the target stands in the pointer's place, and is always there. A packed blob keeps the pointer.
template <class T> struct StoredForm<OffsetPtr<T>> {
    static constexpr const char* kTypeName = "OffsetPtr";
    template <class Kind> static void Transfer(OffsetPtr<T>& pointer, Kind& kind) {
        if constexpr (requires { kind.TransferPointer(pointer.Get(), 1); })
            kind.TransferPointer(pointer.Get(), 1);
        else if (pointer || ((Kind::kIsReading || Kind::kIsWriting) && pointer.Create(kind.allocator)))
            kind.Transfer(*pointer, "data");
        else {
            T missing{};
            kind.TransferTemporary(missing, "data", kNoMetaFlags, nullptr);
        }
    }
};

template <class T> struct StoredForm<CountedArray<T>> {
    static constexpr const char* kTypeName = "vector";
    template <class Kind> static void Transfer(CountedArray<T>& array, Kind& kind) {
        if constexpr (requires { kind.TransferPointer(array.data(), 1); }) {
            kind.Transfer(array.count, "size");
            kind.MoveTo(&array.first);
            kind.TransferPointer(array.data(), array.count);
        } else {
            if constexpr (Kind::kIsReading) // nothing takes 16 times the room in memory that it takes in a file
                array.count = uint32_t(kind.PeekCount(sizeof(T) / 16 + 1));
            if (Kind::kIsReading && !array.first.Create(kind.allocator, array.count)) array.count = 0;
            TransferContainer(array, kind);
        }
    }
};
