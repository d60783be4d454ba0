#pragma once
#include "Runtime/Transfer/FileReferences.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/OffsetPtr.h"

bool PackedBlobUses8ByteOffsets(int buildTarget);

/// Lays out a structure, with all targets of its OffsetPtrs, in one relocatable block:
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
    bool shareDuplicates = false; // equal data is stored once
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

    /// The single steps of Transfer, for structures that are described by hand.
    void BeginStruct(size_t size, const void* source, size_t alignment);
    void EndStruct() { m_Structs.pop_back(); }
    void MoveTo(const void* field); // the next value goes to this field's place in the structure
    struct ShareInfo {
        size_t pointer = 0, data = 0, blobSize = 0; // offsets in the blob, and its size before; 0 for null
    };
    ShareInfo WriteOffsetPointer(bool isNotNull, size_t alignment); // points to the next structure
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
    Vector<Struct, MemLabel::Serialization> m_Structs; // unfinished structures, the current one last
};
