#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"

StreamReadTransfer::StreamReadTransfer(CacheReader& cache, uint64_t position, uint64_t size, uint32_t transferFlags,
                                       FileReferences* refs)
    : m_BlockSize(cache.GetBlockSize()),
      m_RangeEnd(position + size),
      m_Cache(cache),
      m_References(refs) {
    flags = transferFlags;
    if (size > cache.GetFileSize() || position > cache.GetFileSize() - size) {
        ReportOutOfBounds(position + size);
        return;
    }
    LockBlock(position / m_BlockSize);
    m_Cursor += position % m_BlockSize;
}

void StreamReadTransfer::LockBlock(uint64_t block) {
    m_Block = block;
    m_Cursor = m_BlockBegin = m_Cache.LockBlock(block);
    m_BlockEnd = m_BlockBegin + std::min(m_BlockSize, m_RangeEnd - std::min(m_RangeEnd, block * m_BlockSize));
}

void StreamReadTransfer::ReportOutOfBounds(uint64_t end) {
    if (!m_IsOutOfBounds)
        ReportError(
            "The file '%s' is corrupted! Remove it and launch ulmar again!\n[Position out of bounds! %zu > %zu]",
            m_Cache.GetPathName(), size_t(end), size_t(m_RangeEnd));
    m_IsOutOfBounds = true;
    m_BlockEnd = m_Cursor; // every later read comes here and gives zeros
}

void StreamReadTransfer::ReadAcrossBlocks(uint8_t* to, size_t size) {
    if (m_IsOutOfBounds || size > GetBytesLeft()) {
        ReportOutOfBounds(GetPosition() + size);
        if (size) memset(to, 0, size);
        return;
    }
    while (size) {
        if (m_Cursor == m_BlockEnd) LockBlock(m_Block + 1);
        size_t part = std::min(size, size_t(m_BlockEnd - m_Cursor));
        memcpy(to, m_Cursor, part);
        m_Cursor += part, to += part, size -= part;
    }
}

size_t StreamReadTransfer::ReadCount(size_t smallestElement) {
    int32_t count = 0;
    Read(&count, 4);
    if (count >= 0 && uint64_t(count) * smallestElement <= GetBytesLeft()) return size_t(count);
    ReportOutOfBounds(GetPosition() + uint64_t(uint32_t(count)) * smallestElement);
    return 0;
}

void TypeTreeBuildTransfer::BeginField(const char* name, const char* type, void* data, uint32_t metaFlags) {
    TypeTree* node = &m_Root;
    if (m_Current) {
        node = m_Current->children.emplace_back(std::make_unique<TypeTree>()).get();
        node->father = m_Current;
        metaFlags = (metaFlags | m_Current->metaFlags) & ~kHasAlignedChild & ~kIsAligned;
    }
    node->name = name, node->type = type, node->metaFlags = metaFlags, node->byteSize = 0, node->index = m_NextIndex++;
    m_Current = node;
    if (m_Temporaries) return;
    node->data = data;
    ptrdiff_t offset = static_cast<char*>(data) - static_cast<char*>(m_Object);
    if (data && offset >= 0 && size_t(offset) < m_Size) node->byteOffset = int32_t(offset);
}

void TypeTreeBuildTransfer::EndField() {
    TypeTree* node = m_Current;
    m_Current = node->father;
    if (!m_Current) return;
    m_Current->byteSize = node->byteSize < 0 || m_Current->byteSize < 0 ? -1 : m_Current->byteSize + node->byteSize;
    m_Current->metaFlags |= node->metaFlags & kHasAlignedChild;
}

void TypeTreeBuildTransfer::BeginArray(const char* name, const char* type, uint32_t metaFlags) {
    BeginField(name, type, nullptr, metaFlags);
    m_Current->isArray = true;
    int32_t size = 0;
    BeginTemporary();
    Transfer(size, "size");
    EndTemporary(0);
    m_Current->byteSize = -1;
}

void TypeTreeBuildTransfer::Align() {
    if (m_Current->children.empty()) return;
    m_Current->children.back()->metaFlags |= kIsAligned;
    m_Current->metaFlags |= kHasAlignedChild;
}

bool TypeTreeBuildTransfer::TransferReference(InstanceID&) {
    int32_t word = 0;
    BeginTemporary();
    Transfer(word, "m_FileID", 1);
    Transfer(word, "m_PathID", 1);
    EndTemporary(0);
    return false;
}

void TypeTreeBuildTransfer::TransferTypelessBytes(Vector<uint8_t>&, const char* name, uint32_t metaFlags) {
    BeginArray(name, "TypelessData", metaFlags);
    uint8_t byte = 0;
    BeginTemporary();
    Transfer(byte, "data", metaFlags);
    EndTemporary(0);
    EndField();
    Align();
}

TypeTree* TypeTree::FindByPath(std::string_view path) {
    TypeTree* node = this;
    while (node && !path.empty()) {
        std::string_view part = path.substr(0, path.find('.'));
        path.remove_prefix(std::min(path.size(), part.size() + 1));
        TypeTree* found = nullptr;
        for (auto& child : node->children)
            if (child->name == part) {
                found = child.get();
                break;
            }
        node = found;
    }
    return node;
}

bool TypeTree::IsEqual(const TypeTree& a, const TypeTree& b) {
    if (a.byteSize != b.byteSize || a.name != b.name || a.type != b.type || a.version != b.version ||
        (a.metaFlags ^ b.metaFlags) & kIsAligned || a.children.size() != b.children.size())
        return false;
    for (size_t i = 0; i < a.children.size(); ++i)
        if (!IsEqual(*a.children[i], *b.children[i])) return false;
    return true;
}
