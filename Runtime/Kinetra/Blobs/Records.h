#pragma once
#include "Runtime/Kinetra/Blobs/BlobArray.h"

// Every record of variable size has a Create and a Destroy function, which take the allocator last. Create gives null
// when memory runs out, having freed what it took; Destroy accepts null, and a record that is only partly made.
namespace kinetra {

/// Allocates default-constructed elements. Returns null when out of memory, or when the count is 0.
template <class T> T* New(Allocator& allocator, size_t count = 1) { return OffsetPtr<T>().Create(&allocator, count); }

/// Frees one block: a record without arrays, or an array. Null is ignored.
inline void DeallocateBlob(const void* block, Allocator& allocator) {
    if (block) allocator.Deallocate(const_cast<void*>(block));
}

/// Makes the parts of one record, and remembers whether any failed, so that a Create function reads straight through:
///     PartMaker make(allocator);
///     output->values = make.Array<float>(count);
///     output->pose = make.Part(CreateSkeletonPose(skeleton, allocator));
///     return make.Finish(output, DestroyOutput);
class PartMaker {
public:
    explicit PartMaker(Allocator& allocator) : m_Allocator(allocator) {}

    template <class T> T* Part(T* made) {
        m_Failed |= !made;
        return made;
    }
    template <class T> T* One() { return Part(New<T>(m_Allocator)); }
    template <class T> T* Array(size_t count) { return count ? Part(New<T>(m_Allocator, count)) : nullptr; }
    template <class T> std::span<T> Span(size_t count) { // empty after a failure
        T* first = Array<T>(count);
        return {first, first ? count : 0};
    }
    template <class T> T* Counted(uint32_t& countField, size_t count) { // sets the field to 0 after a failure
        T* first = Array<T>(count);
        countField = first ? uint32_t(count) : 0;
        return first;
    }
    template <class T> void Fill(BlobArray<T>& array, size_t count) { m_Failed |= !array.Create(m_Allocator, count); }

    bool HasFailed() const { return m_Failed; }
    template <class T> T* Finish(T* record, void (*destroy)(T*, Allocator&)) {
        if (!m_Failed) return record;
        destroy(record, m_Allocator);
        return nullptr;
    }

private:
    Allocator& m_Allocator;
    bool m_Failed = false;
};

} // namespace kinetra
