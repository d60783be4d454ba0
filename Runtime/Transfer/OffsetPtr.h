#pragma once
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Transfer/StoredForms.h"
#include <new>

namespace kinetra::memory {
/// Allocates the targets of OffsetPtrs while a transfer reads them. Their destructors are never called: the memory is
/// released as a whole.
class Allocator {
public:
    virtual void* Allocate(size_t size, size_t alignment) = 0; // null when there is none
    virtual void Deallocate(void* memory) = 0;

protected:
    ~Allocator() = default;
};
} // namespace kinetra::memory

/// A pointer that holds the distance from itself to its target. A block of memory whose parts refer to each other this
/// way is relocatable: it can be copied byte by byte.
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
    T& operator[](size_t index) const { return Get()[index]; }
    explicit operator bool() const { return m_Offset; }

    /// Points to new elements with default values, or to null if there is no memory or the count is 0.
    T* Create(kinetra::memory::Allocator* allocator, size_t count = 1) {
        void* memory = allocator && count ? allocator->Allocate(count * sizeof(T), alignof(T)) : nullptr;
        for (size_t i = 0; memory && i < count; ++i) ::new (static_cast<T*>(memory) + i) T();
        return (*this = static_cast<T*>(memory)).Get();
    }

private:
    int64_t m_Offset;
};

/// An array behind an OffsetPtr, with its count in another field. For a transfer:
///     transfer.Transfer(CountedArray(m_NodeCount, m_Node), "m_Node");
/// Several arrays of one structure may share a count. A stream that stores different counts for them is refused, and
/// the count is then 0.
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

/// Transfers one structure. Forgets the counts inside it afterwards, since its memory may be reused.
template <class T, class Kind> void TransferOffsetTarget(T& target, Kind& kind) {
    if constexpr (Kind::kIsReading) {
        const size_t outerCounts = kind.seenCounts.size();
        kind.Transfer(target, "data");
        kind.seenCounts.resize(outerCounts);
    } else
        kind.Transfer(target, "data");
}

// A stream holds the target itself, with default values for a null pointer. A packed blob holds the pointer.
template <class T> struct StoredForm<OffsetPtr<T>> {
    static constexpr const char* kTypeName = "OffsetPtr";
    template <class Kind> static void Transfer(OffsetPtr<T>& pointer, Kind& kind) {
        if constexpr (requires { kind.TransferPointer(pointer.Get(), 1); })
            kind.TransferPointer(pointer.Get(), 1);
        else if (pointer || ((Kind::kIsReading || Kind::kIsWriting) && pointer.Create(kind.allocator)))
            TransferOffsetTarget(*pointer, kind);
        else {
            T missing{};
            if constexpr (Kind::kIsReading)
                TransferOffsetTarget(missing, kind);
            else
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
        } else if constexpr (Kind::kIsReading)
            Read(array, kind);
        else
            TransferContainer(array, kind);
    }

private:
    template <class Kind> static void Read(CountedArray<T>& array, Kind& kind) {
        constexpr size_t kSmallestStored = sizeof(T) / 16 + 1; // nothing is 16 times bigger in memory than in a file
        AcceptCount(array.count, kind.PeekCount(kSmallestStored), kind);
        if (!array.first.Create(kind.allocator, array.count)) array.count = 0;
        if constexpr (StoredLeaf<T>)
            TransferContainer(array, kind);
        else
            for (size_t i = 0, stored = kind.ReadCount(1); i < stored && !kind.IsOutOfBounds(); ++i) {
                if (i < array.count)
                    TransferOffsetTarget(array.data()[i], kind);
                else {
                    T surplus{};
                    TransferOffsetTarget(surplus, kind);
                }
            }
    }

    template <class Kind> static void AcceptCount(uint32_t& count, size_t stored, Kind& kind) {
        for (const auto& sibling : kind.seenCounts) {
            if (sibling.variable != &count) continue;
            if (sibling.stored == stored) return; // the count stays, which is 0 if the sibling got no memory
            kind.ReportCorruption("Arrays that share a count are stored with different counts!");
            count = 0;
            return;
        }
        kind.seenCounts.push_back({&count, stored});
        count = uint32_t(stored);
    }
};
