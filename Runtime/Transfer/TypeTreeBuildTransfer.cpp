#include "Runtime/Transfer/TypeTreeBuildTransfer.h"
#include "Runtime/Transfer/TypeTree.h"

void TypeTreeBuildTransfer::BeginField(const char* name, const char* type, void* data, uint32_t metaFlags) {
    TypeTree* node = &m_Root;
    if (m_Current) {
        node = m_Current->children.emplace_back(std::make_unique<TypeTree>()).get();
        metaFlags = (metaFlags | m_Current->metaFlags) & ~kHasAlignedChild;
    }
    node->father = m_Current;
    node->name = name, node->type = type;
    node->metaFlags = metaFlags;
    node->byteSize = 0;
    node->index = m_NextIndex++;
    m_Current = node;
    if (m_Temporaries) return;
    node->data = data;
    const uintptr_t offset = uintptr_t(data) - uintptr_t(m_Object);
    if (m_Object && data && offset < m_ObjectSize) node->byteOffset = int32_t(offset);
}

void TypeTreeBuildTransfer::EndField() {
    const TypeTree& node = *m_Current;
    m_Current = node.father;
    if (!m_Current) return;
    m_Current->byteSize = node.byteSize < 0 || m_Current->byteSize < 0 ? -1 : m_Current->byteSize + node.byteSize;
    m_Current->metaFlags |= node.metaFlags & kHasAlignedChild;
}

void TypeTreeBuildTransfer::AddLeaf(const char* name, const char* type, void* data, uint32_t metaFlags,
                                    int32_t byteSize) {
    BeginField(name, type, data, metaFlags);
    m_Current->byteSize = byteSize;
    EndField();
}

void TypeTreeBuildTransfer::BeginArrayField(const char* name, const char* type, void* size, uint32_t metaFlags) {
    BeginField(name, type, nullptr, metaFlags);
    m_Current->isArray = true;
    AddLeaf("size", "int", size, 0, 4);
}

void TypeTreeBuildTransfer::EndVariableSizeField() {
    m_Current->byteSize = -1;
    EndField();
}

void TypeTreeBuildTransfer::Align() {
    if (m_Current->children.empty()) return;
    m_Current->children.back()->metaFlags |= kIsAligned;
    m_Current->metaFlags |= kHasAlignedChild;
}

void TypeTreeBuildTransfer::SetVersion(int version) { m_Current->version = version; }
void TypeTreeBuildTransfer::AddMetaFlags(uint32_t metaFlags) { m_Current->metaFlags |= metaFlags; }

bool TypeTreeBuildTransfer::TransferReference(InstanceID&) {
    AddLeaf("m_FileID", "int", nullptr, kHiddenField, 4);
    AddLeaf("m_PathID", "int", nullptr, kHiddenField, 4);
    return false;
}

void TypeTreeBuildTransfer::TransferTypelessBlobSize(uint32_t&, const char* name, uint32_t metaFlags) {
    BeginArrayField(name, "TypelessData", nullptr, metaFlags);
    AddLeaf("data", "UInt8", nullptr, metaFlags, 1);
    EndVariableSizeField();
    Align();
}
