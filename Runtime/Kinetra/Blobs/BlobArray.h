#pragma once
#include "Runtime/Transfer/OffsetPtr.h"
#include <cassert>
#include <span>

// A blob is a structure whose parts refer to each other by OffsetPtr alone, so that it can be copied byte by byte.
// Records play four roles: a constant is the asset, shared and read-only; memory is what an instance keeps from frame
// to frame; a workspace is scratch; an output is what the caller reads. Evaluation allocates nothing and reports
// nothing, and trusts constants that FindFault has passed.
namespace kinetra {
using memory::Allocator;

/// A stored unsigned index or ID that refers to nothing. Signed ones use -1.
inline constexpr uint32_t kNone = 0xFFFFFFFF;

/// An array inside a blob. Empty arrays have a null pointer.
template <class T> struct BlobArray {
    static constexpr const char* kTypeName = "vector";
    uint32_t count = 0;
    OffsetPtr<T> first;

    uint32_t size() const { return count; }
    bool empty() const { return count == 0; }
    T* data() const { return first.Get(); }
    T* begin() const { return data(); }
    T* end() const { return data() + count; }
    T& operator[](size_t index) const {
        assert(index < count);
        return first[index];
    }

    /// Allocates default-constructed elements. When out of memory, returns false and leaves the array empty.
    bool Create(Allocator& allocator, size_t newCount) {
        count = first.Create(&allocator, newCount) ? uint32_t(newCount) : 0;
        return count == newCount;
    }

    template <class Kind> void Transfer(Kind& kind) {
        CountedArray<T> array(count, first);
        StoredForm<CountedArray<T>>::Transfer(array, kind);
    }
};

/// For arrays whose count is a field of its own, which several arrays may share.
template <class T> std::span<T> Elements(const OffsetPtr<T>& first, uint32_t count) { return {first.Get(), count}; }

/// Whether each index is -1 or below the count.
inline bool AllNameOneOf(std::span<const int32_t> indices, uint32_t count) {
    for (const int32_t index : indices)
        if (index != -1 && uint32_t(index) >= count) return false;
    return true;
}

} // namespace kinetra

template <class T> constexpr bool std::ranges::enable_borrowed_range<kinetra::BlobArray<T>> = true;
