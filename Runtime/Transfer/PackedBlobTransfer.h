#pragma once
#include "Runtime/Transfer/FileReferences.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/OffsetPtr.h"

bool PackedBlobUses8ByteOffsets(int buildTarget);

/// Lays a structure out in one block that can be copied anywhere, with what lies behind its OffsetPtrs:
///     PackedBlobTransfer(blob).Transfer(constant, "Base");
/// Fields lie in the block as they lie in memory. For platforms with 4-byte offsets they lie one after another.
class PackedBlobTransfer : public TransferBase<PackedBlobTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = true;
    explicit PackedBlobTransfer(SerializedBytes& blob, uint32_t transferFlags = 0, int target = kNativeBuildTarget)
        : m_Blob(blob),
          m_BuildTarget(target),
          m_HasWideOffsets(PackedBlobUses8ByteOffsets(target)) {
        flags = transferFlags;
    }
    bool shareDuplicates = false; // what is there already is pointed to again
    bool IsNativeTarget() const { return m_BuildTarget == kNativeBuildTarget; }

    template <class V> void Transfer(V&& value, const char*, uint32_t = 0, const char* = nullptr) {
        using Value = std::remove_reference_t<V>;
        const bool isRoot = m_Structs.empty();
        if (isRoot) BeginStruct(sizeof(Value), &value, alignof(Value));
        MoveTo(&value);
        StoredForm<Value>::Transfer(value, *this);
        if (isRoot) EndStruct();
    }
    template <class V> void TransferLeaf(V& value) { Write(&value, sizeof value); }
    template <class C> void TransferArray(C& container, uint32_t) {
        static_assert(!GrowingContainer<C>, "a packed structure has its arrays inside or behind an OffsetPtr");
        for (auto& element : container) Transfer(element, "data");
    }
    template <class T> void TransferPointer(T* elements, size_t count) {
        ShareInfo share = WriteOffsetPointer(elements && count, alignof(T));
        if (!share.data) return;
        BeginStruct(count * sizeof(T), elements, alignof(T));
        for (size_t i = 0; i < count; ++i) Transfer(elements[i], "data");
        EndStruct();
        ShareDuplicateData(share, alignof(T));
    }
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}
    void Align();

    /// The steps of that, for structures that say it themselves.
    void BeginStruct(size_t size, const void* source, size_t alignment);
    void EndStruct() { m_Structs.pop_back(); }
    void MoveTo(const void* field); // the next value is this one, as far as it lies in the structure
    struct ShareInfo {
        size_t pointer = 0, data = 0, blobSize = 0; // where they begin; all 0 for a null pointer
    };
    ShareInfo WriteOffsetPointer(bool isNotNull, size_t alignment); // to the structure that begins next
    void ShareDuplicateData(const ShareInfo& share, size_t alignment);

private:
    struct Struct {
        size_t offset, cursor;
        const void* source;
        size_t size;
    };
    void Write(const void* value, size_t size);
    void PutPointer(size_t position, int64_t offset);

    SerializedBytes& m_Blob;
    const int m_BuildTarget;
    const bool m_HasWideOffsets;
    size_t m_LastSharedPointer = 0;
    Vector<Struct, MemLabel::Serialization> m_Structs; // open ones, each inside or behind the one before
};
