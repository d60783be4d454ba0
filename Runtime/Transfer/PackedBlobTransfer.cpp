#include "Runtime/Transfer/PackedBlobTransfer.h"
#include "Runtime/Core/Memory/Align.h"
#include <algorithm>
#include <cassert>

bool PackedBlobUses8ByteOffsets(int buildTarget) {
    switch (buildTarget) {
    case kNativeBuildTarget:
    case 19:
    case 22:
    case 24:
    case 25: return true;
    default: return false;
    }
}

void PackedBlobTransfer::BeginStruct(size_t size, const void* source, size_t alignment) {
    const size_t offset = AlignUp(m_Blob.size(), alignment);
    m_Structs.push_back({offset, 0, source, size});
    m_Blob.resize(offset + size);
}

void PackedBlobTransfer::MoveTo(const void* field) {
    Struct& open = m_Structs.back();
    const size_t offset = uintptr_t(field) - uintptr_t(open.source);
    if (m_HasWideOffsets && offset < open.size) open.cursor = offset;
}

void PackedBlobTransfer::Align() { m_Structs.back().cursor = AlignUp(m_Structs.back().cursor, 4); }

void PackedBlobTransfer::Write(const void* value, size_t size) {
    assert(!m_Structs.empty());
    Struct& open = m_Structs.back();
    const size_t position = open.offset + open.cursor;
    open.cursor += size;
    if (m_Blob.size() < position + size) m_Blob.resize(position + size);
    memcpy(&m_Blob[position], value, size);
    if (flags & kSwapBytes) std::reverse(&m_Blob[position], &m_Blob[position] + size);
}

void PackedBlobTransfer::PutPointer(size_t position, int64_t offset) {
    const int32_t narrow = int32_t(offset);
    const size_t size = m_HasWideOffsets ? 8 : 4;
    memcpy(&m_Blob[position], m_HasWideOffsets ? static_cast<const void*>(&offset) : &narrow, size);
    if (flags & kSwapBytes) std::reverse(&m_Blob[position], &m_Blob[position] + size);
}

PackedBlobTransfer::ShareInfo PackedBlobTransfer::WriteOffsetPointer(bool isNotNull, size_t alignment) {
    const size_t position = m_Structs.back().offset + m_Structs.back().cursor;
    const ShareInfo share{position, AlignUp(m_Blob.size(), alignment), m_Blob.size()};
    const int64_t offset = isNotNull ? int64_t(share.data - position) : 0, zero = 0;
    Write(&zero, m_HasWideOffsets ? 8 : 4);
    PutPointer(position, offset);
    return isNotNull ? share : ShareInfo();
}

void PackedBlobTransfer::ShareDuplicateData(const ShareInfo& share, size_t alignment) {
    // Data with a pointer to shared data inside is never shared: equal offsets at different places have different
    // targets.
    if (!shareDuplicates || !share.data || m_LastSharedPointer >= share.data) return;
    const size_t size = m_Blob.size() - share.data;
    for (size_t found = 0; found + size <= share.data; found += alignment) {
        // Unfinished structures still contain zeros that will be overwritten.
        const auto isUnfinished = [&](const Struct& open) {
            return found < open.offset + open.size && open.offset < found + size;
        };
        if (std::any_of(m_Structs.begin(), m_Structs.end(), isUnfinished) ||
            !std::equal(m_Blob.begin() + ptrdiff_t(found), m_Blob.begin() + ptrdiff_t(found + size),
                        m_Blob.begin() + ptrdiff_t(share.data)))
            continue;
        PutPointer(share.pointer, int64_t(found) - int64_t(share.pointer));
        m_Blob.resize(share.blobSize);
        m_LastSharedPointer = share.pointer;
        return;
    }
}
