#include "Runtime/Physics/Cooking/MemoryStream.h"
#include <algorithm>

bool MemoryStream::ReadBuffer(void* destination, size_t size) {
    if (size > m_Bytes.size() - m_ReadPosition) return false;
    std::copy_n(m_Bytes.data() + m_ReadPosition, size, static_cast<uint8_t*>(destination));
    m_ReadPosition += size;
    return true;
}

void MemoryStream::StoreBuffer(const void* source, size_t size) {
    auto* bytes = static_cast<const uint8_t*>(source);
    m_Bytes.insert(m_Bytes.end(), bytes, bytes + size);
}
